#include "standstill_watch.h"

#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/jobs.h"
#include "simulation/world/captions.h"
#include "simulation/world/holds.h"

#include <fmt/core.h>

namespace vantrel {
namespace {

using namespace simulation;

constexpr f64 SAME_SPOT_M = 5;
constexpr u64 WALKING_PATIENCE = 3;
// Work that comes and goes faster than this is one piece of work.
constexpr u64 PAUSE_TICKS = TICKS_PER_MINUTE;

bool waits_at_full_pad(const Simulation& sim, u32 unit) {
    const std::vector<BuildingIndex>& pads = sim.sides[sim.unit_side[unit]].derived.pad_buildings;
    const auto pad = static_cast<usize>(sim.unit_dest_index[unit]);
    return sim.unit_dest_kind[unit] == Job::DeliverFuel && pad < pads.size() &&
           sim.buildings[pads[pad]].stores[MAIN_OUTPUT] >= PAD_TANK_KG - LOAD_PRESENT;
}

// A march or an attack; none for a robot that works, stands or has arrived.
std::array<i64, 3> order_of(const Simulation& sim, u32 unit) {
    if (held_by(sim, unit, hold::Work)) return {};
    return {sim.has_move[unit] ? sim.unit_group_id[unit] : 0, sim.unit_attack_target[unit].value + 1,
            sim.unit_attack_building[unit].value + 1};
}

// A carrier is left without an errand while there is nothing to carry.
bool has_work_undone(const Simulation& sim, u32 unit) {
    if (held_by(sim, unit, hold::Absent) || sim.unit_state[unit] == UnitState::Fighting) return false;
    if (!held_by(sim, unit, hold::Work)) return order_of(sim, unit) != std::array<i64, 3>{};
    if (held_by(sim, unit, hold::Carrier) && sim.unit_dest_kind[unit] == Job::None && !is_loaded(sim, unit))
        return false;
    return sim.unit_kept_by[unit] != KeptBy::Building && !waits_at_full_pad(sim, unit);
}

std::string_view job_name(const Simulation& sim, u32 unit) {
    constexpr std::pair<Holds, std::string_view> NAMES[] = {
        {hold::Deposit, "gatherer"},       {hold::Workshop, "crew"}, {hold::FuelJob, "fuel"},
        {hold::SubstanceJob, "substance"}, {hold::Site, "builder"},  {hold::Tow, "tower"},
        {hold::Attack, "attacker"},        {hold::Order, "walker"}};
    for (const auto& [job, name] : NAMES)
        if (held_by(sim, unit, job)) return name;
    return "none";
}

void report(const Simulation& sim, u32 unit, std::string_view what) {
    const PortIndex port = sim.endpoint[unit];
    fmt::print("{} tick={} robot={} side={} job={} errand={} load={:.0f} port={} place={}/{} goal_m={:.1f} \"{}\"\n",
               what, sim.tick, unit, sim.unit_side[unit], job_name(sim, unit),
               static_cast<int>(sim.unit_dest_kind[unit]), sim.unit_load[unit], port.value, sim.unit_port_slot[unit],
               port.in(sim.port_waiting) ? sim.port_waiting[port] : 0,
               distance_m(sim.unit_pos[unit], sim.unit_goal[unit]), caption_of(sim.unit_activity[unit]).russian);
}

} // namespace

void StandstillWatch::watch(const Simulation& sim) {
    if (sim.tick % TICKS_PER_SECOND != 0) return;
    seen_.resize(unit_count(sim));
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        Seen& seen = seen_[unit];
        const bool busy = has_work_undone(sim, unit);
        (busy ? seen.busy_at : seen.moved_at) = sim.tick;
        const std::array<i64, 3> order = order_of(sim, unit);
        if (sim.tick - seen.busy_at >= PAUSE_TICKS || sim.unit_load[unit] != seen.load || order != seen.order)
            seen = {sim.unit_pos[unit], sim.unit_pos[unit], order,   sim.unit_load[unit],
                    seen.busy_at,       sim.tick,           sim.tick};
        if (!is_within(sim.unit_pos[unit], seen.place, SAME_SPOT_M)) {
            seen.place = sim.unit_pos[unit];
            seen.moved_at = sim.tick;
            if (const f64 away_m = distance_m(seen.start, seen.place); away_m > seen.farthest_m + SAME_SPOT_M) {
                seen.farthest_m = away_m;
                seen.worked_at = sim.tick;
            }
        }
        const bool stands = sim.tick - seen.moved_at >= patience_ticks_;
        const bool roams = busy && sim.tick - seen.worked_at >= WALKING_PATIENCE * patience_ticks_;
        if (seen.reported || !(stands || roams)) continue;
        report(sim, unit, stands ? "stands" : "roams");
        seen.reported = true;
        ++count_;
    }
}

} // namespace vantrel
