#include "models/collision_part.h"

#include "base/exact_math.h"
#include "base/scalar.h"

#include <cmath>

namespace vantrel {
namespace {

constexpr f32 QUARTER_TURN = PI_F / 2;
constexpr f32 MAX_RAMP_SINE = 0.94f;
constexpr Vec2 FOLDED_LEG_DIRECTION{0.09999875f, 0.9949875f};

f32 saturate(f32 value) { return min(max(value, 0.0f), 1.0f); }

PartPose blended_pose(const CollisionPart& part, f32 phase) {
    const f32 t = saturate(phase);
    const PartPose& from = part.pose0;
    const PartPose& to = part.pose1;
    return {mix(from.centre, to.centre, t), mix(from.yaw, to.yaw, t), mix(from.pitch, to.pitch, t),
            mix(from.roll, to.roll, t)};
}

f32 door_phase(const CollisionPart& part, const BodyPhases& phases) {
    const std::size_t door = part.category == PartCategory::Door ? part.category_index : 0;
    return door < phases.doors.size() ? phases.doors[door] : 0.0f;
}

PartPose hinged_ramp_pose(const CollisionPart& part, const BodyPhases& phases) {
    const HingeGeometry& hinge = part.params->hinge;
    const Vec3 rest = part.pose0.centre;
    const f32 sine = max(max(phases.hinge, 0.0f) / hinge.length, 0.0f);
    const f32 opening = saturate(phases.ramp);
    const f32 eased = opening * opening * (3 - 2 * opening);
    const f32 angle = (-QUARTER_TURN - exact::asin(min(sine, MAX_RAMP_SINE))) * eased + QUARTER_TURN;
    const f32 along = (rest.z - hinge.z) * (hinge.folded_share + (1 - hinge.folded_share) * eased);
    const f32 above = rest.y - hinge.y;
    const auto [s, c] = exact::sin_cos(angle);
    return {{rest.x, hinge.y + along * s + above * c, hinge.z + along * c - above * s}, 0, -angle, 0};
}

struct LegState {
    f32 length = 0;     // as built
    f32 rod_length = 0; // the telescoping share of it
    f32 reach = 0;      // what the ground asks beyond the built length
    f32 deployed = 0;
};

LegState leg_state(const CollisionPart& part, const BodyPhases& phases) {
    const LegGeometry& leg = part.params->leg;
    const f32 length = std::sqrt(leg.span * leg.span + leg.drop * leg.drop);
    const f32 drop = part.phase_index < phases.legs.size() ? phases.legs[part.phase_index] : 0.0f;
    const f32 wanted = drop > 0 ? drop * std::sqrt(leg.slope * leg.slope + 1) : length;
    return {length, max(length - leg.rod_start * length, 0.001f), wanted - length, saturate(phases.all_legs)};
}

// As (outward, up).
Vec2 leg_direction(const LegGeometry& leg, f32 deployed) {
    const f32 norm = std::sqrt(leg.slope * leg.slope + 1);
    const f32 outward = mix(FOLDED_LEG_DIRECTION.x, leg.slope / norm, deployed);
    const f32 up = mix(FOLDED_LEG_DIRECTION.y, -1 / norm, deployed);
    const f32 size = max(std::sqrt(outward * outward + up * up), 1e-6f);
    return {outward / size, up / size};
}

PartPose leg_pose(const CollisionPart& part, const BodyPhases& phases) {
    const LegGeometry& leg = part.params->leg;
    const LegState state = leg_state(part, phases);
    const Vec2 direction = leg_direction(leg, state.deployed);
    const f32 angle = leg_angle(part.phase_index);
    const auto [s, c] = exact::sin_cos(angle);
    const Vec3 rest = part.pose0.centre;
    const f32 radial = c * rest.x + s * rest.z;
    const f32 lateral = c * rest.z - s * rest.x;
    const auto in_model = [&, s = s, c = c](f32 outward, f32 y) {
        return Vec3{c * outward - s * lateral, y, s * outward + c * lateral};
    };

    if (part.leg_mode == LegMode::Pad) {
        const f32 tip = state.length + state.deployed * state.reach;
        return {in_model(leg.hip_radius + direction.x * tip + (radial - leg.pad_radius),
                         leg.hip_height + direction.y * tip + rest.y)};
    }
    const Vec2 built{leg.span / state.length, -leg.drop / state.length};
    const f32 along = built.x * (radial - leg.hip_radius) + built.y * (rest.y - leg.hip_height);
    const f32 across = (rest.y - leg.hip_height) * built.x - built.y * (radial - leg.hip_radius);
    const f32 share =
        part.leg_mode == LegMode::Rod ? saturate((along - leg.rod_start * state.length) / state.rod_length) : 0.0f;
    const f32 extended = along + state.deployed * (share * state.reach);
    return {in_model(leg.hip_radius + direction.x * extended - across * direction.y,
                     leg.hip_height + direction.y * extended + across * direction.x),
            -angle, 0, exact::atan2(direction.y, direction.x)};
}

f32 rod_stretch(const CollisionPart& part, const BodyPhases& phases) {
    if (part.phase != PartPhase::HexLeg || part.leg_mode != LegMode::Rod) return 1;
    const LegState state = leg_state(part, phases);
    return max(1 + state.deployed * state.reach / state.rod_length, 0.0f);
}

// From the room left to each pair of faces, negative beyond them.
f32 distance_from_margins(f32 a, f32 b, f32 c) {
    if (a >= 0 && b >= 0 && c >= 0) return min(min(a, b), c);
    return -length(Vec3{a >= 0 ? 0 : a, b >= 0 ? 0 : b, c >= 0 ? 0 : c});
}

// Most parts are not turned at all, and skip the trigonometry.
void turn(f32& a, f32& b, f32 angle) {
    if (angle == 0) return;
    const auto [s, c] = exact::sin_cos(angle);
    const f32 turned = a * c + b * s;
    b = b * c - a * s;
    a = turned;
}

} // namespace

Vec3 PartPose::to_local(Vec3 direction) const {
    turn(direction.z, direction.x, yaw);
    turn(direction.y, direction.z, pitch);
    turn(direction.x, direction.y, roll);
    return direction;
}

PartPose CollisionPart::animated_pose(const BodyPhases& phases) const {
    switch (phase) {
    case PartPhase::Static: break;
    case PartPhase::Door: return blended_pose(*this, door_phase(*this, phases));
    case PartPhase::Ramp: return blended_pose(*this, phases.ramp);
    case PartPhase::Legs: return blended_pose(*this, phases.all_legs);
    case PartPhase::Build: return blended_pose(*this, phases.build);
    case PartPhase::HingedRamp: return hinged_ramp_pose(*this, phases);
    case PartPhase::HexLeg: return leg_pose(*this, phases);
    }
    return pose0;
}

Vec3 CollisionPart::half_extents(const BodyPhases& phases) const {
    switch (shape) {
    case PartShape::Box: break;
    case PartShape::Cylinder: return {dims.x, dims.y, dims.x};
    case PartShape::Capsule: return {dims.x, dims.y + dims.x, dims.x};
    case PartShape::Slab: return {dims.x, dims.z / 2, dims.y};
    }
    return {dims.x * rod_stretch(*this, phases), dims.y, dims.z};
}

f32 CollisionPart::signed_distance(Vec3 point, const BodyPhases& phases) const {
    const PartPose pose = animated_pose(phases);
    const Vec3 q = pose.to_local(point - pose.centre);
    if (shape == PartShape::Capsule) return dims.x - length(Vec3{q.x, q.y - clamp(q.y, -dims.y, dims.y), q.z});
    if (shape == PartShape::Cylinder) {
        const f32 radial = dims.x - std::sqrt(q.x * q.x + q.z * q.z);
        const f32 axial = dims.y - std::abs(q.y);
        return distance_from_margins(radial, axial, max(radial, 0.0f));
    }
    const Vec3 half = half_extents(phases);
    return distance_from_margins(half.x - std::abs(q.x), half.y - std::abs(q.y), half.z - std::abs(q.z));
}

} // namespace vantrel
