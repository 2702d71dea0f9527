#include "simulation/movement/indoors.h"

#include "models/mesh/port_stubs.h"
#include "models/objects.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr f64 CLEARANCE_M = UNIT_CLEARANCE * PLANET_RADIUS_M;
constexpr f64 BUILDING_REACH_M = 60;
constexpr f64 BODY_HEIGHT_M = 0.6;      // above the floor, where a robot meets things
constexpr f32 LARGEST_FITTING_M = 2.5f; // half size; anything larger is a hull around the room
constexpr f64 MACHINE_GAP_M = 0.25;     // the full clearance would keep a robot out of a crowded hall
constexpr f64 NARROWEST_HALL_M = 0.3;

// Metres across (x) and along (y) the heading of a building or a hopper.
struct FloorPlan {
    DVec3 centre;
    DVec3 forward;
    DVec3 right;

    FloorPlan(DVec3 place, DVec3 heading)
        : centre(place), forward(tangent_or_east(place, heading)), right(cross(place, forward)) {}

    DVec2 offset_of(DVec3 place) const {
        return DVec2{dot(place - centre, right), dot(place - centre, forward)} * PLANET_RADIUS_M;
    }

    // An unmoved place is returned as it came, so that rounding does not shift it.
    DVec3 moved(DVec3 place, DVec2 to) const {
        const DVec2 shift = to - offset_of(place);
        if (std::abs(shift.x) < 1e-6 && std::abs(shift.y) < 1e-6) return place;
        return offset_on_sphere(centre, right, forward, angle_of_metres(to.x), angle_of_metres(to.y));
    }
};

// Floors are walked on, and a door opens for whoever comes: neither is in the way.
bool is_fitting(const CollisionPart& part, const BodyPhases& phases) {
    if (part.surface != PartSurface::Solid || part.category == PartCategory::Door) return false;
    const Vec3 half = part.half_extents(phases);
    return half.x <= LARGEST_FITTING_M && half.z <= LARGEST_FITTING_M;
}

DVec2 pushed_from(const CollisionPart& part, const BodyPhases& phases, DVec2 at, f64 height_m, f64 gap_m) {
    const f64 depth = part.signed_distance(to_f32({at.x, height_m, at.y}), phases) + gap_m;
    if (!(depth > 0)) return at;
    const Vec3 centre = part.animated_pose(phases).centre;
    const DVec2 away = at - DVec2{centre.x, centre.z};
    return length(away) >= 1e-4 ? at + normalize(away) * depth : at;
}

const PortStub* door_in_line(BuildingKind kind, f64 scale, DVec2 at) {
    for (const PortStub& door : mesh::port_stubs_for_kind(kind)) {
        if (std::abs(at.x - door.x * scale) <= door.half_width * scale && at.y * door.z >= 0) return &door;
    }
    return nullptr;
}

bool is_near(const Building& building, DVec3 place) { return is_within(building.normal, place, BUILDING_REACH_M); }

// A building's room in metres.
struct Room {
    DVec2 half;
    f64 body_height = 0;

    bool contains(DVec2 at) const { return std::abs(at.x) <= half.x && std::abs(at.y) <= half.y; }

    // The boxes around airlocks, sills and pipes overhead would shut the doorways.
    bool is_furnished_by(const CollisionPart& part) const {
        const Vec3 centre = part.pose0.centre;
        return contains({centre.x, centre.z}) && std::abs(centre.y - body_height) <= part.half_extents({}).y;
    }
};

f64 between_walls(f64 offset, f64 half_span) {
    const f64 room = max(half_span - CLEARANCE_M, NARROWEST_HALL_M);
    return clamp(offset, -room, room);
}

// Indoors is the hall and the passages from it to its doors.
DVec2 keep_indoors(const SpecTable& specs, BuildingKind kind, const InteriorBox& hall, DVec2 at) {
    const f64 scale = hall.radial_scale;
    const Room room{DVec2{hall.half_width, hall.half_depth} * scale, hall.floor * hall.vertical_scale + BODY_HEIGHT_M};
    const PortStub* const door = door_in_line(kind, scale, at);
    if (!room.contains(at) && !(door && std::abs(at.y) <= std::abs(door->z) * scale)) return at;

    constexpr BodyPhases built{.build = 1};
    for (const CollisionPart& part : mesh::building_parts(specs, kind).parts) {
        if (is_fitting(part, built) && room.is_furnished_by(part))
            at = pushed_from(part, built, at, room.body_height, MACHINE_GAP_M);
    }
    if (!door) return {between_walls(at.x, room.half.x), between_walls(at.y, room.half.y)};
    if (std::abs(at.y) <= room.half.y - CLEARANCE_M) return {between_walls(at.x, room.half.x), at.y};
    return {door->x * scale + between_walls(at.x - door->x * scale, door->half_width * scale), at.y};
}

const Hopper* nearest_open_hopper(const Simulation& sim, DVec3 place) {
    const Hopper* nearest = nullptr;
    for (const Hopper& hopper : sim.hoppers) {
        if (ramp_is_open(hopper) && (!nearest || chord(hopper.pos, place) < chord(nearest->pos, place)))
            nearest = &hopper;
    }
    return nearest;
}

} // namespace

DVec3 keep_in_cabin(const Simulation& sim, DVec3 place) {
    const Hopper* const hopper = nearest_open_hopper(sim, place);
    if (!hopper) return place;
    const FloorPlan plan(hopper->pos, hopper->heading);
    DVec2 at = plan.offset_of(place);
    const bool on_ramp = at.y > 0 && std::abs(at.x) <= HOPPER_RAMP_HALF_WIDTH_M;
    const f64 room = HOPPER_CABIN_RADIUS_M - CLEARANCE_M;
    if (!on_ramp && length(at) > room) at = normalize(at) * room;

    const BodyPhases phases{.legs = hopper->leg_lengths,
                            .ramp = hopper->ramp,
                            .all_legs = hopper->legs,
                            .build = 1,
                            .hinge = hopper->sill_m};
    for (const CollisionPart& part : mesh::hopper_parts()->parts) {
        if (is_fitting(part, phases))
            at = pushed_from(part, phases, at, HOPPER_HINGE_HEIGHT_M + BODY_HEIGHT_M, CLEARANCE_M);
    }
    return plan.moved(place, at);
}

DVec3 keep_in_halls(const Simulation& sim, DVec3 place) {
    for (const Building& building : sim.buildings) {
        const auto& hall = mesh::interior_box(*sim.specs, building.kind);
        if (!hall || !is_near(building, place)) continue;
        const FloorPlan plan(building.normal, building.heading);
        place = plan.moved(place, keep_indoors(*sim.specs, building.kind, *hall, plan.offset_of(place)));
    }
    return place;
}

BuildingIndex doorway_at(const Simulation& sim, DVec3 place) {
    BuildingIndex nearest;
    for (usize index = 0; index < sim.buildings.size(); ++index) {
        const Building& building = sim.buildings[index];
        if (!is_near(building, place)) continue;
        if (nearest && chord(building.normal, place) >= chord(sim.buildings[nearest].normal, place)) continue;
        const DVec2 at = FloorPlan(building.normal, building.heading).offset_of(place);
        if (door_in_line(building.kind, objects::model_scale(*sim.specs, building.kind).radial, at)) nearest = index;
    }
    return nearest;
}

} // namespace vantrel::simulation
