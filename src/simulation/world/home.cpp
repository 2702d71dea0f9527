#include "simulation/world/home.h"

#include "simulation/world/holds.h"

#include <algorithm>
#include <limits>

namespace vantrel::simulation {
namespace {

constexpr f64 CLOSE_BY_M = 320;
constexpr f64 BESIDE_HQ_M = 300;
constexpr GroupId HOLDING_GROUND = std::numeric_limits<GroupId>::max(); // an order without a route

bool is_at_home(const Simulation& sim, std::span<const HqSite> hqs, RobotIndex unit) {
    const ColonyId colony = sim.unit_colony[unit];
    return colony == 0 || std::ranges::any_of(hqs, [&](const HqSite& hq) {
               return !is_foreign(hq.colony, colony) && is_within(sim.unit_pos[unit], hq.position, HOME_RANGE_M);
           });
}

} // namespace

bool keeps_home(const Simulation& sim, Side side) {
    return run_by(sim, side) == RunBy::Player && !robots_await_orders(sim);
}

bool is_sent_elsewhere(const Simulation& sim, RobotIndex unit, DVec3 place) {
    return held_by(sim, unit, hold::Order) && keeps_home(sim, sim.unit_side[unit]) &&
           !is_within(sim.unit_move_target[unit], place, CLOSE_BY_M);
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
