#include "simulation/avatar/indoors.h"

#include "models/mesh/port_stubs.h"
#include "models/objects.h"
#include "simulation/avatar/avatar.h"
#include "simulation/hoppers/stance.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 CLEARANCE_M = UNIT_CLEARANCE * PLANET_RADIUS_M;
constexpr f64 BUILDING_REACH_M = 60;
constexpr f64 BODY_HEIGHT_M = 0.6;      // above the floor, where a robot meets things
constexpr f32 LARGEST_FITTING_M = 2.5f; // half size; anything larger is a hull around the room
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

    // A place that nothing moved keeps its bits.
    DVec3 moved(DVec3 place, DVec2 to) const {
        const DVec2 shift = to - offset_of(place);
        if (std::abs(shift.x) < 1e-6 && std::abs(shift.y) < 1e-6) return place;
        return offset_on_sphere(centre, right, forward, angle_of_metres(to.x), angle_of_metres(to.y));
    }
};

bool is_fitting(const CollisionPart& part, const BodyPhases& phases) {
    const Vec3 half = part.half_extents(phases);
    return part.surface != PartSurface::Void && half.x <= LARGEST_FITTING_M && half.z <= LARGEST_FITTING_M;
}

DVec2 clear_of_fittings(DVec2 at, f64 floor_m, const PartList& solids, const BodyPhases& phases) {
    for (const CollisionPart& part : solids.parts) {
        if (!is_fitting(part, phases)) continue;
        const f64 depth = part.signed_distance(to_f32({at.x, floor_m + BODY_HEIGHT_M, at.y}), phases) + CLEARANCE_M;
        if (!(depth > 0)) continue;
        const Vec3 centre = part.animated_pose(phases).centre;
        const DVec2 away = at - DVec2{centre.x, centre.z};
        if (length(away) >= 1e-4) at += normalize(away) * depth;
    }
    return at;
}

bool in_width_of_door(BuildingKind kind, f64 scale, DVec2 at) {
    return std::ranges::any_of(mesh::port_stubs_for_kind(kind), [&](const PortStub& door) {
        return std::abs(at.x - door.x * scale) <= door.half_width * scale && at.y * door.z >= 0;
    });
}

bool is_near(const Building& building, DVec3 place) {
    return chord_squared(building.normal, place) <= square(angle_of_metres(BUILDING_REACH_M));
}

DVec3 keep_in_hall(const Simulation& sim, const Building& building, const InteriorBox& hall, DVec3 place) {
    const FloorPlan plan(building.normal, building.heading);
    const DVec2 half{hall.half_width * hall.radial_scale, hall.half_depth * hall.radial_scale};
    DVec2 at = plan.offset_of(place);
    if (std::abs(at.x) > half.x || std::abs(at.y) > half.y) return place;

    at = clear_of_fittings(at, hall.floor * hall.vertical_scale, mesh::building_parts(*sim.specs, building.kind),
                           {.build = 1});
    if (!in_width_of_door(building.kind, hall.radial_scale, at)) {
        const DVec2 room{max(half.x - CLEARANCE_M, NARROWEST_HALL_M), max(half.y - CLEARANCE_M, NARROWEST_HALL_M)};
        at = {clamp(at.x, -room.x, room.x), clamp(at.y, -room.y, room.y)};
    }
    return plan.moved(place, at);
}

const Hopper* nearest_open_hopper(const Simulation& sim, DVec3 place) {
    const Hopper* nearest = nullptr;
    for (const Hopper& hopper : sim.hoppers) {
        if (ramp_is_open(hopper) && (!nearest || chord(hopper.normal, place) < chord(nearest->normal, place)))
            nearest = &hopper;
    }
    return nearest;
}

} // namespace

DVec3 keep_in_cabin(const Simulation& sim, DVec3 place) {
    const Hopper* const hopper = nearest_open_hopper(sim, place);
    if (!hopper) return place;
    const FloorPlan plan(hopper->normal, hopper->heading);
    DVec2 at = plan.offset_of(place);
    const bool on_ramp = at.y > 0 && std::abs(at.x) <= HOPPER_RAMP_HALF_WIDTH_M;
    const f64 room = HOPPER_CABIN_RADIUS_M - CLEARANCE_M;
    if (!on_ramp && length(at) > room) at = normalize(at) * room;

    const BodyPhases phases{.legs = hopper->leg_drop,
                            .ramp = hopper->ramp_open,
                            .all_legs = hopper->legs_out,
                            .build = 1,
                            .hinge = hopper->ramp_drop};
    return plan.moved(place, clear_of_fittings(at, HOPPER_HINGE_HEIGHT_M, *mesh::hopper_parts(), phases));
}

DVec3 keep_in_halls(const Simulation& sim, DVec3 place) {
    for (const Building& building : sim.buildings) {
        const auto& hall = mesh::interior_box(*sim.specs, building.kind);
        if (hall && is_near(building, place)) place = keep_in_hall(sim, building, *hall, place);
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
        if (in_width_of_door(building.kind, objects::model_scale(*sim.specs, building.kind).radial, at))
            nearest = index;
    }
    return nearest;
}

} // namespace vantrel::simulation
