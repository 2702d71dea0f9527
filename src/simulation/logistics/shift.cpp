#include "simulation/logistics/shift.h"

#include "simulation/logistics/jobs.h"
#include "simulation/logistics/workshops.h"
#include "simulation/world/holds.h"

#include <algorithm>
#include <ranges>

namespace vantrel::simulation {
namespace {

void count_crew(Simulation& sim, Shift& shift) {
    const FactionState& faction = sim.sides[shift.side];
    shift.crew.clear();
    shift.heads.assign(faction.workshops.size(), 0);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
        if (!workshop || sim.unit_side[unit] != shift.side) continue;
        if (acts_in_world(sim, unit) && workshop.in(faction.workshops)) {
            shift.crew.push_back(unit);
            ++shift.heads[workshop];
        } else {
            release_staff(sim, unit);
        }
    }
}

void find_active_workshops(const FactionState& faction, Shift& shift) {
    shift.active.clear();
    shift.wanted = 0;
    for (usize workshop = 0; workshop < faction.workshops.size(); ++workshop) {
        const u32 wanted = faction.workshop_crew[workshop];
        if (!faction.workshop_enabled[workshop] || (wanted == 0 && shift.heads[workshop] == 0)) continue;
        shift.active.push_back(workshop);
        shift.wanted += wanted;
    }
}

// The youngest go first: at once where they stand idle, else after their delivery.
void release_surplus(Simulation& sim, Shift& shift) {
    const auto stays = [&](RobotIndex unit) { return !sim.leave_after_delivery[unit]; };
    usize surplus = saturating_sub(static_cast<usize>(std::ranges::count_if(shift.crew, stays)), shift.wanted);
    if (surplus == 0) return;

    for (const RobotIndex unit : std::views::reverse(shift.crew)) {
        if (surplus == 0 || !stays(unit) || !is_idle_crew(sim, unit)) continue;
        --shift.heads[sim.unit_workshop_slot[unit]];
        --surplus;
        release_staff(sim, unit);
    }
    std::erase_if(shift.crew, [&](RobotIndex unit) { return !sim.unit_workshop_slot[unit]; });
    for (const RobotIndex unit : std::views::reverse(shift.crew)) {
        if (surplus == 0 || !stays(unit)) continue;
        sim.leave_after_delivery[unit] = true;
        --surplus;
    }
}

usize even_share(const Shift& shift, WorkshopIndex workshop) {
    const usize count = shift.active.size();
    const auto place = static_cast<usize>(std::ranges::find(shift.active, workshop) - shift.active.begin());
    return place < count ? shift.crew.size() / count + (place < shift.crew.size() % count) : 0;
}

void transfer(Simulation& sim, Shift& shift, RobotIndex unit, WorkshopIndex to) {
    --shift.heads[sim.unit_workshop_slot[unit]];
    ++shift.heads[to];
    sim.unit_workshop_slot[unit] = to;
    sim.endpoint[unit] = NO_INDEX;
    if (!is_loaded(sim, unit))
        set_unit_job(sim, unit, Job::None);
    else if (carries(sim, unit, LoadKind::Regolith))
        set_unit_job(sim, unit, Job::DeliverRegolith, to.value);
}

void pass_on_extra_crew(Simulation& sim, Shift& shift, WorkshopIndex from) {
    const std::vector<ColonyId>& colonies = sim.sides[shift.side].workshop_colonies;
    const auto takes_one = [&](WorkshopIndex other) {
        return colonies[other] == colonies[from] && shift.heads[other] < even_share(shift, other);
    };
    const usize share = even_share(shift, from);
    for (const RobotIndex unit : std::views::reverse(shift.crew)) {
        if (shift.heads[from] <= share) return;
        if (sim.unit_workshop_slot[unit] != from || held_by(sim, unit, hold::AtPort | hold::Leaving)) continue;
        const auto to = std::ranges::find_if(shift.active, takes_one);
        if (to == shift.active.end()) return;
        transfer(sim, shift, unit, *to);
    }
}

} // namespace

void workshop_shifts(Simulation& sim, Side side) {
    release_reserve_staff(sim, side);
    Shift& shift = sim.scratch.get<Shift>();
    shift.side = side;
    count_crew(sim, shift);
    find_active_workshops(sim.sides[side], shift);
    if (shift.active.empty()) {
        for (const RobotIndex unit : shift.crew) release_staff(sim, unit);
        return;
    }
    recruit_crew(sim, shift);
    release_surplus(sim, shift);
    for (usize workshop = 0; workshop < shift.heads.size(); ++workshop) pass_on_extra_crew(sim, shift, workshop);
    assign_crew_jobs(sim, shift);
}

} // namespace vantrel::simulation
