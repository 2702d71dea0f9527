#include "simulation/world/home.h"

#include "simulation/navigation/avoidance.h"
#include "simulation/world/holds.h"

#include <algorithm>
#include <limits>

namespace vantrel::simulation {
namespace {

constexpr f64 CLOSE_BY_M = 320;
constexpr GroupId HOLDING_GROUND = std::numeric_limits<GroupId>::max(); // an order without a route

} // namespace

bool keeps_home(const Simulation& sim, Side side) {
    return run_by(sim, side) == RunBy::Player && !robots_await_orders(sim);
}

// On another ring where a building stands in the way: the robot would walk against its wall for ever.
DVec3 parking_spot_at_home(const Simulation& sim, DVec3 hq, u32 unit) {
    const auto spot_on = [&](u32 ring) { return point_on_ring(hq, 55 + 20 * (ring % 3), unit * GOLDEN_ANGLE); };
    for (u32 ring = unit; ring < unit + 3; ++ring) {
        const DVec3 spot = spot_on(ring);
        if (is_within(sim.unit_pos[unit], spot, PARKED_WITHIN_M) ||
            !circle_holding(spot, sim.obstacles, UNIT_CLEARANCE))
            return spot;
    }
    return spot_on(unit);
}

bool is_sent_elsewhere(const Simulation& sim, RobotIndex unit, DVec3 place) {
    return held_by(sim, unit, hold::Order) && keeps_home(sim, sim.unit_side[unit]) &&
           !is_within(sim.unit_move_target[unit], place, CLOSE_BY_M);
}

// A workshop's hands live beside it, for it may have outlived its HQ, and they may still be on their way to it.
bool is_at_home(const Simulation& sim, std::span<const HqSite> hqs, RobotIndex unit) {
    if (const WorkshopIndex workshop = sim.unit_workshop_slot[unit])
        return is_within(sim.unit_pos[unit], sim.sides[sim.unit_side[unit]].workshops[workshop], HOME_RANGE_M);
    const ColonyId colony = sim.unit_colony[unit];
    return colony == 0 || std::ranges::any_of(hqs, [&](const HqSite& hq) {
               return !is_foreign(hq.colony, colony) && is_within(sim.unit_pos[unit], hq.position, HOME_RANGE_M);
           });
}

bool is_at_hand(const Simulation& sim, std::span<const HqSite> hqs, RobotIndex unit, DVec3 place, f64 otherwise_m) {
    if (!keeps_home(sim, sim.unit_side[unit])) return is_within(sim.unit_pos[unit], place, otherwise_m);
    if (held_by(sim, unit, hold::Order)) return !is_sent_elsewhere(sim, unit, place);
    return is_within(sim.unit_pos[unit], place, HOME_RANGE_M) && is_at_home(sim, hqs, unit);
}

void post_at(Simulation& sim, RobotIndex unit, DVec3 place) {
    const Side side = sim.unit_side[unit];
    const auto is_beside = [&](const Building& building) {
        return is_operational(building, side, BuildingKind::MainBase) && is_within(building.normal, place, BESIDE_HQ_M);
    };
    if (!keeps_home(sim, side) || std::ranges::any_of(sim.buildings, is_beside)) return;
    sim.unit_group_id[unit] = HOLDING_GROUND;
    sim.unit_move_target[unit] = place;
}

void hold_ground(Simulation& sim, RobotIndex unit) {
    post_at(sim, unit, sim.unit_pos[unit]);
    if (sim.unit_group_id[unit] == HOLDING_GROUND) sim.unit_goal[unit] = sim.unit_pos[unit];
}

GroupId order_number(const Simulation& sim, RobotIndex unit) {
    return sim.unit_group_id[unit] == HOLDING_GROUND ? 0 : sim.unit_group_id[unit];
}

} // namespace vantrel::simulation
