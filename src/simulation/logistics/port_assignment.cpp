#include "base/log.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/port_queues.h"
#include "simulation/logistics/store_choice.h"
#include "simulation/navigation/short_range.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/holds.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

struct Visitor {
    RobotIndex unit;
    PortIndex previous;
};

struct PortWish {
    PortIndex port;
    bool no_room = false; // it wants a store and none will take its load
};

constexpr f64 PAD_WAITING_COST_M = 18;

template <class T>
usize place_in(const std::vector<T>& list, T value) {
    return static_cast<usize>(std::ranges::find(list, value) - list.begin());
}

// In a group of buildings that have a load port and an unload port each.
PortIndex paired_port(u32 first, u32 end, usize entry, bool unload) {
    return entry < (end - first) / 2 ? PortIndex{first + 2 * entry + unload} : PortIndex{};
}

PortWish unload_at_store(const Simulation& sim, const StoreSurvey& stores, Visitor visitor, Good good) {
    if (const PortIndex port = port_of_store_abroad(sim, stores, visitor.unit, good, visitor.previous)) return {port};
    const PortIndex port = choose_unload_port(sim, stores, visitor.unit, good);
    return {port, !port};
}

PortIndex least_waited_load_slot(const Simulation& sim, const StoreSurvey& stores, StoreIndex store) {
    if (!store.in(stores.stores)) return {};
    return std::ranges::min(stores.stores[store].ports.facing(false), {},
                            [&](u32 port) { return sim.port_waiting[port]; });
}

PortIndex chain_building_port(const Simulation& sim, Side side, BuildingIndex building, bool unload) {
    const SideDerived& lists = sim.sides[side].derived;
    const PortRanges& ranges = sim.port_ranges[side];
    const PortIndex port =
        paired_port(ranges.pads_end, ranges.isru_end, place_in(lists.isru_buildings, building), unload);
    if (port) return port;
    return paired_port(ranges.factories_end, ranges.fuel_plants_end, place_in(lists.fuel_plant_buildings, building),
                       unload);
}

// The port of the range with the shortest way and queue.
PortIndex best_port(const Simulation& sim, u32 first, u32 end, RobotIndex unit) {
    if (first >= end) return {};
    return std::ranges::min(std::views::iota(first, end), {}, [&](u32 port) {
        return distance_m(sim.unit_pos[unit], port_entrance_point(sim.ports[port])) +
               PAD_WAITING_COST_M * sim.port_waiting[port];
    });
}

PortWish carrier_wish(const Simulation& sim, const StoreSurvey& stores, Visitor visitor) {
    const RobotIndex unit = visitor.unit;
    const PortRanges& ranges = sim.port_ranges[stores.side];
    const JobRule& rule = rule_of(sim.unit_dest_kind[unit]);
    const i32 target = sim.unit_dest_index[unit];
    const auto paired = [&](u32 first, u32 end, bool unload) {
        return paired_port(first, end, static_cast<usize>(target), unload);
    };
    switch (rule.place) {
    case Place::Nowhere: break;
    case Place::BestStore:
        if (rule.delivers) return unload_at_store(sim, stores, visitor, good_of(rule.load));
        return {choose_load_port(sim, stores, unit, good_of(rule.load))};
    case Place::GivenStore: return {least_waited_load_slot(sim, stores, target)};
    case Place::Workshop: return {paired(ranges.stores_end, ranges.workshops_end, rule.delivers)};
    case Place::Factory: return {paired(ranges.extractors_end, ranges.factories_end, rule.delivers)};
    case Place::FuelPlant: return {paired(ranges.factories_end, ranges.fuel_plants_end, rule.delivers)};
    case Place::Pad:
        if (const PortIndex front = paired(ranges.fuel_plants_end, ranges.pads_end, false))
            return {best_port(sim, front.value, front.value + 2, unit)};
        break;
    case Place::ChainBuilding:
        if (WATER_STOCK == target) return {choose_load_port(sim, stores, unit, Good::Water)};
        return {chain_building_port(sim, stores.side, target, rule.delivers)};
    }
    return {};
}

PortWish gatherer_delivery(const Simulation& sim, const StoreSurvey& stores, Visitor visitor) {
    const RobotIndex unit = visitor.unit;
    const Good good = good_of(sim.unit_load_kind[unit]);
    const PortWish wish = unload_at_store(sim, stores, visitor, good);
    if (wish.no_room && sim.config.logdbg && sim.tick % 300 == 0)
        log::print("LOGDBG prepare f{} юнит {}: unload=None → hold (stored {:.1f}, ice {}, home {})", stores.side,
                   unit.value, stock_of(sim.sides[stores.side].resources, good), good == Good::Water,
                   sim.unit_colony[unit]);
    return wish;
}

PortWish gatherer_wish(const Simulation& sim, const StoreSurvey& stores, Visitor visitor) {
    const RobotIndex unit = visitor.unit;
    const DepositIndex deposit = sim.unit_deposit[unit];
    const std::vector<DepositIndex>& extracted = sim.sides[stores.side].derived.extractor_deposits;
    const usize extractor = place_in(extracted, deposit);
    const f32 load = sim.unit_load[unit];
    if (load <= 0) {
        const PortRanges& ranges = sim.port_ranges[stores.side];
        const usize port = ranges.workshops_end + extractor;
        return extractor < extracted.size() && port < ranges.extractors_end ? PortWish{port} : PortWish{};
    }
    const bool done = sim.unit_has_load[unit] || load >= NEARLY_FULL_LOAD || extractor < extracted.size() ||
                      !deposit.in(sim.deposits) || is_exhausted(sim.deposits[deposit]);
    return done ? gatherer_delivery(sim, stores, visitor) : PortWish{};
}

// The port that a carrier's job or a gatherer's load calls for, given the queues so far.
PortWish wanted_port(const Simulation& sim, const StoreSurvey& stores, Visitor visitor) {
    return held_by(sim, visitor.unit, hold::Carrier) ? carrier_wish(sim, stores, visitor)
                                                     : gatherer_wish(sim, stores, visitor);
}

constexpr f64 LANE_MARGIN_M = 0.5;
constexpr f64 AT_THE_DOOR_M = 6;

// Those furthest into their visit choose first, so that later ones see them in the queues.
enum class Stage : u8 { HandingOver, InLane, OnTheWay };

struct Assignment {
    std::array<std::vector<Visitor>, 3> visitors; // by stage
    PerSide<StoreSurvey> stores;
    std::vector<u16> held; // per port
    std::vector<DVec3> entrances;
    std::vector<u64> ranks;        // closeness, then the robot
    std::vector<u16> places_given; // per port

    std::vector<Visitor>& at(Stage stage) { return visitors[static_cast<usize>(stage)]; }
};

u16 take_next(u16& counter) { return std::exchange(counter, saturating_add(counter, 1)); }

Stage stage_of(const Simulation& sim, RobotIndex unit) {
    const PortIndex port = sim.endpoint[unit];
    if (sim.service[unit] != 0) return Stage::HandingOver;
    const bool in_lane =
        port.in(sim.ports) && is_narrow_slot(sim.ports[port]) && in_port_lane(sim, unit, port, LANE_MARGIN_M);
    return in_lane ? Stage::InLane : Stage::OnTheWay;
}

void collect_visitors(const Simulation& sim, Assignment& work) {
    for (std::vector<Visitor>& visitors : work.visitors) visitors.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (held_by(sim, unit, hold::Deposit | hold::Carrier) && acts_in_world(sim, unit) && !sim.exiting[unit])
            work.at(stage_of(sim, unit)).push_back({unit, sim.endpoint[unit]});
}

void empty_queues(Simulation& sim) {
    std::ranges::fill(sim.endpoint, PortIndex{});
    std::ranges::fill(sim.unit_port_slot, u16{0});
    std::ranges::fill(sim.port_hold, u8{0});
    std::ranges::fill(sim.wait_place, u16{0});
    std::ranges::fill(sim.port_waiting, u16{0});
}

void assign(Simulation& sim, Assignment& work, Stage stage, Visitor visitor) {
    const auto [unit, previous] = visitor;
    const StoreSurvey& stores = work.stores[sim.unit_side[unit]];
    auto [port, held] = wanted_port(sim, stores, visitor);
    if (held) port = choose_hold_port(sim, stores, unit, work.held);

    const bool stays = stage == Stage::HandingOver
                           ? previous.in(sim.ports)
                           : stage == Stage::InLane && port && sim.ports[port].unload == sim.ports[previous].unload;
    if (stays) port = previous;
    if (!port) return;

    sim.endpoint[unit] = port;
    if (held && !stays) {
        sim.port_hold[unit] = true;
        sim.wait_place[unit] = take_next(work.held[port]);
    } else {
        sim.port_waiting[port] = saturating_add(sim.port_waiting[port], 1);
    }
}

void assign_all(Simulation& sim, Assignment& work, Stage stage) {
    for (const Visitor visitor : work.at(stage)) assign(sim, work, stage, visitor);
}

// Smaller goes first: a running hand-over, then by decimetres from the entrance.
u32 closeness(const Simulation& sim, RobotIndex unit, DVec3 entrance) {
    const f64 distance = metres_between(sim.unit_pos[unit], entrance);
    const u32 decimetres = saturate_cast<u32>(10 * distance + 0.5) + (distance > AT_THE_DOOR_M);
    return sim.service[unit] != 0 ? decimetres : decimetres | 1u << 31;
}

void rank_queues(Simulation& sim, Assignment& work) {
    work.entrances.resize(sim.ports.size());
    for (usize port = 0; port < sim.ports.size(); ++port)
        if (sim.port_waiting[port] != 0) work.entrances[port] = port_entrance_point(sim.ports[port]);

    work.ranks.clear();
    for (const std::vector<Visitor>& visitors : work.visitors)
        for (const auto [unit, previous] : visitors)
            if (const PortIndex port = sim.endpoint[unit]; port && !sim.port_hold[unit])
                work.ranks.push_back(u64{closeness(sim, unit, work.entrances[port])} << 32 | usize{unit});
    std::ranges::sort(work.ranks);

    work.places_given.assign(sim.ports.size(), 0);
    for (const u64 rank : work.ranks) {
        const auto unit = static_cast<u32>(rank);
        sim.unit_port_slot[unit] = take_next(work.places_given[sim.endpoint[unit]]);
    }
}

std::string queue_lengths(const Simulation& sim, StorePorts ports, bool unload) {
    std::string text;
    for (const u32 port : ports.facing(unload))
        text += (text.empty() ? "" : ", ") + std::to_string(sim.port_waiting[port]);
    return text;
}

void print_queues(const Simulation& sim) {
    const usize stores = sim.sides[0].derived.warehouse_positions.size();
    std::string text;
    for (usize store = 0; store < stores; ++store) {
        const StorePorts ports = store_ports(sim, 0, store);
        text += fmt::format(" [{} store={} L[{}] U[{}]]", store, ports.slots > 1, queue_lengths(sim, ports, false),
                            queue_lengths(sim, ports, true));
    }
    if (stores > 0) log::print("QUEUEDBG t{} складов {}:{}", sim.tick, stores, text);
}

} // namespace

void assign_ports(Simulation& sim) {
    Assignment& work = sim.scratch.get<Assignment>();
    collect_visitors(sim, work);
    empty_queues(sim);
    if (sim.ports.empty()) return;

    for (const Side side : BOTH_SIDES) survey_stores(sim, side, work.stores[side]);
    work.held.assign(sim.ports.size(), 0);
    assign_all(sim, work, Stage::HandingOver);
    std::ranges::transform(sim.port_waiting, sim.port_busy.begin(), [](u16 waiting) { return waiting != 0; });
    assign_all(sim, work, Stage::InLane);
    assign_all(sim, work, Stage::OnTheWay);
    if (sim.config.queuedbg && sim.tick % 300 == 0) print_queues(sim);

    rank_queues(sim, work);
    lay_out_queues(sim);
}

} // namespace vantrel::simulation
