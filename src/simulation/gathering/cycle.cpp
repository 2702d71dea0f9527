#include "simulation/gathering/cycle.h"

#include "simulation/gathering/gather.h"
#include "simulation/logistics/port_walks.h"
#include "simulation/logistics/ports.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/activity.h"
#include "simulation/world/holds.h"
#include "simulation/world/unit_task.h"

namespace vantrel::simulation {
namespace {

constexpr f32 DUG_PER_S = 15;
constexpr f64 DIGGING_RANGE_M = 9; // from the deposit's centre
constexpr u64 EXTRACTOR_CHECK_TICKS = 30;

// The way to the head of a port's queue.
struct Approach {
    Activity walking;
    KeptBy queue;
    ServiceEnd overtaken;
};
constexpr Approach PICK_UP{Activity::FetchingCargo, KeptBy::LoadingQueue, ServiceEnd::PickUpQueue};
constexpr Approach DELIVERY{Activity::CarryingToWarehouse, KeptBy::UnloadingQueue, ServiceEnd::DeliveryQueue};

// True once the robot stands at the head of the queue.
bool reach_port(Simulation& sim, RobotIndex unit, const Approach& approach) {
    const std::optional<DVec3> place = queue_place_point(sim, unit);
    if (!place) {
        show(sim, unit, Activity::CalculatingRoute);
        stand_still(sim, unit);
        return false;
    }
    const bool first = sim.unit_port_slot[unit] == 0;
    if (!first) clear_port_timer(sim, unit, approach.overtaken);
    keep(sim, unit, first ? KeptBy::Nothing : approach.queue, approach.walking);
    if (sim.service[unit] == 0 && !stands_in_place(sim, unit, *place)) {
        walk_to(sim, unit, port_detour_point(sim, unit, *place));
        return false;
    }
    stand_still(sim, unit);
    return first;
}

// True when the goods change hands.
bool take_turn(Simulation& sim, RobotIndex unit, const Approach& approach, KeptBy hand_over) {
    const bool lane_taken = sim.service[unit] == 0 && !port_spot_free(sim, sim.endpoint[unit], unit);
    keep(sim, unit, lane_taken ? approach.queue : hand_over);
    return !lane_taken && dwell_at_port(sim, unit);
}

void turn_away(Simulation& sim, RobotIndex unit, KeptBy why, ServiceEnd reason) {
    keep(sim, unit, why);
    clear_port_timer(sim, unit, reason);
    leave_port_and_wait(sim, unit, why);
}

void dig(Simulation& sim, RobotIndex unit, const Deposit& deposit, f32 dt) {
    if ((sim.tick + unit.value) % EXTRACTOR_CHECK_TICKS == 0 && is_under_extractor(sim, deposit))
        return stop_gathering(sim, unit);
    if (!is_within(sim.unit_pos[unit], deposit.normal, DIGGING_RANGE_M)) {
        show(sim, unit, Activity::GoingToDeposit);
        return walk_to(sim, unit, deposit.normal);
    }
    f32& load = sim.unit_load[unit];
    if (load <= LOAD_PRESENT) sim.unit_load_kind[unit] = load_kind_of(deposit);
    load += take_from_deposit(sim, sim.unit_deposit[unit], min(DUG_PER_S * dt, FULL_LOAD - load));
    keep(sim, unit, KeptBy::Digging);
    stand_still(sim, unit);
}

void pick_up(Simulation& sim, RobotIndex unit, const Deposit& deposit, Building& extractor) {
    f32& bin = content_of(extractor, Good::Regolith);
    if (extractor.carriers == 0) return stop_gathering(sim, unit);
    if (is_exhausted(deposit) && bin <= LOAD_PRESENT) {
        clear_port_timer(sim, unit, ServiceEnd::ExtractorExhausted);
        return stop_gathering(sim, unit);
    }
    if (!reach_port(sim, unit, PICK_UP)) return;
    if (!is_exhausted(deposit) && bin < NEARLY_FULL_LOAD)
        return turn_away(sim, unit, KeptBy::MissingRegolith, ServiceEnd::ExtractorNotReady);
    if (!take_turn(sim, unit, PICK_UP, KeptBy::Loading)) return;

    const f32 taken = min(bin, FULL_LOAD);
    bin -= taken;
    sim.unit_load[unit] = taken;
    sim.unit_load_kind[unit] = load_kind_of(deposit);
    sim.unit_has_load[unit] = taken > LOAD_PRESENT;
    clear_port_timer(sim, unit, ServiceEnd::Loaded);
    leave_port(sim, unit);
}

void deliver(Simulation& sim, RobotIndex unit) {
    if (!reach_port(sim, unit, DELIVERY)) return;
    const Side side = sim.unit_side[unit];
    const Good good = good_of(sim.unit_load_kind[unit]);
    f32& stock = stock_of(sim.sides[side].resources, good);
    const f32 room = side_capacity(sim.sides[side], good) - stock;
    if (room <= LOAD_PRESENT) return turn_away(sim, unit, KeptBy::FullStore, ServiceEnd::StoreFull);
    if (!take_turn(sim, unit, DELIVERY, KeptBy::Unloading)) return;

    f32& load = sim.unit_load[unit];
    const f32 accepted = put_into_store(sim, side, store_of_port(sim, side, sim.endpoint[unit]), good, min(load, room));
    stock += accepted;
    load -= accepted;
    clear_port_timer(sim, unit, ServiceEnd::Unloaded);
    if (load > LOAD_PRESENT) return;
    load = 0;
    leave_port(sim, unit);
}

void run_gatherer(Simulation& sim, RobotIndex unit, f32 dt) {
    const f32 load = sim.unit_load[unit];
    if (leave_port_step(sim, unit, load > LOAD_PRESENT ? Activity::CarryingRegolith : Activity::GoingToDeposit)) return;
    if (sim.port_hold[unit]) return wait_for_store_room(sim, unit, ServiceEnd::WaitsForStoreRoom);

    const Deposit& deposit = sim.deposits[sim.unit_deposit[unit]];
    const BuildingIndex extractor = linked_extractor(sim, sim.unit_side[unit], sim.unit_deposit[unit]);
    const bool diggable = !extractor && !is_exhausted(deposit);
    sim.unit_has_load[unit] = load > 0 && (sim.unit_has_load[unit] || load >= NEARLY_FULL_LOAD || !diggable);
    if (sim.unit_has_load[unit]) return deliver(sim, unit);
    if (diggable) return dig(sim, unit, deposit, dt);
    if (extractor) return pick_up(sim, unit, deposit, sim.buildings[extractor]);
    stop_gathering(sim, unit);
}

// Nobody waits at a full store with ice, or with a load left over from another deposit. That of ice ends the job too.
void drop_unwanted_load(Simulation& sim, u32 unit, const Deposit& deposit) {
    const LoadKind kind = sim.unit_load_kind[unit];
    const bool left_over = kind != load_kind_of(deposit);
    if (!(left_over || kind == LoadKind::Water) || !is_full(sim.sides[sim.unit_side[unit]], good_of(kind))) return;
    if (!left_over)
        reset_unit_task(sim, unit);
    else if (held_by(sim, unit, hold::AtPort))
        leave_port(sim, unit);
    sim.unit_load[unit] = 0;
    sim.unit_has_load[unit] = false;
}

} // namespace

void run_gatherers(Simulation& sim, f32 dt) {
    for (u32 unit = 0, count = unit_count(sim); unit < count; ++unit) {
        if (!sim.unit_deposit[unit] || !acts_in_world(sim, unit)) continue;
        if (sim.unit_deposit[unit].in(sim.deposits))
            run_gatherer(sim, unit, dt);
        else
            stop_gathering(sim, unit);
    }
}

void release_pointless_loads(Simulation& sim) {
    constexpr Holds occupied = hold::Absent | hold::WorkButTowing | hold::Order | hold::Walking | hold::Leaving;
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!held_by(sim, unit, hold::Load) || !is_alive(sim, unit)) continue;
        if (const DepositIndex deposit = sim.unit_deposit[unit]; deposit.in(sim.deposits)) {
            drop_unwanted_load(sim, unit, sim.deposits[deposit]);
        } else if (!held_by(sim, unit, occupied)) {
            nearest_dropoff(sim, unit);
            sim.unit_has_load[unit] = false;
        }
    }
}

} // namespace vantrel::simulation
