#include "simulation/logistics/workshop_calls.h"

#include "simulation/logistics/carriers.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/workshops.h"
#include "simulation/navigation/arcs.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/holds.h"
#include "simulation/world/home.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u16 PATIENCE_TICKS = 300 * TICKS_PER_SECOND;
constexpr f64 CALLED_FROM_M = 10'000; // past the opponent's first base, but short of most flights
constexpr f64 CLOSE_TO_THE_WAY = angle_of_metres(30);

struct Survey {
    std::vector<HqSite> hqs;
    std::vector<ColonyStock> stocks;
    std::vector<WorkshopIndex> calling;
    std::vector<DVec3> enemies;
};

// With full stores only a factory can lack metal. Who brings it some serves, and who has yet to come for that.
bool serves_factory(const Simulation& sim, const FactionState& faction, RobotIndex unit) {
    const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
    return workshop && (rule_of(sim.unit_dest_kind[unit]).load == LoadKind::StoreMetal ||
                        !is_within(sim.unit_pos[unit], faction.workshops[workshop], HOME_RANGE_M));
}

// Walks, carries or hands over for a workshop, or digs what its colony needs.
bool serves_workshop(const Simulation& sim, const FactionState& faction, RobotIndex unit) {
    if (is_full(faction, Good::Metal)) return serves_factory(sim, faction, unit);
    if (sim.unit_workshop_slot[unit]) return held_by(sim, unit, hold::Walking | hold::Load | hold::AtPort);
    const DepositIndex deposit = sim.unit_deposit[unit];
    if (!deposit.in(sim.deposits) || sim.deposits[deposit].kind == DepositKind::Ice) return false;
    for (usize workshop = 0; workshop < faction.workshops.size(); ++workshop)
        if (faction.workshop_enabled[workshop] && faction.workshop_crew[workshop] != 0 &&
            !is_foreign(faction.workshop_colonies[workshop], sim.unit_colony[unit]) &&
            is_within(sim.unit_pos[unit], faction.workshops[workshop], HOME_RANGE_M))
            return true;
    return false;
}

// Builds, tows, flies, fights, is driven or walks where it was sent.
bool does_as_told(const Simulation& sim, RobotIndex unit) {
    return held_by(sim, unit, hold::Absent | hold::Site | hold::Tow | hold::Attack) ||
           sim.unit_state[unit] == UnitState::Fighting || (sim.has_move[unit] && !held_by(sim, unit, hold::Work));
}

bool yields_regolith(const Simulation& sim, Side side, DepositIndex index, ColonyId colony,
                     std::span<const HqSite> hqs) {
    const Deposit& deposit = sim.deposits[index];
    if (deposit.kind == DepositKind::Ice || deposit.amount <= FULL_LOAD) return false;
    if (const BuildingIndex extractor = linked_extractor(sim, side, index))
        return sim.buildings[extractor].carriers != 0 && !is_foreign(nearest_colony(hqs, deposit.normal), colony);
    return !is_under_extractor(sim, deposit) &&
           deposit_serves_hq(hqs, deposit.normal, home_hq(hqs, colony, deposit.normal));
}

bool can_supply_factory(const Simulation& sim, Side side, DVec3 workshop, const ColonyStock& stock) {
    const std::vector<DVec3>& gates = sim.sides[side].derived.factory_gates;
    return factory_lacks_metal(sim, side) && stock.metal > LOAD_PRESENT &&
           !is_out_of_reach(sim, side, workshop, gates[nearest_place(gates, workshop)]);
}

// Whether a crew would find something to do there.
bool has_work(const Simulation& sim, Side side, WorkshopIndex workshop, Survey& known) {
    const FactionState& faction = sim.sides[side];
    const DVec3 place = faction.workshops[workshop];
    const ColonyId colony = faction.workshop_colonies[workshop];
    const ColonyStock& stock = colony_stock(sim, side, colony, known.stocks);
    if (can_supply_factory(sim, side, place, stock)) return true;
    if (is_full(faction, Good::Metal)) return false;
    if (stock.regolith >= FULL_LOAD && regolith_for_workshops(sim, side) > LOAD_PRESENT) return true;
    for (usize deposit = 0; deposit < sim.deposits.size(); ++deposit)
        if (is_within(sim.deposits[deposit].normal, place, HOME_RANGE_M) &&
            yields_regolith(sim, side, deposit, colony, known.hqs))
            return true;
    return false;
}

// Whom the player has flown out and let go is to stay there too, as long as he finds no work.
bool is_sent_away(const Simulation& sim, RobotIndex unit, DVec3 workshop, const Survey& known) {
    return is_sent_elsewhere(sim, unit, workshop) ||
           !(held_by(sim, unit, hold::Work) || is_at_home(sim, known.hqs, unit));
}

// The workshops of a colony share one crew, which would only give him back.
bool belongs_to_crew(const FactionState& faction, WorkshopIndex own, WorkshopIndex workshop) {
    return own && faction.workshop_colonies[own] == faction.workshop_colonies[workshop];
}

void find_enemies(const Simulation& sim, Side side, std::vector<DVec3>& enemies) {
    enemies.clear();
    for (u32 unit = 0; sim.at_war && unit < unit_count(sim); ++unit)
        if (sim.unit_side[unit] != side && acts_in_world(sim, unit)) enemies.push_back(sim.unit_pos[unit]);
}

} // namespace

void count_towards_calls(Simulation& sim, Side side) {
    FactionState& faction = sim.sides[side];
    bool served = is_full(faction, Good::Metal) && !factory_lacks_metal(sim, side);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_side[unit] != side) continue;
        served = served || (acts_in_world(sim, unit) && serves_workshop(sim, faction, unit));
        sim.ticks_since_told[unit] = does_as_told(sim, unit) ? u16{0} : saturating_add(sim.ticks_since_told[unit], 1);
    }
    faction.ticks_unserved = served ? u16{0} : saturating_add(faction.ticks_unserved, 1);
}

std::optional<WorkshopCall> call_from_afar(Simulation& sim, Side side, std::span<const WorkshopIndex> empty) {
    FactionState& faction = sim.sides[side];
    // Once a second, for the search looks at everybody, and goes on for as long as nobody can come.
    if (faction.ticks_unserved < PATIENCE_TICKS || sim.tick % TICKS_PER_SECOND != 0) return std::nullopt;
    Survey& survey = sim.scratch.get<Survey>();
    collect_operational_hqs(sim.buildings, side, survey.hqs);
    survey.stocks.clear();
    survey.calling.clear();
    for (const WorkshopIndex workshop : empty)
        if (has_work(sim, side, workshop, survey)) survey.calling.push_back(workshop);
    if (survey.calling.empty()) return std::nullopt;
    find_enemies(sim, side, survey.enemies);

    WorkshopCall first;
    std::pair least{true, INF}; // whom the player has sent away comes only when nobody else can
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.ticks_since_told[unit] < PATIENCE_TICKS || !is_free(sim, unit, side, recruiter::called_to_workshop))
            continue;
        for (const WorkshopIndex workshop : survey.calling) {
            if (belongs_to_crew(faction, sim.unit_workshop_slot[unit], workshop)) continue;
            const DVec3 from = sim.unit_pos[unit], to = faction.workshops[workshop];
            const std::pair rank{is_sent_away(sim, unit, to, survey), distance_m(from, to)};
            // On his way he would not fire back.
            if (rank.second > CALLED_FROM_M || rank >= least || arc_within(from, to, survey.enemies, CLOSE_TO_THE_WAY))
                continue;
            least = rank;
            first = {unit, workshop};
        }
    }
    if (!first.unit) return std::nullopt;
    faction.ticks_unserved = 0;
    return first;
}

} // namespace vantrel::simulation
