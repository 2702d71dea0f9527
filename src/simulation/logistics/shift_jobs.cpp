#include "simulation/logistics/jobs.h"
#include "simulation/logistics/shift.h"
#include "simulation/logistics/store_choice.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/buildings.h"
#include "simulation/world/headquarters.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f32 GATE_OPENS_AT = 200;
constexpr f32 GATE_CLOSES_BELOW = 50;
constexpr f32 KEPT_FOR_FIRST_FACTORY = 60; // regolith
constexpr f32 FACTORY_RUNS_LOW_BELOW = 60; // metal

// What the crew may still be sent for in this tick.
struct Budget {
    f32 regolith = 0;
    std::vector<f32> metal; // per workshop
    bool factory_wants_metal = false;
};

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
    faction.workshop_shift = stock >= (faction.workshop_shift ? GATE_CLOSES_BELOW : GATE_OPENS_AT) ||
                             (stock >= FULL_LOAD && gathering_has_stopped(sim, side));
}

bool anyone_gathers(const Simulation& sim, Side side) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_deposit[unit] && sim.unit_side[unit] == side && is_alive(sim, unit)) return true;
    return false;
}

bool robots_are_ordered(const Simulation& sim, Side side) {
    return sim.sides[side].queue_count != 0 || std::ranges::any_of(sim.buildings, [side](const Building& building) {
               return building.faction == side && building.queued != 0;
           });
}

void draw_up_budget(const Simulation& sim, Side side, Budget& budget) {
    const FactionState& faction = sim.sides[side];
    const bool has_factory = !faction.derived.factory_gates.empty();
    const f32 regolith = faction.workshop_shift ? faction.resources.regolith : 0;
    budget.regolith = has_factory ? regolith : max(regolith - KEPT_FOR_FIRST_FACTORY, 0.0f);
    budget.metal = faction.workshop_metal;
    if (is_full(faction, Good::Metal) || !(faction.workshop_shift || anyone_gathers(sim, side)))
        std::ranges::fill(budget.metal, 0.0f);
    budget.factory_wants_metal =
        has_factory && faction.factory_metal < FACTORY_METAL_CAPACITY && robots_are_ordered(sim, side);
}

bool takes_regolith(const FactionState& faction, WorkshopIndex workshop) {
    return faction.workshop_regolith[workshop] < side_capacity(faction, Good::Regolith);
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
        if (job == Job::DeliverFactoryMetal && target < lists.factory_gates.size() &&
            faction.factory_metal < FACTORY_METAL_CAPACITY)
            return;
        if (budget.factory_wants_metal)
            return send_to_nearest(sim, unit, Job::DeliverFactoryMetal, lists.factory_gates);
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
               spend_a_load(budget.regolith);
    case Job::FetchWorkshopMetal: return workshop == target && spend_a_load(budget.metal[workshop]);
    case Job::FetchStoreMetal: return budget.factory_wants_metal && store_has_metal(sim, side, target);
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

bool send_to_store(Simulation& sim, RobotIndex unit, Job job) {
    const StoreIndex store = choose_store(sim, unit, good_of(rule_of(job).load));
    if (store) set_unit_job(sim, unit, job, store.value);
    return static_cast<bool>(store);
}

void give_new_job(Simulation& sim, RobotIndex unit, Budget& budget) {
    const FactionState& faction = sim.sides[sim.unit_side[unit]];
    const WorkshopIndex workshop = sim.unit_workshop_slot[unit];
    const bool factory_runs_low = budget.factory_wants_metal && faction.factory_metal < FACTORY_RUNS_LOW_BELOW;
    if (factory_runs_low && send_to_store(sim, unit, Job::FetchStoreMetal)) return;
    if (spend_a_load(budget.metal[workshop])) return set_unit_job(sim, unit, Job::FetchWorkshopMetal, workshop.value);
    if (budget.regolith > LOAD_PRESENT && takes_regolith(faction, workshop) &&
        send_to_store(sim, unit, Job::FetchRegolith))
        spend_a_load(budget.regolith);
    else if (budget.factory_wants_metal)
        send_to_store(sim, unit, Job::FetchStoreMetal);
}

} // namespace

void assign_crew_jobs(Simulation& sim, const Shift& shift) {
    update_regolith_gate(sim, shift.side);
    Budget& budget = sim.scratch.get<Budget>();
    draw_up_budget(sim, shift.side, budget);
    for (const RobotIndex unit : shift.crew)
        if (sim.service[unit] == 0) review_job(sim, unit, budget);
    for (const RobotIndex unit : shift.crew)
        if (sim.unit_dest_kind[unit] == Job::None && !sim.exiting[unit] && !is_loaded(sim, unit))
            give_new_job(sim, unit, budget);
}

} // namespace vantrel::simulation
