#include "simulation/logistics/ports.h"

#include "simulation/logistics/port_walks.h"
#include "simulation/world/buildings.h"

namespace vantrel::simulation {
namespace {

constexpr f64 SLOT_SPACING_M = 4.2;

u32 slot_count(const SideDerived& lists, usize store) {
    return store < lists.warehouse_flags.size() && lists.warehouse_flags[store] ? 4 : 1;
}

BuildingIndex building_at(const std::vector<BuildingIndex>& buildings, usize entry) {
    return entry < buildings.size() ? buildings[entry] : BuildingIndex{};
}

Port load_port(const BuildingFrame& frame, BuildingIndex building) {
    return {.normal = frame.normal,
            .forward = frame.forward,
            .radius = frame.radius,
            .clearance = frame.clearance,
            .ramp_length = ramp_length_of(frame),
            .building = building};
}

Port without_ramp(Port port) {
    port.ramp_length = 0;
    return port;
}

void add_slots(std::vector<Port>& ports, Port port, bool unload, u32 slots = 1) {
    port.unload = unload;
    for (u32 slot = 0; slot < slots; ++slot) {
        port.offset = (slot - (slots - 1) / 2.0) * SLOT_SPACING_M;
        ports.push_back(port);
    }
}

void add_both_sides(std::vector<Port>& ports, const Port& port, u32 slots = 1) {
    add_slots(ports, port, false, slots);
    add_slots(ports, port, true, slots);
}

Port store_port(const Simulation& sim, Side side, usize store) {
    const SideDerived& lists = sim.sides[side].derived;
    if (store < lists.warehouse_sites.size())
        return load_port(lists.warehouse_sites[store], building_at(lists.warehouse_buildings, store));
    const DVec3 home = normalize(sim.side_home[side]);
    return {.normal = home, .forward = tangent_basis(home).first};
}

void add_factory_ports(std::vector<Port>& ports, const SideDerived& lists) {
    for (usize i = 0; i < lists.factory_gate_sites.size(); ++i) {
        const Port port = load_port(lists.factory_gate_sites[i], building_at(lists.factory_buildings, i));
        add_slots(ports, without_ramp(port), false);
        add_slots(ports, port, true);
    }
}

PortRanges add_side_ports(Simulation& sim, Side side) {
    const FactionState& faction = sim.sides[side];
    const SideDerived& lists = faction.derived;
    std::vector<Port>& ports = sim.ports;
    const auto end = [&] { return static_cast<u32>(ports.size()); };
    const auto add_sites = [&](const auto& sites, const auto& buildings, bool ramps) {
        for (usize i = 0; i < sites.size(); ++i) {
            const Port port = load_port(sites[i], building_at(buildings, i));
            add_both_sides(ports, ramps ? port : without_ramp(port));
        }
        return end();
    };

    PortRanges ranges{.first = end()};
    for (usize store = 0; store < store_count(faction); ++store)
        add_both_sides(ports, store_port(sim, side, store), slot_count(lists, store));
    ranges.stores_end = end();
    ranges.workshops_end = add_sites(faction.workshop_sites, faction.workshop_buildings, true);
    for (const BuildingIndex extractor : lists.extractor_buildings)
        if (extractor.in(sim.buildings))
            ports.push_back(load_port(building_frame(*sim.specs, sim.buildings[extractor]), extractor));
    ranges.extractors_end = end();
    add_factory_ports(ports, lists);
    ranges.factories_end = end();
    ranges.fuel_plants_end = add_sites(lists.fuel_plant_sites, lists.fuel_plant_buildings, true);
    ranges.pads_end = add_sites(lists.pad_sites, lists.pad_buildings, false);
    ranges.isru_end = add_sites(lists.isru_sites, lists.isru_buildings, true);
    return ranges;
}

bool is_same_port(const Port& a, const Port& b) {
    return a.unload == b.unload && std::abs(a.offset - b.offset) < 0.1 &&
           chord(a.normal, b.normal) * PLANET_RADIUS_M < 0.2;
}

// For each old port, its place in the new list. Only within its side: the other side's stand-in store may lie on the
// same spot.
std::vector<PortIndex> match_ports(const Ports& before, const Ports& after) {
    std::vector<PortIndex> moved_to(before.ports.size());
    for (const Side side : BOTH_SIDES) {
        const PortRanges &old_range = before.port_ranges[side], &new_range = after.port_ranges[side];
        // Ports keep their order, so the search goes on from the last find and nearly always ends at once.
        u32 old = old_range.first;
        for (u32 port = new_range.first; port < new_range.isru_end; ++port) {
            for (u32 left = old_range.isru_end - old_range.first; left > 0; --left) {
                const u32 tried = old;
                old = old + 1 < old_range.isru_end ? old + 1 : old_range.first;
                if (!is_same_port(before.ports[tried], after.ports[port])) continue;
                moved_to[tried] = port;
                break;
            }
        }
    }
    return moved_to;
}

void follow_ports(Simulation& sim, const std::vector<PortIndex>& moved_to) {
    const auto follow = [&](PortIndex& port) { port = port.in(moved_to) ? moved_to[port] : PortIndex{}; };
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        follow(sim.endpoint[unit]);
        follow(sim.exit_port[unit]);
        follow(sim.detour_port[unit]);
        if (!sim.detour_port[unit]) sim.phase[unit] = 0;
        if (!sim.endpoint[unit]) clear_port_timer(sim, unit, ServiceEnd::PortVanished);
    }
}

} // namespace

void rebuild_ports(Simulation& sim) {
    const Ports before = std::exchange(static_cast<Ports&>(sim), {});
    for (const Side side : BOTH_SIDES) sim.port_ranges[side] = add_side_ports(sim, side);
    const std::vector<PortIndex> moved_to = match_ports(before, sim);

    const usize count = sim.ports.size();
    sim.port_round_robin.assign(count, 0);
    for (usize old = 0; old < moved_to.size(); ++old)
        if (moved_to[old]) sim.port_round_robin[moved_to[old]] = before.port_round_robin[old];
    sim.port_waiting.assign(count, 0);
    sim.port_busy.assign(count, 0);
    sim.port_queues.assign(count, {});
    follow_ports(sim, moved_to);
}

StorePorts store_ports(const Simulation& sim, Side side, usize store) {
    const SideDerived& lists = sim.sides[side].derived;
    u32 first = sim.port_ranges[side].first;
    for (usize earlier = 0; earlier < store; ++earlier) first += 2 * slot_count(lists, earlier);
    return {first, slot_count(lists, store)};
}

StoreIndex store_of_port(const Simulation& sim, Side side, PortIndex port) {
    const FactionState& faction = sim.sides[side];
    usize end = sim.port_ranges[side].first;
    if (port < end) return {};
    for (usize store = 0; store < store_count(faction); ++store) {
        end += 2 * slot_count(faction.derived, store);
        if (port < end) return store;
    }
    return {};
}

} // namespace vantrel::simulation
