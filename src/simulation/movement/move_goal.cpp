#include "simulation/movement/move_goal.h"

#include "models/objects.h"
#include "simulation/movement/indoors.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/port_geometry.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

// A zone this small exempts exactly the footprint that is centred on it.
constexpr f64 OWN_FOOTPRINT_M = 0.2;
constexpr f64 DECK_REACH_M = 33.5;
constexpr f64 PORT_APPROACH_MARGIN_M = 6;

// The way to and from a hopper leads over the pad it stands on.
MoveGoal hopper_goal(const Simulation& sim, HopperIndex hopper, bool all_parts) {
    MoveGoal goal;
    if (const Building* pad =
            hopper.in(sim.hoppers) ? nearest_pad(sim.buildings, sim.hoppers[hopper], PAD_REACH_M) : nullptr)
        goal = {pad->normal, OWN_FOOTPRINT_M};
    goal.owner = static_cast<i16>(hopper.value);
    goal.all_parts = all_parts;
    return goal;
}

std::optional<MoveGoal> exit_goal(const Simulation& sim, u32 unit) {
    if (sim.exit_ticks[unit] == 0) return std::nullopt;
    if (sim.exit_owner[unit]) return hopper_goal(sim, sim.exit_owner[unit], false);
    if (sim.exit_factory[unit] == DVec3{}) return std::nullopt;
    return MoveGoal{sim.exit_factory[unit], sim.exit_radius[unit] > 0 ? sim.exit_radius[unit] : OWN_FOOTPRINT_M};
}

bool in_hall(const Simulation& sim, const Building& building, DVec3 position) {
    const std::optional<InteriorBox>& hall = mesh::interior_box(*sim.specs, building.kind);
    if (!hall) return false;
    const DVec3 offset = (position - building.normal) * PLANET_RADIUS_M;
    const f64 half_width = hall->half_width * hall->radial_scale;
    const f64 half_depth = hall->half_depth * hall->radial_scale;
    if (length_squared(offset) > square(half_width) + square(half_depth) + 1) return false;

    const DVec3 forward = normalize_or(reject(building.heading, building.normal), DVec3{1, 0, 0});
    return std::abs(dot(offset, cross(building.normal, forward))) <= half_width &&
           std::abs(dot(offset, forward)) <= half_depth;
}

// A hall lies within its building's radius.
std::optional<MoveGoal> hall_goal(const Simulation& sim, DVec3 position) {
    const BuildingIndex hall =
        sim.building_map.first_near(position, sim.specs->widest_radius,
                                    [&](BuildingIndex index) { return in_hall(sim, sim.buildings[index], position); });
    if (!hall) return std::nullopt;
    return MoveGoal{sim.buildings[hall].normal, objects::spec(*sim.specs, sim.buildings[hall].kind).radius + 2};
}

bool deck_open(const Hopper& hopper) { return is_landed(hopper) && ramp_is_open(hopper) && touches_ground(hopper); }

HopperIndex nearest_open_deck(const Simulation& sim, DVec3 position) {
    HopperIndex nearest;
    f64 nearest_m = DECK_REACH_M;
    for (usize index = 0; index < sim.hoppers.size(); ++index) {
        const f64 metres = metres_between(position, sim.hoppers[index].pos);
        if (!deck_open(sim.hoppers[index]) || metres >= nearest_m) continue;
        nearest = index;
        nearest_m = metres;
    }
    return nearest;
}

std::optional<MoveGoal> driven_goal(const Simulation& sim, DVec3 position) {
    const HopperIndex deck = nearest_open_deck(sim, position);
    const BuildingIndex door = doorway_at(sim, position);
    if (!deck && !door) return std::nullopt;
    MoveGoal goal = deck ? hopper_goal(sim, deck, false) : MoveGoal{};
    if (door) {
        goal.point = sim.buildings[door].normal;
        goal.radius_m = OWN_FOOTPRINT_M;
    }
    return goal;
}

MoveGoal port_goal(const Simulation& sim, u32 unit) {
    const bool serving = sim.service[unit] != 0;
    const PortIndex index = !serving && sim.exiting[unit] ? sim.exit_port[unit] : sim.endpoint[unit];
    if (!index.in(sim.ports) || !(sim.ports[index].ramp_length > 0)) return {};
    const Port& port = sim.ports[index];
    if (serving || sim.exiting[unit] || in_port_lane(port, sim.unit_pos[unit], PORT_APPROACH_MARGIN_M))
        return {port.normal, OWN_FOOTPRINT_M};
    return {};
}

} // namespace

MoveGoal resolve_move_goal(const Simulation& sim, u32 unit) {
    if (sim.unit_tow_hopper[unit]) return hopper_goal(sim, sim.unit_tow_hopper[unit], true);
    if (const auto goal = exit_goal(sim, unit)) return *goal;
    if (const auto goal = hall_goal(sim, sim.unit_pos[unit])) return *goal;
    if (sim.unit_avatar[unit]) {
        if (const auto goal = driven_goal(sim, sim.unit_pos[unit])) return *goal;
    }
    return port_goal(sim, unit);
}

} // namespace vantrel::simulation
