// What the members of a workshop crew are sent for: no more than there is to fetch, and room for.
#include "simulation/logistics/carriers.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/store_choice.h"
#include "simulation/logistics/workshops.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/buildings.h"
#include "simulation/world/holds.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f32 GATE_CLOSES_BELOW = 50;
constexpr f32 KEPT_FOR_FIRST_FACTORY = 60; // regolith
constexpr f32 METAL_IN_PLENTY = 400;
constexpr f32 FACTORY_RUNS_LOW_BELOW = 60; // metal

// What the crew may still be sent for in this tick.
struct Budget {
    f32 regolith = 0;
    std::vector<f32> metal; // per workshop
    f32 factory_metal = 0;  // to be fetched for the factories
    bool factories_work = false;
    std::vector<ColonyStock> colonies;
    std::vector<ColonyId> manned; // colonies to which the crew belongs
};

ColonyStock& colony_budget(const Simulation& sim, RobotIndex unit, Budget& budget) {
    return colony_stock(sim, sim.unit_side[unit], sim.unit_colony[unit], budget.colonies);
}

bool spend_a_load(f32& budget) {
    if (budget <= LOAD_PRESENT) return false;
    budget -= min(budget, FULL_LOAD);
    return true;
}

// Nobody would bring more regolith from here, so there is nothing to wait for.
bool yields_to_nobody(const Simulation& sim, Side side, DepositIndex deposit) {
    const BuildingIndex extractor = linked_extractor(sim, side, deposit);
    return extractor.in(sim.buildings) ? sim.buildings[extractor].carriers == 0
                                       : is_under_extractor(sim, sim.deposits[deposit]);
}

bool gathering_has_stopped(const Simulation& sim, Side side) {
    const auto base = std::ranges::find_if(sim.buildings, [side](const Building& building) {
        return is_operational(building, side, BuildingKind::MainBase);
    });
    if (base == sim.buildings.end()) return false;
    for (usize index = 0; index < sim.deposits.size(); ++index) {
        const Deposit& deposit = sim.deposits[index];
        if (deposit.amount > FULL_LOAD && is_within(deposit.normal, base->normal, COLONY_RANGE_M) &&
            !yields_to_nobody(sim, side, index))
            return false;
    }
    return true;
}

// The workshops get regolith only once a stock has built up, and then until it is nearly gone.
void update_regolith_gate(Simulation& sim, Side side) {
    FactionState& faction = sim.sides[side];
    const f32 stock = faction.resources.regolith;
    faction.workshop_shift = stock >= (faction.workshop_shift ? GATE_CLOSES_BELOW : gate_opens_at(sim, side)) ||
                             (stock >= FULL_LOAD && gathering_has_stopped(sim, side));
}

bool anyone_gathers(const Simulation& sim, Side side) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_deposit[unit] && sim.unit_side[unit] == side && is_alive(sim, unit)) return true;
    return false;
}

i64 factories_at_work(const Simulation& sim, Side side) {
    if (sim.sides[side].derived.factory_gates.empty()) return 0;
    return (sim.sides[side].queue_count != 0) + std::ranges::count_if(sim.buildings, [side](const Building& building) {
               return building.faction == side && building.queued != 0 && building.powered && building.enabled;
           });
}

bool brings_factory_metal(const Simulation& sim, RobotIndex unit) {
    return carries(sim, unit, LoadKind::StoreMetal) ||
           (sim.service[unit] != 0 && sim.unit_dest_kind[unit] == Job::FetchStoreMetal);
}

// All factories share one buffer. What fits into it is on its way and, since the way takes time, a load for each
// factory. Without this limit hundreds stood before the full buffer with their loads.
void plan_factory_supply(const Simulation& sim, Side side, std::span<const RobotIndex> crew, Budget& budget) {
    const FactionState& faction = sim.sides[side];
    const i64 factories = factories_at_work(sim, side);
    const i64 coming = std::ranges::count_if(crew, [&](RobotIndex unit) { return brings_factory_metal(sim, unit); });
    budget.factories_work = factories != 0;
    budget.factory_metal = factories == 0 ? 0
                                          : FACTORY_METAL_CAPACITY - faction.factory_metal +
                                                FULL_LOAD * static_cast<f32>(factories - coming);
}

void draw_up_budget(const Simulation& sim, Side side, std::span<const RobotIndex> crew, Budget& budget) {
    const FactionState& faction = sim.sides[side];
    budget.regolith = regolith_for_workshops(sim, side);
    budget.metal = faction.workshop_metal;
    budget.colonies.clear();
    budget.manned.clear();
    if (run_by(sim, side) == RunBy::Player) // nobody asks for a computer's
        for (const RobotIndex unit : crew)
            if (std::ranges::count(budget.manned, sim.unit_colony[unit]) == 0)
                budget.manned.push_back(sim.unit_colony[unit]);
    if (is_full(faction, Good::Metal) || !(faction.workshop_shift || anyone_gathers(sim, side)))
        std::ranges::fill(budget.metal, 0.0f);
    plan_factory_supply(sim, side, crew, budget);
}

// A player with metal in plenty wants to build, and the dearest buildings cost more regolith than metal.
f32 regolith_kept_for_buildings(const Simulation& sim, Side side) {
    const FactionState& faction = sim.sides[side];
    if (run_by(sim, side) == RunBy::Player && faction.resources.metal >= METAL_IN_PLENTY)
        return std::ranges::max(sim.specs->specs, {}, &BuildingSpec::regolith).regolith;
    return faction.derived.factory_gates.empty() ? KEPT_FOR_FIRST_FACTORY : 0;
}

void send_to_nearest(Simulation& sim, RobotIndex unit, Job job, const std::vector<DVec3>& places) {
    set_unit_job(sim, unit, job, static_cast<i32>(nearest_place(places, sim.unit_pos[unit])));
}

void review_metal_delivery(Simulation& sim, RobotIndex unit, const Budget& budget) {
    const FactionState& faction = sim.sides[sim.unit_side[unit]];
    const SideDerived& lists = faction.derived;
    const Job job = sim.unit_dest_kind[unit];
    const auto target = static_cast<usize>(sim.unit_dest_index[unit]);
    if (sim.unit_load_kind[unit] == LoadKind::StoreMetal) {
        // Before a buffer that is full for a moment it waits.
        if (job == Job::DeliverFactoryMetal && target < lists.factory_gates.size() &&
            (budget.factories_work || faction.factory_metal < FACTORY_METAL_CAPACITY))
            return;
        if (budget.factories_work) return send_to_nearest(sim, unit, Job::DeliverFactoryMetal, lists.factory_gates);
    } else if (job == Job::DeliverStoreMetal && target < store_count(faction)) {
        return;
    }
    send_to_nearest(sim, unit, Job::DeliverStoreMetal, lists.warehouse_positions);
}

bool keeps_fetching(const Simulation& sim, RobotIndex unit, Budget& budget) {
    const Side side = sim.unit_side[unit];
    const FactionState& faction = sim.sides[side];
    const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
    const i32 target = sim.unit_dest_index[unit];
    switch (sim.unit_dest_kind[unit]) {
    case Job::FetchRegolith:
        // Without a port, the stores of its colony are empty and it would stand there for good.
        return sim.endpoint[unit] && StoreIndex{target} < store_count(faction) && takes_regolith(faction, workshop) &&
               budget.regolith > LOAD_PRESENT && spend_a_load(colony_budget(sim, unit, budget).regolith) &&
               spend_a_load(budget.regolith);
    case Job::FetchWorkshopMetal: return workshop == target && spend_a_load(budget.metal[workshop]);
    case Job::FetchStoreMetal:
        return budget.factory_metal > LOAD_PRESENT && store_has_metal(sim, side, target) &&
               spend_a_load(colony_budget(sim, unit, budget).metal) && spend_a_load(budget.factory_metal);
    default: return false;
    }
}

void review_job(Simulation& sim, RobotIndex unit, Budget& budget) {
    if (sim.exiting[unit])
        set_unit_job(sim, unit, Job::None);
    else if (carries(sim, unit, LoadKind::Regolith))
        set_unit_job(sim, unit, Job::DeliverRegolith, sim.unit_workshop_slot[unit].value);
    else if (is_loaded(sim, unit))
        review_metal_delivery(sim, unit, budget);
    else if (!keeps_fetching(sim, unit, budget))
        set_unit_job(sim, unit, Job::None);
}

bool send_to_store(Simulation& sim, RobotIndex unit, Job job, Budget& budget) {
    const Good good = good_of(rule_of(job).load);
    ColonyStock& at_home = colony_budget(sim, unit, budget);
    f32& left = good == Good::Metal ? at_home.metal : at_home.regolith;
    const StoreIndex store = left > LOAD_PRESENT ? choose_store(sim, unit, good) : StoreIndex{};
    if (!store) return false;
    set_unit_job(sim, unit, job, store.value);
    return spend_a_load(left);
}

// From another colony of a player nobody brings metal to a factory that is out of his reach, or whose own colony has
// metal and a crew to fetch it: he would be under way for ten minutes and more, and his own workshop would stand still.
bool is_worth_the_way(const Simulation& sim, RobotIndex unit, const Budget& budget) {
    const Side side = sim.unit_side[unit];
    const FactionState& faction = sim.sides[side];
    const std::vector<DVec3>& gates = faction.derived.factory_gates;
    const auto has_factory = [&](ColonyId colony) {
        return std::ranges::count(faction.derived.factory_colonies, colony) != 0;
    };
    if (run_by(sim, side) != RunBy::Player || has_factory(sim.unit_colony[unit])) return true;
    const DVec3 position = sim.unit_pos[unit];
    if (is_out_of_reach(sim, side, position, gates[nearest_place(gates, position)])) return false;
    for (usize store = 0; store < store_count(faction); ++store) {
        const ColonyId colony = store_colony(faction, store);
        if (has_factory(colony) && std::ranges::count(budget.manned, colony) != 0 && store_has_metal(sim, side, store))
            return false;
    }
    return true;
}

bool send_for_factory_metal(Simulation& sim, RobotIndex unit, Budget& budget) {
    return budget.factory_metal > LOAD_PRESENT && is_worth_the_way(sim, unit, budget) &&
           send_to_store(sim, unit, Job::FetchStoreMetal, budget) && spend_a_load(budget.factory_metal);
}

void give_new_job(Simulation& sim, RobotIndex unit, Budget& budget) {
    const FactionState& faction = sim.sides[sim.unit_side[unit]];
    const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
    if (faction.factory_metal < FACTORY_RUNS_LOW_BELOW && send_for_factory_metal(sim, unit, budget)) return;
    if (spend_a_load(budget.metal[workshop])) return set_unit_job(sim, unit, Job::FetchWorkshopMetal, workshop.value);
    if (budget.regolith > LOAD_PRESENT && takes_regolith(faction, workshop) &&
        send_to_store(sim, unit, Job::FetchRegolith, budget))
        spend_a_load(budget.regolith);
    else
        send_for_factory_metal(sim, unit, budget);
}

} // namespace

// Where a player's robots stop digging, for without a Warehouse they would never reach a higher one. A computer's
// Extractors fill its stores to the brim.
f32 gate_opens_at(const Simulation& sim, Side side) {
    constexpr f32 DIGGING_ENDS_AT = store_capacity(BuildingKind::MainBase, Good::Regolith) - FULL_LOAD;
    return run_by(sim, side) == RunBy::Player ? DIGGING_ENDS_AT : 200;
}

f32 regolith_for_workshops(const Simulation& sim, Side side) {
    const FactionState& faction = sim.sides[side];
    return faction.workshop_shift ? max(faction.resources.regolith - regolith_kept_for_buildings(sim, side), 0.0f) : 0;
}

bool takes_regolith(const FactionState& faction, WorkshopIndex workshop) {
    const bool metal_piles_up = is_full(faction, Good::Metal) && faction.workshop_metal[workshop] >= FULL_LOAD;
    return !metal_piles_up && faction.workshop_regolith[workshop] < side_capacity(faction, Good::Regolith);
}

bool factory_lacks_metal(const Simulation& sim, Side side) {
    return sim.sides[side].factory_metal < METAL_PER_ROBOT && factories_at_work(sim, side) != 0;
}

bool waits_for_regolith(const Simulation& sim, RobotIndex unit, std::vector<ColonyStock>& known) {
    const Side side = sim.unit_side[unit];
    return is_idle_crew(sim, unit) && (regolith_for_workshops(sim, side) <= LOAD_PRESENT ||
                                       !takes_regolith(sim.sides[side], sim.unit_workshop_slot[unit]) ||
                                       colony_stock(sim, side, sim.unit_colony[unit], known).regolith < FULL_LOAD);
}

bool lacks_regolith(const Simulation& sim, RobotIndex unit, std::vector<ColonyStock>& known) {
    const Side side = sim.unit_side[unit];
    return is_idle_crew(sim, unit) && takes_regolith(sim.sides[side], sim.unit_workshop_slot[unit]) &&
           colony_stock(sim, side, sim.unit_colony[unit], known).regolith < FULL_LOAD;
}

void give_errands(Simulation& sim, Side side, std::span<const RobotIndex> crew) {
    update_regolith_gate(sim, side);
    Budget& budget = sim.scratch.get<Budget>();
    draw_up_budget(sim, side, crew, budget);
    for (const RobotIndex unit : crew)
        if (sim.service[unit] == 0) review_job(sim, unit, budget);
    for (const RobotIndex unit : crew)
        if (sim.unit_dest_kind[unit] == Job::None && !sim.exiting[unit] && !is_loaded(sim, unit))
            give_new_job(sim, unit, budget);
}

} // namespace vantrel::simulation
