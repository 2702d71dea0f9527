#include "scene/things/hopper_renderer.h"

#include "models/mesh/rows.h"
#include "models/solids/hopper_parts.h"
#include "scene/frame.h"
#include "scene/placed_bodies.h"
#include "scene/shadows/shadow_maps.h"

#include <algorithm>

namespace vantrel::hoppers {
namespace {

using mesh::HopperClass;

constexpr std::string_view SHADER = "scene/things/hopper.glsl";
constexpr f64 WRECK_LIFT_M = 1.8;
constexpr f32 HULL_RADIUS_M = 4.6f, HULL_LENGTH_M = 50, NOSE_LENGTH_M = 13, HOLD_CEILING_M = 9, CAMERAS_WITHIN_M = 8;
constexpr f64 ROLL_RATE = 0.5, SETTLING_RATE = 4; // radians per second
constexpr f32 NOSE_TIP_M = 49.8f;

bool is_drawn(f32 part_class) {
    return part_class != mesh::code(HopperClass::Flame) && part_class != mesh::code(HopperClass::CrashDecal);
}

// The camera looks right down on the beacon, so it gets a round glass in place of the model's box.
Mesh hull_mesh() {
    Mesh hull = mesh::hopper_mesh();
    std::erase_if(hull.indices, [&](u32 index) {
        const MeshVertex& vertex = hull.vertices[index];
        return !is_drawn(vertex.anim.x) || (vertex.position.y > NOSE_TIP_M && vertex.anim.y > 0);
    });
    mesh::append(hull, mesh::ellipsoid({0, HULL_LENGTH_M, 0}, {0.27f, 0.55f, 0.27f}, {0.2f, 0.85f, 1}).glow(0.9f));
    return hull;
}

// The model's own flames are three cones that do not meet, and from above their rims would show.
Mesh flame_mesh() {
    constexpr u32 SECTIONS = 10;
    const auto plume = [](f32 length_m) {
        const f32 section_m = length_m / SECTIONS;
        return mesh::each(SECTIONS, [=](u32 k) {
            return mesh::tube({0, -section_m * f32(k + 1), 0}, 1, section_m, {});
        });
    };
    return mesh::build(mesh::at_engines(plume(24), plume(19)));
}

bool is_on_pad(const Frame& frame, const HopperView& hopper) {
    const f64 radius_m = objects::spec(frame.specs, BuildingKind::LandingPad).radius;
    return hopper.ground_m == 0 && std::ranges::any_of(frame.buildings, [&](const BuildingView& building) {
               return building.kind == BuildingKind::LandingPad && is_within(building.pos, hopper.pos, radius_m / 2);
           });
}

void set_feet_on_pad(const Frame& frame, Vec3 normal, Instance& instance) {
    const LegGeometry& leg = mesh::HOPPER_JOINTS.leg;
    const f32 deck_m = pad_floor_m(frame.specs, {});
    for (u8 i = 0; i < HOPPER_LEG_COUNT; ++i) {
        const f32 rise = -normal.x * std::cos(leg_angle(i)) - normal.z * std::sin(leg_angle(i));
        instance.leg_lengths[i] = max((leg.hip_height - deck_m - rise * leg.hip_radius) / (1 + rise * leg.slope), 0.5f);
    }
}

DVec3 ground_normal(const Frame& frame, const HopperView& hopper) {
    return mesh::building_pose(frame.specs, BuildingKind::LandingPad, hopper.pos, hopper.heading, frame.terrain,
                               Tilt::WithGround)
        .up;
}

// The simulation stops a falling wreck ten degrees above level, which would leave its nose in the air.
DVec3 lying_axis(const HopperView& wreck, DVec3 ground) {
    const f64 fallen = smoothstep(0.5, 0.98, length(reject(wreck.body_up, wreck.pos)));
    return normalize(wreck.body_up - ground * (fallen * dot(wreck.body_up, ground)));
}

BodyFrame hull_frame(const Frame& frame, const HopperView& hopper, DVec3 ground) {
    const bool wreck = hopper.state == HopperState::Crashed;
    const bool airborne = hopper.state == HopperState::Flying || hopper.state == HopperState::Manual;
    const f64 height_m = frame.terrain.height_at(hopper.pos) + hopper.altitude_m + (wreck ? WRECK_LIFT_M : 0);
    const DVec3 up = normalize_or(wreck ? lying_axis(hopper, ground) : hopper.body_up, hopper.pos);
    const DVec3 forward = tangent_toward(up, airborne ? hopper.body_forward : hopper.heading - hopper.pos * f64(wreck));
    return {hopper.pos * (PLANET_RADIUS_M + height_m), cross(up, forward), up, forward};
}

// At lift-off and touch-down the simulation turns a hopper about its axis within one tick; the picture rolls it.
void roll_from(DVec3 facing, BodyFrame& hull, f64 most) {
    const f64 angle = std::atan2(dot(facing, hull.right), dot(facing, hull.forward));
    const f64 left = angle - clamp(angle, -most, most);
    hull.forward = hull.forward * std::cos(left) + hull.right * std::sin(left);
    hull.right = cross(hull.up, hull.forward);
}

f64 roll_rate(const HopperView& hopper) {
    if (hopper.state != HopperState::Flying) return SETTLING_RATE;
    return ROLL_RATE * smoothstep(1.0, 12.0, hopper.altitude_m);
}

// The cameras hang above the hull's foot however it leans, and a leaning hull would fill their picture.
bool holds_eye(const BodyFrame& hull, const View& view) {
    const Vec3 eye = hull.local_point(view.eye);
    return length(eye) < CAMERAS_WITHIN_M ||
           (length(Vec2{eye.x, eye.z}) < HULL_RADIUS_M && eye.y > 0 && eye.y < HULL_LENGTH_M);
}

// Whoever looks down on a pad from close above sinks into the hopper. The near plane would open its hull at any height,
// so it is cut above the hold.
f32 cut_height(const Frame& frame, const BodyFrame& hull) {
    const View& view = frame.view;
    if (frame.mode != ViewMode::Orbit || dot(view.forward, hull.up) > -0.9) return INF_F;
    const Vec3 eye = hull.local_point(view.eye);
    const f32 opened_at_m = eye.y - f32(view.near_m), reach_m = f32(view.near_m * view.tan_half_x);
    const f32 radius_m = HULL_RADIUS_M * clamp((HULL_LENGTH_M - opened_at_m) / NOSE_LENGTH_M, 0.0f, 1.0f);
    return radius_m > 0 && length(Vec2{eye.x, eye.z}) < radius_m + reach_m ? HOLD_CEILING_M : INF_F;
}

} // namespace

HopperRenderer::HopperRenderer()
    : hull_("hopper", hull_mesh()), flames_("hopper-flames", flame_mesh()),
      pipeline_(gpu::make_pipeline(model_pipeline<Instance>(SHADER))),
      wreck_pipeline_(gpu::make_pipeline(model_pipeline<Instance>(SHADER, gpu::Blend::Replace, "#define WRECK"))),
      caster_(make_caster_pipeline(model_pipeline<Instance>(SHADER))),
      flame_pipeline_(
          gpu::make_pipeline(model_pipeline<Instance>("scene/things/hopper_flame.glsl", gpu::Blend::Premultiplied))),
      scorch_pipeline_(gpu::make_pipeline(decal_pipeline<Instance>("scene/things/hopper_scorch.glsl"))) {}

void HopperRenderer::update(const Frame& frame) {
    instances_.items.clear();
    if (facings_.size() != frame.hoppers.size()) facings_.clear();
    for (usize i = 0; i < frame.hoppers.size(); ++i) {
        const HopperView& hopper = frame.hoppers[i];
        const DVec3 ground = ground_normal(frame, hopper);
        BodyFrame hull = hull_frame(frame, hopper, ground);
        if (i == facings_.size()) facings_.push_back(hull.forward);
        roll_from(facings_[i], hull, roll_rate(hopper) * frame.dt);
        facings_[i] = hull.forward;
        if (frame.mode == ViewMode::Cockpit && holds_eye(hull, frame.view)) continue;
        const f32 wreck = hopper.state == HopperState::Crashed ? 1 + f32(hopper.wreck_time) : 0;
        Instance& instance = instances_.items.emplace_back();
        instance = {with_w(to_f32(hull.origin - frame.view.eye), hopper.side),
                    with_w(to_f32(hull.up), hopper.throttle),
                    with_w(to_f32(hull.forward), wreck),
                    {hopper.legs, hopper.ramp, hopper.sill_m, f32(hopper.altitude_m)}};
        std::ranges::copy(hopper.leg_lengths, instance.leg_lengths.begin());
        instance.ground_normal_cut = with_w(to_f32(ground), cut_height(frame, hull));
        if (is_on_pad(frame, hopper)) set_feet_on_pad(frame, hull.local_direction(ground), instance);
    }
    const auto wrecks = std::ranges::stable_partition(
        instances_.items, [](const Instance& instance) { return instance.forward_wreck.w == 0; });
    wrecks_ = {u32(wrecks.begin() - instances_.items.begin()), u32(wrecks.size())};
    instances_.upload();
}

void HopperRenderer::cast(gpu::Pass& pass) const { hull_.draw(pass, caster_, instances_.buffer); }
void HopperRenderer::draw_ground(gpu::Pass& pass) const { gpu::draw_quads(pass, scorch_pipeline_, instances_.buffer); }
void HopperRenderer::draw(gpu::Pass& pass) const {
    hull_.draw(pass, pipeline_, instances_.buffer, {}, gpu::Range{0, wrecks_.first});
    hull_.draw(pass, wreck_pipeline_, instances_.buffer, {}, wrecks_);
}
void HopperRenderer::draw_flames(gpu::Pass& pass) const { flames_.draw(pass, flame_pipeline_, instances_.buffer); }

} // namespace vantrel::hoppers
