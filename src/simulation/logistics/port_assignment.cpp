#include "base/log.h"
#include "simulation/logistics/jobs.h"
#include "simulation/logistics/port_choice.h"
#include "simulation/logistics/port_queues.h"
#include "simulation/navigation/short_range.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 LANE_MARGIN_M = 0.5;
constexpr f64 AT_THE_DOOR_M = 6;

// Those furthest into their visit choose first, so that later ones see them in the queues.
enum class Stage : u8 { HandingOver, InLane, OnTheWay };

struct Visitor {
    RobotIndex unit;
    PortIndex previous;
};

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
        if ((sim.unit_deposit[unit] || is_carrier(sim, unit)) && acts_in_world(sim, unit) && !sim.exiting[unit])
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
    auto [port, held] = wanted_port(sim, stores, unit);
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
