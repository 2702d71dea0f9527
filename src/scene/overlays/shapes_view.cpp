#include "scene/overlays/shapes_view.h"

#include "base/text.h"
#include "bus/shapes_reply.h"
#include "models/mesh/port_stubs.h"
#include "models/solids/hopper_parts.h"
#include "models/solids/robot_parts.h"
#include "scene/frame.h"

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

constexpr Vec4 FRONT_PORT{0.2f, 1, 0.45f, 1}, REAR_PORT{1, 0.35f, 0.6f, 1}, FIXTURE{0.7f, 0.5f, 1, 1};
constexpr Vec4 NAVIGATION{1, 0.78f, 0.2f, 1};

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

void add_line(std::vector<Stroke>& lines, Vec3 from, Vec3 to, Vec4 colour) {
    lines.push_back({with_w(from, 0), with_w(to, 0), colour, {f32(Pattern::Solid), LIFT}});
}

void outline(std::vector<Stroke>& lines, const Prism& prism, Vec4 colour) {
    const int sides = prism.round ? 16 : 4;
    const auto corner = [&](int i) {
        const f32 angle = TAU_F * (f32(i) / f32(sides) + 0.125f), reach = prism.round ? 1 : std::sqrt(2.0f);
        return prism.centre + (prism.x * std::cos(angle) + prism.z * std::sin(angle)) * reach;
    };
    const auto line = [&](Vec3 from, Vec3 to) { add_line(lines, from, to, colour); };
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

Vec3 scaled(Vec3 model, ModelScale scale) {
    return {model.x * f32(scale.radial), model.y * f32(scale.vertical), model.z * f32(scale.radial)};
}

// Each door as a frame on its sill, with an arrow that points the way out.
void add_ports(std::vector<Stroke>& lines, const Frame& frame, BuildingKind kind, const BodyFrame& body) {
    constexpr f32 HALF_HEIGHT_M = 1.2f, ARROW_M = 4, BARB_M = 0.8f;
    const ModelScale scale = objects::model_scale(frame.specs, kind);
    for (const PortStub& door : mesh::port_stubs_for_kind(kind)) {
        const Vec4 colour = mesh::facing(door) > 0 ? FRONT_PORT : REAR_PORT;
        const Vec3 centre = scaled({door.x, door.sill, door.z}, scale) + Vec3{0, HALF_HEIGHT_M, 0};
        const Vec3 half{door.half_width * f32(scale.radial), HALF_HEIGHT_M, 0.1f};
        const Prism doorway = prism_of(body, frame.view, {centre}, half, false);
        outline(lines, doorway, colour);
        const Vec3 out = to_f32(body.forward) * mesh::facing(door), tip = doorway.centre + out * ARROW_M;
        add_line(lines, doorway.centre, tip, colour);
        for (const f32 side : {-0.5f, 0.5f})
            add_line(lines, tip, tip + (to_f32(body.right) * side - out) * BARB_M, colour);
    }
}

// The rings that robots keep out of.
void add_navigation(std::vector<Stroke>& lines, const Frame& frame, DVec3 subject) {
    constexpr int SEGMENTS = 48;
    constexpr f64 REACH_M = 220, ABOVE_GROUND_M = 0.3;
    for (const Obstacle& obstacle : frame.snapshot.all_obstacles) {
        if (distance_m(obstacle.centre, subject) > REACH_M) continue;
        const auto corner = [&](int i) {
            const f64 bearing = TAU * i / SEGMENTS;
            const f64 radius_m = PLANET_RADIUS_M * obstacle.radius_toward(point_on_ring(obstacle.centre, 1, bearing));
            const DVec3 place = point_on_ring(obstacle.centre, radius_m, bearing);
            return from_eye(frame.view, place, frame.terrain.height_at(place) + ABOVE_GROUND_M);
        };
        for (int i = 0; i < SEGMENTS; ++i) add_line(lines, corner(i), corner(i + 1), NAVIGATION);
    }
}

} // namespace

void ShapesView::set_shapes(const ShapesSwitches& solids, const StandLayers& stand) {
    switches_ = solids;
    stand_ = stand;
}

void ShapesView::update(const Frame& frame) {
    lines_.items.clear();
    through_.items.clear();
    if (switches_.buildings) update_buildings(frame);
    if (switches_.units) update_units(frame);
    if (switches_.hoppers) update_hoppers(frame);
    update_stand(frame);
    lines_.upload();
    through_.upload();
}

void ShapesView::draw(gpu::Pass& pass) const {
    lines_.draw(pass);
    through_.draw(pass);
}

void ShapesView::update_stand(const Frame& frame) {
    const DVec3 place = stand_.position;
    if (stand_.navigation) add_navigation(through_.items, frame, place);
    if (stand_.bounds) {
        const BodyFrame body = standing(place, stand_.ground_m, place, tangent_basis(place).first);
        const Vec3 half = (stand_.high - stand_.low) / 2;
        outline(lines_.items, prism_of(body, frame.view, {stand_.low + half}, half, false), BOUNDS.colour);
    }
    if (!stand_.ports && !stand_.fixtures) return;
    for (const ShownBuilding& building : frame.buildings) {
        if (stand_.ports) add_ports(through_.items, frame, building.kind, building.pose);
        if (stand_.fixtures) add_fixtures(frame, building.kind, building.pose);
    }
}

void ShapesView::add_fixtures(const Frame& frame, BuildingKind kind, const BodyFrame& body) {
    auto& details = fixtures_[index_of(kind)];
    if (!details) details = interior::interior_mesh(kind).details;
    const ModelScale scale = objects::model_scale(frame.specs, kind);
    for (const auto& [centre, half] : *details)
        outline(through_.items, prism_of(body, frame.view, {scaled(centre, scale)}, scaled(half, scale), false),
                FIXTURE);
}

void ShapesView::update_buildings(const Frame& frame) {
    for (const ShownBuilding& building : frame.buildings) {
        if (switches_.kind && building.kind != switches_.kind) continue;
        BodyPhases phases{.doors = building.doors.ports, .build = 1};
        if (building.kind != BuildingKind::Warehouse)
            phases.doors.fill(max(building.doors.load_gate, building.doors.unload_gate));
        add_body(frame, frame.specs.models[index_of(building.kind)].solids->parts, building.pose, phases);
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
        phases.build = phases.all_legs = (*switches_.phases)[2];
    }
    std::vector<Stroke>& lines = switches_.under ? through_.items : lines_.items;
    const auto is_named = [this](const Layer& layer) { return switches_.layers.find(layer.name) != std::string::npos; };
    for (const CollisionPart& part : parts) {
        const Layer& layer = LAYERS[usize(part.category)];
        if (!switches_.layers.empty() && !is_named(layer)) continue;
        const bool round = part.shape == PartShape::Cylinder || part.shape == PartShape::Capsule;
        outline(lines, prism_of(body, frame.view, part.animated_pose(phases), part.half_extents(phases), round),
                layer.colour);
    }
    if (is_named(BOUNDS))
        outline(lines, prism_of(body, frame.view, {}, collision::shapes_extent(parts, phases), false), BOUNDS.colour);
}

} // namespace vantrel::shapes_view
