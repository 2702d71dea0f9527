#include "scene/overlays/shapes_view.h"

#include "base/text.h"
#include "bus/shapes_reply.h"
#include "models/solids/hopper_parts.h"
#include "models/solids/robot_parts.h"
#include "scene/frame.h"

#include <algorithm>

namespace vantrel::shapes_view {
namespace {

constexpr f32 FARTHEST_M = 1200, BODY_REACH_M = 60;
constexpr usize MOST_ROBOTS = 200;
constexpr f32 LIFT = 0.002f; // of the distance: an edge wins against the face that it lies on

struct Layer {
    std::string_view name;
    Vec4 colour;
};

// By PartCategory.
constexpr Layer LAYERS[] = {{"hull", {0.1f, 0.9f, 1, 1}}, {"door", {1, 0.15f, 0.1f, 1}}, {"ramp", {0.2f, 1, 0.2f, 1}},
                            {"leg", {1, 0.9f, 0.1f, 1}},  {"mast", {1, 0.4f, 1, 1}},     {"gateway", {1, 0.5f, 0, 1}},
                            {"niche", {0.4f, 0.4f, 1, 1}}};
constexpr Layer BOUNDS{"bbox", {1, 1, 1, 0.7f}};

// A box or a cylinder, relative to the eye. The axes reach to its faces.
struct Prism {
    Vec3 centre, x, y, z;
    bool round = false;
};

Prism prism_of(const BodyFrame& body, const View& view, const PartPose& pose, Vec3 half, bool round) {
    const Vec3 right = to_f32(body.right), up = to_f32(body.up), forward = to_f32(body.forward);
    const Vec3 a = pose.to_local({1, 0, 0}), b = pose.to_local({0, 1, 0}), c = pose.to_local({0, 0, 1});
    const auto in_world = [&](Vec3 v) { return right * v.x + up * v.y + forward * v.z; };
    return {to_f32(body.origin - view.eye) + in_world(pose.centre), in_world({a.x, b.x, c.x}) * half.x,
            in_world({a.y, b.y, c.y}) * half.y, in_world({a.z, b.z, c.z}) * half.z, round};
}

void outline(std::vector<Stroke>& lines, const Prism& prism, Vec4 colour) {
    const int sides = prism.round ? 16 : 4;
    const auto corner = [&](int i) {
        const f32 angle = TAU_F * (f32(i) / f32(sides) + 0.125f), reach = prism.round ? 1 : std::sqrt(2.0f);
        return prism.centre + (prism.x * std::cos(angle) + prism.z * std::sin(angle)) * reach;
    };
    const auto line = [&](Vec3 from, Vec3 to) {
        lines.push_back({with_w(from, 0), with_w(to, 0), colour, {f32(Pattern::Solid), LIFT}});
    };
    for (int i = 0; i < sides; ++i) {
        const Vec3 here = corner(i), next = corner(i + 1);
        line(here - prism.y, next - prism.y);
        line(here + prism.y, next + prism.y);
        if (i % (sides / 4) == 0) line(here - prism.y, here + prism.y);
    }
}

BodyFrame standing(DVec3 place, f64 height_m, DVec3 up, DVec3 heading) {
    const DVec3 forward = tangent_toward(up, heading);
    return {place * (PLANET_RADIUS_M + height_m), cross(up, forward), up, forward};
}

} // namespace

void ShapesView::update(const Frame& frame) {
    lines_.items.clear();
    if (switches_.buildings) update_buildings(frame);
    if (switches_.units) update_units(frame);
    if (switches_.hoppers) update_hoppers(frame);
    lines_.upload();
}

void ShapesView::update_buildings(const Frame& frame) {
    for (const ShownBuilding& building : frame.buildings) {
        if (switches_.kind && building.kind != switches_.kind) continue;
        BodyPhases phases{.doors = building.doors.ports, .build = 1};
        if (building.kind != BuildingKind::Warehouse)
            phases.doors.fill(max(building.doors.load_gate, building.doors.unload_gate));
        const PlacedBody body =
            mesh::building_body(frame.specs, {building.kind, building.pos, building.heading}, frame.terrain);
        add_body(frame, body.solids->parts, body.frame, phases);
    }
}

void ShapesView::update_units(const Frame& frame) {
    if (robot_parts_.empty()) robot_parts_ = mesh::robot_parts();
    const RobotPoses& poses = frame.robots;
    for (const u32 unit : std::span(poses.in_view).first(min(poses.in_view.size(), MOST_ROBOTS))) {
        const f64 height_m = poses.ground_m[unit] + frame.snapshot.unit_air[unit];
        add_body(frame, robot_parts_,
                 standing(poses.position[unit], height_m, poses.position[unit], poses.heading[unit]), {});
    }
}

void ShapesView::update_hoppers(const Frame& frame) {
    for (const HopperView& hopper : frame.hoppers) {
        const f64 height_m = frame.terrain.height_at(hopper.pos) + hopper.altitude_m;
        add_body(frame, mesh::hopper_parts()->parts,
                 standing(hopper.pos, height_m, normalize_or(hopper.body_up, hopper.pos), hopper.heading),
                 {.legs = hopper.leg_lengths,
                  .ramp = hopper.ramp,
                  .all_legs = hopper.legs,
                  .build = 1,
                  .hinge = hopper.sill_m});
    }
}

void ShapesView::add_body(const Frame& frame, std::span<const CollisionPart> parts, const BodyFrame& body,
                          BodyPhases phases) {
    const Vec3 origin = to_f32(body.origin - frame.view.eye);
    if (length(origin) > FARTHEST_M || !may_see(frame.view, origin, BODY_REACH_M)) return;
    if (switches_.phases) {
        phases.doors.fill((*switches_.phases)[0]);
        phases.ramp = (*switches_.phases)[1];
        phases.all_legs = (*switches_.phases)[2];
    }
    const auto is_named = [this](const Layer& layer) { return switches_.layers.find(layer.name) != std::string::npos; };
    for (const CollisionPart& part : parts) {
        const Layer& layer = LAYERS[usize(part.category)];
        if (!switches_.layers.empty() && !is_named(layer)) continue;
        const bool round = part.shape == PartShape::Cylinder || part.shape == PartShape::Capsule;
        outline(lines_.items, prism_of(body, frame.view, part.animated_pose(phases), part.half_extents(phases), round),
                layer.colour);
    }
    if (is_named(BOUNDS))
        outline(lines_.items, prism_of(body, frame.view, {}, collision::shapes_extent(parts, phases), false),
                BOUNDS.colour);
}

} // namespace vantrel::shapes_view
