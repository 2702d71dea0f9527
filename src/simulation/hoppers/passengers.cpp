#include "base/log.h"
#include "planet/terrain.h"
#include "simulation/hoppers/orders.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/sides.h"
#include "simulation/world/unit_task.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 FILE_HEAD_M = 2; // passengers stand in a file along the ramp's axis
constexpr f64 FILE_SPACING_M = 1.1;
constexpr f64 OUTLINE_CLEARED_M = 2.9; // the way out ends 2 m before that, just where a robot is no longer pushed off
constexpr f64 MUSTER_AHEAD_M = 36;
constexpr f64 MUSTER_ASIDE_M = 3;
constexpr u16 RAMP_WALK_TICKS = 240;

bool is_called(const Simulation& sim, const cmd::HopperBoard& order, RobotIndex unit) {
    if (order.ids.empty()) return is_kept_by_selection(sim, unit);
    return std::ranges::find(order.ids, unit) != order.ids.end();
}

bool can_board(const Simulation& sim, const Hopper& hopper, RobotIndex unit) {
    return sim.unit_side[unit] == hopper.side && acts_in_world(sim, unit) &&
           metres_between(sim.unit_pos[unit], hopper.pos) <= BOARDING_REACH_M;
}

void send_down_ramp(Simulation& sim, HopperIndex index, RobotIndex unit, usize place_in_file) {
    const Hopper& hopper = sim.hoppers[index];
    const DVec3 forward = hopper_axes(hopper).forward;
    const auto point = [&](f64 ahead_m, f64 aside_m) {
        return offset_on_sphere(hopper.pos, forward, tangent_basis(hopper.pos).first, angle_of_metres(ahead_m),
                                angle_of_metres(aside_m));
    };
    const DVec3 start = point(FILE_HEAD_M - FILE_SPACING_M * static_cast<f64>(place_in_file), 0);
    sim.unit_aboard[unit] = 0;
    sim.unit_in_hopper_zone[unit] = 1;
    sim.unit_pos[unit] = sim.unit_prev_pos[unit] = sim.stuck_anchor[unit] = start;
    sim.ground_height[unit] = sim.terrain->height_at(start);
    sim.unit_goal[unit] = sim.exit_slot[unit] =
        point(MUSTER_AHEAD_M, place_in_file % 2 == 0 ? -MUSTER_ASIDE_M : MUSTER_ASIDE_M);
    sim.has_move[unit] = 1;
    sim.exit_factory[unit] = hopper.pos;
    sim.exit_owner[unit] = index;
    sim.exit_radius[unit] = 0;
    sim.exit_ticks[unit] = RAMP_WALK_TICKS;
    sim.exit_point[unit] = point(outline_m(hopper, /*ramp_is_out=*/true) + OUTLINE_CLEARED_M, 0);
    sim.unit_obstacles_ready[unit] = 0;
    sim.stuck_ticks[unit] = 0;
}

} // namespace

void take_aboard(Simulation& sim, Hopper& hopper, RobotIndex unit) {
    take_over_unit(sim, unit);
    sim.unit_aboard[unit] = 1;
    sim.unit_selected[unit] = 0;
    hopper.passengers.push_back(unit);
    hopper.ramp_drive = 0;
}

void execute(Simulation& sim, const cmd::HopperBoard& order) {
    Hopper* const hopper = hopper_of(sim, order.faction);
    if (!hopper) return;
    if (hopper->state != HopperState::Ready)
        return log::info(LOG_TARGET, "ХОППЕР {}: погрузка только на паде", order.faction);

    const usize before = hopper->passengers.size();
    for (u32 unit = 0; unit < unit_count(sim) && hopper->passengers.size() < HOPPER_SEATS; ++unit) {
        if (can_board(sim, *hopper, unit) && is_called(sim, order, unit)) take_aboard(sim, *hopper, unit);
    }
    log::info(LOG_TARGET, "ХОППЕР {}: погружено {} (на борту {})", order.faction, hopper->passengers.size() - before,
              hopper->passengers.size());
}

void unload_hopper(Simulation& sim, Side side) {
    Hopper* const hopper = hopper_of(sim, side);
    if (!hopper || is_in_the_air(*hopper)) return;
    const std::vector<RobotIndex> passengers = std::exchange(hopper->passengers, {});
    for (usize place = 0; place < passengers.size(); ++place) {
        if (passengers[place].in(sim.unit_pos))
            send_down_ramp(sim, hopper - sim.hoppers.data(), passengers[place], place);
    }
    log::info(LOG_TARGET, "ХОППЕР {}: высадка {} вантрел", side, passengers.size());
}

void execute(Simulation& sim, const cmd::HopperUnload& order) { unload_hopper(sim, order.faction); }

} // namespace vantrel::simulation
