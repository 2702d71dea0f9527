#include "simulation/logistics/logistics.h"

#include "simulation/logistics/carriers.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/port_queues.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/logistics/workshops.h"
#include "simulation/world/activity.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/unit_task.h"

namespace vantrel::simulation {
namespace {

constexpr u16 GIVE_UP_TICKS = 1800;
constexpr i16 RETRY_COOLDOWN_TICKS = 450;

struct Workload {
    PerSide<bool> carrying{};
    bool gathering = false;
};

struct WayHome {
    std::vector<HqSite> hqs;
};

void age_reservations(Simulation& sim) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.reserve_ticks[unit] != 0 && --sim.reserve_ticks[unit] == 0) sim.reserved_store[unit] = NO_INDEX;
}

// Between two colonies nobody would give him work.
void return_home(Simulation& sim, RobotIndex unit) {
    std::vector<HqSite>& hqs = sim.scratch.get<WayHome>().hqs;
    collect_operational_hqs(sim.buildings, sim.unit_side[unit], hqs);
    const HqSite* home = home_hq(hqs, sim.unit_colony[unit], sim.unit_pos[unit]);
    if (home && !is_within(sim.unit_pos[unit], home->position, HOME_RANGE_M))
        walk_to(sim, unit, parking_spot_at_home(sim, home->position, unit.value));
}

void give_up_load(Simulation& sim, RobotIndex unit) {
    sim.load_wait_ticks[unit] = 0;
    sim.retry_cooldown[unit] = RETRY_COOLDOWN_TICKS;
    sim.unit_load[unit] = 0;
    stop_gathering(sim, unit);
    clear_port_timer(sim, unit, ServiceEnd::PortWaitExpired);
    reset_unit_task(sim, unit);
    stand_still(sim, unit);
    show(sim, unit, Activity::AwaitingOrders);
    if (keeps_home(sim, sim.unit_side[unit])) return_home(sim, unit);
}

// From the first time it is turned away until it is served, however often it walks out of the lane and back.
bool waits_at_full_buffer(const Simulation& sim, RobotIndex unit) {
    return sim.unit_dest_kind[unit] == Job::DeliverSubstance && sim.service[unit] == 0 && is_loaded(sim, unit) &&
           (sim.load_wait_ticks[unit] != 0 || sim.unit_retry_reason[unit] == KeptBy::FullStore);
}

void watch_waiting(Simulation& sim, RobotIndex unit) {
    if (sim.retry_cooldown[unit] != 0) --sim.retry_cooldown[unit];
    if (sim.recruit_cooldown[unit] != 0 && !sim.has_move[unit]) --sim.recruit_cooldown[unit];
    const bool waits = sim.port_hold[unit] || waits_at_full_buffer(sim, unit);
    sim.load_wait_ticks[unit] = waits ? saturating_add(sim.load_wait_ticks[unit], 1) : u16{0};
    if (sim.load_wait_ticks[unit] >= GIVE_UP_TICKS) give_up_load(sim, unit);
}

Workload watch_robots(Simulation& sim) {
    Workload work{{!sim.sides[0].workshops.empty(), !sim.sides[1].workshops.empty()}};
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_alive(sim, unit)) continue;
        if (held_by(sim, unit, hold::Carrier))
            work.carrying[sim.unit_side[unit]] = true;
        else if (sim.unit_deposit[unit])
            work.gathering = true;
        else if (sim.endpoint[unit] || sim.exiting[unit] || sim.service[unit] != 0)
            end_port_visit(sim, unit); // without a job it would never move on, and would block the port
        watch_waiting(sim, unit);
    }
    return work;
}

void step_carriers(Simulation& sim, Side side) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] != side) continue;
        if (!held_by(sim, unit, hold::Carrier) || !acts_in_world(sim, unit)) continue;
        step_port_job(sim, unit);
        if (is_idle_crew(sim, unit)) sim.staff_idle_ticks[unit] = saturating_add(sim.staff_idle_ticks[unit], 1);
    }
}

} // namespace

void update_logistics(Simulation& sim) {
    age_reservations(sim);
    for (const Side side : BOTH_SIDES) {
        dispatch_fuel_carriers(sim, side);
        dispatch_substance_carriers(sim, side);
    }
    const Workload work = watch_robots(sim);
    if (!work.gathering && !work.carrying[0] && !work.carrying[1]) return;

    for (const Side side : BOTH_SIDES)
        if (!sim.sides[side].workshops.empty()) workshop_shifts(sim, side);
    assign_ports(sim);
    for (const Side side : BOTH_SIDES)
        if (work.carrying[side]) step_carriers(sim, side);
}

} // namespace vantrel::simulation
