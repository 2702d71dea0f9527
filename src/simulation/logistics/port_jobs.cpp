#include "simulation/logistics/hand_over.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/world/port_geometry.h"

namespace vantrel::simulation {
namespace {

// A robot that has made no headway for this long, this close to its place, will get no closer.
constexpr u32 BLOCKED_TICKS = 91;
constexpr f64 CLOSE_ENOUGH_M = 3;

void stand_showing(Simulation& sim, RobotIndex unit, Activity activity) {
    stand_still(sim, unit);
    sim.unit_activity[unit] = activity;
}

Activity walking_activity(const Simulation& sim, RobotIndex unit) {
    if (!is_loaded(sim, unit)) return Activity::FetchingCargo;
    switch (sim.unit_load_kind[unit]) {
    case LoadKind::Regolith: return Activity::CarryingRegolith;
    case LoadKind::Fuel: return Activity::CarryingFuel;
    default: return Activity::CarryingMetal;
    }
}

Activity queue_activity(const JobRule& rule) {
    return rule.delivers ? Activity::QueueForUnloading : Activity::QueueForLoading;
}

Activity jobless_activity(const Simulation& sim, RobotIndex unit) {
    if (sim.unit_haul_job[unit]) return Activity::WaitingForFuel;
    const FactionState& faction = sim.sides[sim.unit_side[unit]];
    const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
    const bool full =
        workshop.in(faction.workshops) && faction.workshop_regolith[workshop] >= side_capacity(faction, Good::Regolith);
    return full ? Activity::WorkshopFull : Activity::WaitingForRegolith;
}

void step_without_job(Simulation& sim, RobotIndex unit) {
    if (!is_loaded(sim, unit)) return stand_showing(sim, unit, jobless_activity(sim, unit));
    sim.unit_workshop_slot[unit] = NO_INDEX;
    sim.unit_dest_index[unit] = NO_INDEX;
    sim.unit_retry_mode[unit] = Activity::None;
    clear_port_timer(sim, unit, ServiceEnd::JobDropped);
}

bool has_arrived(const Simulation& sim, RobotIndex unit, DVec3 place) {
    return stands_at(sim, unit, place) ||
           (sim.stuck_ticks[unit] >= BLOCKED_TICKS && is_within(sim.unit_pos[unit], place, CLOSE_ENOUGH_M));
}

void turn_away(Simulation& sim, RobotIndex unit, const JobRule& rule) {
    clear_port_timer(sim, unit, ServiceEnd::NothingToDo);
    sim.unit_activity[unit] = rule.in_vain;
    if (rule.delivers || has_ramp(sim.ports[sim.endpoint[unit]])) leave_port_and_wait(sim, unit, rule.in_vain);
}

void step_at_head(Simulation& sim, RobotIndex unit, const JobRule& rule) {
    stand_showing(sim, unit, Activity::CalculatingRoute);
    const std::optional<Bin> bin = bin_of_job(sim, unit);
    if (!bin) return clear_port_timer(sim, unit, ServiceEnd::NothingToDo);
    if ((rule.delivers ? bin->room() : *bin->level) <= LOAD_PRESENT) return turn_away(sim, unit, rule);
    if (sim.service[unit] == 0 && !port_spot_free(sim, sim.endpoint[unit], unit))
        return stand_showing(sim, unit, queue_activity(rule));
    sim.unit_activity[unit] = rule.delivers ? Activity::Unloading : Activity::Loading;
    if (dwell_at_port(sim, unit)) hand_over(sim, unit, *bin);
}

void step_in_queue(Simulation& sim, RobotIndex unit, const JobRule& rule) {
    const std::optional<DVec3> place = queue_place_point(sim, unit);
    if (!place) return stand_showing(sim, unit, Activity::CalculatingRoute);

    const bool at_head = sim.unit_port_slot[unit] == 0;
    if (!at_head) clear_port_timer(sim, unit, ServiceEnd::LostFirstPlace);
    if (sim.service[unit] == 0 && !has_arrived(sim, unit, *place)) {
        sim.unit_activity[unit] = rule.walking;
        walk_to(sim, unit, port_detour_point(sim, unit, *place));
    } else if (at_head) {
        step_at_head(sim, unit, rule);
    } else {
        stand_showing(sim, unit, queue_activity(rule));
    }
}

} // namespace

void step_port_job(Simulation& sim, RobotIndex unit) {
    if (leave_port_step(sim, unit, walking_activity(sim, unit))) return;
    if (sim.port_hold[unit])
        wait_for_store_room(sim, unit, ServiceEnd::WaitsForRoom);
    else if (sim.unit_dest_kind[unit] == Job::None)
        step_without_job(sim, unit);
    else
        step_in_queue(sim, unit, rule_of(sim.unit_dest_kind[unit]));
}

} // namespace vantrel::simulation
