#include "simulation/logistics/port_choice.h"

#include "base/log.h"
#include "simulation/gathering/cycle.h"
#include "simulation/logistics/jobs.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 PAD_WAITING_COST_M = 18;

template <class T>
usize place_in(const std::vector<T>& list, T value) {
    return static_cast<usize>(std::ranges::find(list, value) - list.begin());
}

// In a group of buildings that have a load port and an unload port each.
PortIndex paired_port(u32 first, u32 end, usize entry, bool unload) {
    return entry < (end - first) / 2 ? PortIndex{first + 2 * entry + unload} : PortIndex{};
}

PortWish unload_at_store(const Simulation& sim, const StoreSurvey& stores, RobotIndex unit, Good good) {
    const PortIndex port = choose_unload_port(sim, stores, unit, good);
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

PortWish carrier_wish(const Simulation& sim, const StoreSurvey& stores, RobotIndex unit) {
    const PortRanges& ranges = sim.port_ranges[stores.side];
    const JobRule& rule = rule_of(sim.unit_dest_kind[unit]);
    const i32 target = sim.unit_dest_index[unit];
    const auto paired = [&](u32 first, u32 end, bool unload) {
        return paired_port(first, end, static_cast<usize>(target), unload);
    };
    switch (rule.place) {
    case Place::Nowhere: break;
    case Place::BestStore:
        if (rule.delivers) return unload_at_store(sim, stores, unit, good_of(rule.load));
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

PortWish gatherer_delivery(const Simulation& sim, const StoreSurvey& stores, RobotIndex unit) {
    const DepositIndex deposit = sim.unit_deposit[unit];
    const bool ice = deposit.in(sim.deposits) && sim.deposits[deposit].kind == DepositKind::Ice;
    const Good good = ice ? Good::Water : Good::Regolith;
    const PortWish wish = unload_at_store(sim, stores, unit, good);
    if (wish.no_room && sim.config.logdbg && sim.tick % 300 == 0)
        log::print("LOGDBG prepare f{} юнит {}: unload=None → hold (stored {:.1f}, ice {}, home {})", stores.side,
                   unit.value, stock_of(sim.sides[stores.side].resources, good), ice, sim.unit_colony[unit]);
    return wish;
}

PortWish gatherer_wish(const Simulation& sim, const StoreSurvey& stores, RobotIndex unit) {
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
    return done ? gatherer_delivery(sim, stores, unit) : PortWish{};
}

} // namespace

PortWish wanted_port(const Simulation& sim, const StoreSurvey& stores, RobotIndex unit) {
    return is_carrier(sim, unit) ? carrier_wish(sim, stores, unit) : gatherer_wish(sim, stores, unit);
}

PortIndex best_port(const Simulation& sim, u32 first, u32 end, RobotIndex unit) {
    if (first >= end) return {};
    return std::ranges::min(std::views::iota(first, end), {}, [&](u32 port) {
        return distance_m(sim.unit_pos[unit], port_entrance_point(sim.ports[port])) +
               PAD_WAITING_COST_M * sim.port_waiting[port];
    });
}

} // namespace vantrel::simulation
