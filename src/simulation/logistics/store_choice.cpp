#include "simulation/logistics/store_choice.h"

#include "base/log.h"
#include "simulation/logistics/carriers.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/home.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

using Store = StoreSurvey::Store;

// Costs are metres of extra walk.
constexpr f64 WAITING_COST_M = 25;
constexpr f64 BUSY_COST_M = 45;
constexpr f64 HELD_COST_M = 12;
constexpr u16 LONG_QUEUE = 4;
constexpr f64 NEIGHBOUR_RANGE_M = 700; // how far a robot strays when the stores at home are crowded
constexpr f32 WORTH_A_TRIP = 0.5f;

struct Cheapest {
    PortIndex port;
    f64 cost = INF;

    void offer(PortIndex candidate, f64 its_cost) {
        if (its_cost < cost) *this = {candidate, its_cost};
    }
};

// The cheapest slot with a short queue, or failing that the cheapest of all.
struct SlotContest {
    Cheapest short_queue;
    Cheapest any;

    void enter(const Simulation& sim, const Store& store, bool unload, DVec3 from) {
        const f64 distance = metres_between(from, store.position);
        for (const u32 port : store.ports.facing(unload)) {
            const f64 cost =
                WAITING_COST_M * sim.port_waiting[port] + distance + (sim.port_busy[port] ? BUSY_COST_M : 0);
            any.offer(port, cost);
            if (sim.port_waiting[port] < LONG_QUEUE) short_queue.offer(port, cost);
        }
    }
    PortIndex winner() const { return short_queue.port ? short_queue.port : any.port; }
};

// What a robot finds at the stores of its own colony.
struct Home {
    std::span<const Store> stores;
    bool exists = false;
    bool usable = false;
    bool short_queue = false; // at a usable one

    bool sends_on(DVec3 robot, const Store& neighbour) const {
        return exists && !short_queue && !farther_than(robot, neighbour.position, NEIGHBOUR_RANGE_M);
    }
};

Home look_at_home(const Simulation& sim, const StoreSurvey& survey, ColonyId colony, bool unload, auto is_usable) {
    const auto is_short = [&](u32 port) { return sim.port_waiting[port] < LONG_QUEUE; };
    Home home;
    if (colony != 0) home.stores = std::ranges::equal_range(survey.by_colony, colony, {}, &Store::colony);
    for (const Store& store : home.stores) {
        home.exists = true;
        if (!is_usable(store)) continue;
        home.usable = true;
        home.short_queue = std::ranges::any_of(store.ports.facing(unload), is_short);
        if (home.short_queue) break;
    }
    return home;
}

void print_unload_choice(const Simulation& sim, const StoreSurvey& survey, ColonyId colony, PortIndex port,
                         auto is_welcome) {
    for (const Store& store : survey.stores)
        if (!is_welcome(store))
            log::print("LOGDBG unload f{}: склад {} чужой колонии (home {})", survey.side,
                       &store - survey.stores.data(), colony);
    log::print("LOGDBG unload f{}: итог {} (складов {})", survey.side,
               port ? fmt::format("Some({})", port.value) : "None",
               sim.sides[survey.side].derived.warehouse_positions.size());
}

} // namespace

void survey_stores(const Simulation& sim, Side side, StoreSurvey& survey) {
    const FactionState& faction = sim.sides[side];
    survey.side = side;
    survey.stores.clear();
    for (usize index = 0; index < store_count(faction); ++index) {
        Store store{store_position(sim, side, index), store_colony(faction, index), store_ports(sim, side, index)};
        for (const Good good : ALL_GOODS) {
            store.room[static_cast<usize>(good)] = store_room(sim, side, index, good);
            store.goods[static_cast<usize>(good)] = store_content(sim, side, index, good) > LOAD_PRESENT;
        }
        if (store.ports.end() <= sim.ports.size()) survey.stores.push_back(store);
    }
    survey.by_colony = survey.stores;
    std::ranges::sort(survey.by_colony, {}, [](const Store& store) {
        return std::pair{store.colony, store.ports.first};
    });
}

PortIndex choose_unload_port(const Simulation& sim, const StoreSurvey& survey, RobotIndex unit, Good good) {
    const bool debug = sim.config.logdbg && sim.tick % 300 == 0;
    // A second MainBase has room of its own but adds none to the side's stock, and would turn the robot away.
    if (is_full(sim.sides[survey.side], good)) {
        if (debug) log::print("LOGDBG unload f{}: все хранилища полны", survey.side);
        return {};
    }

    const auto has_room = [good](const Store& store) { return store.has_room(good); };
    const bool any_room = std::ranges::any_of(survey.stores, has_room);
    const DVec3 position = sim.unit_pos[unit];
    const ColonyId colony = sim.unit_colony[unit];
    const Home home = look_at_home(sim, survey, colony, true, has_room);
    const auto is_welcome = [&](const Store& store) {
        // The room that a purchase left in a full store far away is taken before a player's robot gets there.
        if (keeps_home(sim, survey.side) && any_room && !store.takes_a_load(good) &&
            !is_within(position, store.position, HOME_RANGE_M))
            return false;
        if (home.exists && store.colony == colony) return true;
        const bool open = home.exists ? !home.usable : !is_foreign(store.colony, colony);
        return (open && !is_out_of_reach(sim, survey.side, position, store.position)) || home.sends_on(position, store);
    };
    SlotContest contest;
    // With a short queue at home no other store is welcome.
    for (const Store& store : home.short_queue ? home.stores : survey.stores)
        if (is_welcome(store) && (has_room(store) || !any_room)) contest.enter(sim, store, true, position);
    if (debug) print_unload_choice(sim, survey, colony, contest.winner(), is_welcome);
    return contest.winner();
}

PortIndex port_of_store_abroad(const Simulation& sim, const StoreSurvey& survey, RobotIndex unit, Good good,
                               PortIndex bound_for) {
    if (!bound_for || is_full(sim.sides[survey.side], good)) return {};
    const auto store = std::ranges::find_if(survey.stores, [bound_for](const Store& candidate) {
        return bound_for >= candidate.ports.first && bound_for < candidate.ports.end();
    });
    if (store == survey.stores.end() || !is_foreign(store->colony, sim.unit_colony[unit]) || !store->has_room(good))
        return {};
    SlotContest contest;
    contest.enter(sim, *store, true, sim.unit_pos[unit]);
    return contest.winner();
}

PortIndex choose_load_port(const Simulation& sim, const StoreSurvey& survey, RobotIndex unit, Good good) {
    if (stock_of(sim.sides[survey.side].resources, good) <= LOAD_PRESENT) return {};
    const bool any_goods = std::ranges::any_of(survey.stores, [good](const Store& store) { return store.holds(good); });

    const DVec3 position = sim.unit_pos[unit];
    const ColonyId colony = sim.unit_colony[unit];
    const Home home = look_at_home(sim, survey, colony, false, [](const Store&) { return true; });
    SlotContest contest;
    SlotContest abroad;
    const bool stays_home = home.short_queue && good != Good::Water;
    for (const Store& store : stays_home ? home.stores : survey.stores) {
        if (any_goods && !store.holds(good)) continue;
        const bool welcome = home.exists ? store.colony == colony : !is_foreign(store.colony, colony);
        if (welcome || home.sends_on(position, store)) contest.enter(sim, store, false, position);
        // Water carriers serve the whole side, whichever colony they come from.
        else if (good == Good::Water && !is_out_of_reach(sim, survey.side, position, store.position))
            abroad.enter(sim, store, false, position);
    }
    return contest.winner() ? contest.winner() : abroad.winner();
}

PortIndex choose_hold_port(const Simulation& sim, const StoreSurvey& survey, RobotIndex unit,
                           std::span<const u16> held) {
    Cheapest cheapest;
    for (const Store& store : survey.stores) {
        if (is_foreign(store.colony, sim.unit_colony[unit])) continue;
        const u32 port = store.ports.facing(true).front();
        cheapest.offer(port, metres_between(sim.unit_pos[unit], store.position) + HELD_COST_M * held[port]);
    }
    return cheapest.port;
}

StoreIndex choose_store(const Simulation& sim, RobotIndex unit, Good good) {
    const Side side = sim.unit_side[unit];
    const FactionState& faction = sim.sides[side];
    const std::vector<DVec3>& positions = faction.derived.warehouse_positions;
    if (positions.empty()) return stock_of(faction.resources, good) >= WORTH_A_TRIP ? 0 : NO_INDEX;

    const StoreIndex found_empty = sim.reserve_ticks[unit] > 0 ? sim.reserved_store[unit] : NO_INDEX;
    StoreIndex nearest;
    f64 nearest_gap = INF;
    for (usize store = 0; store < positions.size(); ++store) {
        const f64 gap = chord_squared(positions[store], sim.unit_pos[unit]);
        if (gap >= nearest_gap || found_empty == store ||
            is_foreign(store_colony(faction, store), sim.unit_colony[unit]))
            continue;
        if (store_content(sim, side, store, good) < WORTH_A_TRIP) continue;
        nearest = store;
        nearest_gap = gap;
    }
    return nearest;
}

bool store_has_metal(const Simulation& sim, Side side, StoreIndex store) {
    return store_content(sim, side, store, Good::Metal) >= WORTH_A_TRIP;
}

} // namespace vantrel::simulation
