#include "simulation/gathering/gather.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/logistics/workshops.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"
#include "simulation/world/unit_task.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

// How far a computer's robots look around themselves.
constexpr f64 NEAR_RANGE_M = 400;
constexpr f64 FAR_RANGE_M = 1600;
constexpr u32 DIGGERS_PER_DEPOSIT = 8;
constexpr f32 LEAST_WATER_WANTED = 600;
constexpr f32 REGOLITH_SHORT_BELOW = 200;
constexpr u32 FEW_FREE_ROBOTS = 2;
constexpr u32 FAR_LIMIT_WITHOUT_SUPPLY = 64;

struct Candidate {
    f64 east = 0; // along the home's east axis: candidates are sorted by it, so a robot looks at a strip only
    DepositIndex deposit;
    DVec3 normal;
    ColonyId colony = 0;
    u32 cap = 0;
};

// What one run knows of the side.
struct Survey {
    Side side = 0;
    std::vector<HqSite> hqs;
    DVec3 home;
    DVec3 east_axis;
    std::vector<Candidate> candidates;
    std::vector<u32> gatherers; // per deposit
    std::vector<ColonyStock> stocks;
    u32 free_robots = 0;
    bool has_room = false; // for regolith
};

bool wants_water(const Simulation& sim, Side side) {
    const FactionState& faction = sim.sides[side];
    const auto drinks = [&](const Building& building) {
        return is_operational(building, side, BuildingKind::Electrolyzer) ||
               is_operational(building, side, BuildingKind::FuelPlant);
    };
    return faction.resources.water < max(0.5f * side_capacity(faction, Good::Water), LEAST_WATER_WANTED) &&
           std::ranges::any_of(sim.buildings, drinks);
}

u32 gatherer_cap(const Simulation& sim, Side side, DepositIndex deposit) {
    if (const BuildingIndex extractor = linked_extractor(sim, side, deposit)) return sim.buildings[extractor].carriers;
    return is_under_extractor(sim, sim.deposits[deposit]) ? 0 : DIGGERS_PER_DEPOSIT;
}

void collect_candidates(const Simulation& sim, Survey& survey) {
    const FactionState& faction = sim.sides[survey.side];
    const bool water = wants_water(sim, survey.side);
    survey.has_room = faction.resources.regolith < side_capacity(faction, Good::Regolith) - FULL_LOAD;
    const bool regolith = survey.has_room || keeps_home(sim, survey.side);
    survey.candidates.clear();
    for (usize index = 0; index < sim.deposits.size(); ++index) {
        const Deposit& deposit = sim.deposits[index];
        if (!(deposit.kind == DepositKind::Ice ? water : regolith) || deposit.amount <= FULL_LOAD) continue;
        if (const u32 cap = gatherer_cap(sim, survey.side, index))
            survey.candidates.push_back({dot(deposit.normal, survey.east_axis), index, deposit.normal,
                                         nearest_colony(survey.hqs, deposit.normal), cap});
    }
    std::ranges::sort(survey.candidates, {}, &Candidate::east);
}

bool gathers(const Simulation& sim, u32 unit, Side side) {
    return sim.unit_deposit[unit].in(sim.deposits) && is_free(sim, unit, side, hold::Dead);
}

DVec3 deposit_of(const Simulation& sim, u32 unit) { return sim.deposits[sim.unit_deposit[unit]].normal; }

void count_robots(const Simulation& sim, Survey& survey) {
    constexpr Holds taken = hold::Absent | hold::Workshop | hold::Site | hold::Order | hold::AttackUnit;
    survey.gatherers.assign(sim.deposits.size(), 0);
    survey.free_robots = 0;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (gathers(sim, unit, survey.side))
            ++survey.gatherers[sim.unit_deposit[unit]];
        else
            survey.free_robots += is_free(sim, unit, survey.side, taken) && sim.retry_cooldown[unit] == 0;
    }
}

bool has_regolith_at_home(const Simulation& sim, const Survey& survey) {
    return std::ranges::any_of(sim.buildings, [&](const Building& building) {
        return building.faction == survey.side && is_operational(building) &&
               content_of(building, Good::Regolith) >= FULL_LOAD &&
               is_within(building.normal, survey.home, COLONY_RANGE_M);
    });
}

bool has_deposit_at_home(const Survey& survey) {
    return std::ranges::any_of(survey.candidates, [&](const Candidate& candidate) {
        return (survey.side == 0 || candidate.colony != 0) && is_within(candidate.normal, survey.home, COLONY_RANGE_M);
    });
}

bool may_be_called_back(const Simulation& sim, u32 unit, Side side) {
    return gathers(sim, unit, side) && !held_by(sim, unit, hold::Load) && !sim.unit_gathering[unit] &&
           sim.tick >= sim.gather_hold[unit] && !linked_extractor(sim, side, sim.unit_deposit[unit]);
}

void call_back_strays(Simulation& sim, const Survey& survey, bool stocked) {
    const bool bound = keeps_home(sim, survey.side);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!may_be_called_back(sim, unit, survey.side)) continue;
        const HqSite* hq = home_hq(survey.hqs, sim.unit_colony[unit], sim.unit_pos[unit]);
        const DVec3 deposit = deposit_of(sim, unit);
        const bool needlessly_far = stocked && !is_within(deposit, hq ? hq->position : survey.home, COLONY_RANGE_M);
        if (!needlessly_far && (!bound || deposit_serves_hq(survey.hqs, deposit, hq))) continue;
        stop_gathering(sim, unit);
        stand_still(sim, unit);
        sim.unit_group_id[unit] = 0;
    }
}

u32 count_far_gatherers(const Simulation& sim, const Survey& survey) {
    u32 count = 0;
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        count += gathers(sim, unit, survey.side) && !is_within(deposit_of(sim, unit), survey.home, COLONY_RANGE_M);
    return count;
}

bool is_short(const Simulation& sim, const Survey& survey) {
    return sim.sides[survey.side].resources.regolith < REGOLITH_SHORT_BELOW || survey.free_robots > FEW_FREE_ROBOTS;
}

// With full stores a player's workshop hands still dig where none of it lies.
bool may_dig(const Simulation& sim, Survey& survey, u32 unit, DepositIndex deposit) {
    return survey.has_room || sim.deposits[deposit].kind == DepositKind::Ice ||
           lacks_regolith(sim, unit, survey.stocks);
}

bool suits(const Simulation& sim, Survey& survey, const Candidate& candidate, u32 unit) {
    const ColonyId colony = sim.unit_colony[unit];
    if (!may_dig(sim, survey, unit, candidate.deposit)) return false;
    if (survey.gatherers[candidate.deposit] >= candidate.cap) return false;
    if (candidate.colony == 0 ? !is_short(sim, survey) : is_foreign(colony, candidate.colony)) return false;
    return !keeps_home(sim, survey.side) ||
           (is_at_hand(sim, survey.hqs, unit, candidate.normal, INF) &&
            deposit_serves_hq(survey.hqs, candidate.normal, home_hq(survey.hqs, colony, sim.unit_pos[unit])));
}

// Of equally near ones, the first in the deposit list.
DepositIndex nearest_suitable(const Simulation& sim, Survey& survey, u32 unit, f64 range_m) {
    const DVec3 position = sim.unit_pos[unit];
    const f64 east = dot(position, survey.east_axis);
    const f64 range = angle_of_metres(range_m);
    std::pair best{square(range), DepositIndex{}};
    auto candidate = std::ranges::lower_bound(survey.candidates, east - range, {}, &Candidate::east);
    for (; candidate != survey.candidates.end() && candidate->east <= east + range; ++candidate) {
        const std::pair rank{chord_squared(candidate->normal, position), candidate->deposit};
        if (rank < best && suits(sim, survey, *candidate, unit)) best = rank;
    }
    return best.second;
}

bool is_idle(const Simulation& sim, Survey& survey, RobotIndex unit) {
    return is_free(sim, unit, survey.side, recruiter::gatherer) ||
           (is_free(sim, unit, survey.side, recruiter::crew_gatherer) && waits_for_regolith(sim, unit, survey.stocks));
}

void send_idle_robots(Simulation& sim, Survey& survey, bool supplied) {
    const bool may_go_far = (survey.free_robots > FEW_FREE_ROBOTS || !supplied) && is_short(sim, survey);
    const u32 far_limit = supplied ? survey.free_robots / 4 + 3 : FAR_LIMIT_WITHOUT_SUPPLY;
    u32 far_gatherers = count_far_gatherers(sim, survey);
    for (RobotIndex unit = 0; unit < unit_count(sim); ++unit.value) {
        if (!is_idle(sim, survey, unit)) continue;
        const f64 range_m = keeps_home(sim, survey.side)              ? HOME_RANGE_M
                            : may_go_far && far_gatherers < far_limit ? FAR_RANGE_M
                                                                      : NEAR_RANGE_M;
        const DepositIndex deposit = nearest_suitable(sim, survey, unit.value, range_m);
        if (!deposit) continue;
        gather(sim, survey.side, {&unit, 1}, deposit, false);
        ++survey.gatherers[deposit];
        far_gatherers += !is_within(sim.deposits[deposit].normal, survey.home, COLONY_RANGE_M);
    }
}

} // namespace

void auto_gather(Simulation& sim, Side side) {
    Survey& survey = sim.scratch.get<Survey>();
    survey.side = side;
    survey.stocks.clear();
    collect_operational_hqs(sim.buildings, side, survey.hqs);
    survey.home = survey.hqs.empty() ? sim.side_home[side] : survey.hqs.front().position;
    survey.east_axis = tangent_basis(survey.home).first;
    collect_candidates(sim, survey);
    if (survey.candidates.empty()) return;

    count_robots(sim, survey);
    const bool stocked = has_regolith_at_home(sim, survey);
    call_back_strays(sim, survey, stocked);
    send_idle_robots(sim, survey, stocked || has_deposit_at_home(survey));
}

} // namespace vantrel::simulation
