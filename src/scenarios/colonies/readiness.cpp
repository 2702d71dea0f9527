#include "base/sphere.h"
#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/context.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

constexpr u64 ROBOTS_WANTED = 40;
constexpr f64 FUEL_PLANT_REACH_M = 100;
constexpr usize PADLESS_BUILDINGS = 8;
constexpr std::pair<std::string_view, int> BESIDE_THE_PAD[] = {{"MainBase", 1},   {"Reactor", 2},     {"Extractor", 1},
                                                               {"Fabricator", 1}, {"RoboFactory", 1}, {"Warehouse", 1},
                                                               {"FuelPlant", 1}};

bool is_built(const StateReading& state) {
    for (const auto& [kind, wanted] : BESIDE_THE_PAD)
        if (std::ranges::count(state.own_buildings, kind, &BuildingReading::kind) < wanted) return false;
    return state.alive_own >= ROBOTS_WANTED && std::ranges::all_of(state.own_buildings, &BuildingReading::operational);
}

// Empty when all is well.
std::string supply_fault(const StateReading& state) {
    for (const BuildingReading& building : state.own_buildings)
        if (!building.powered || !building.enabled)
            return fmt::format("готовое здание {} не запитано или выключено", building.kind);
    if (state.power_balance <= 0) return fmt::format("энергобаланс не положительный: {:.0f}", state.power_balance);
    return state.water <= 0 ? "на складе нет воды для FuelPlant" : "";
}

} // namespace

ColonyCheck<PadColony> pad_infrastructure_ready(const StateReading& state) {
    const BuildingReading* pad = state.building_of_kind("LandingPad");
    if (!pad || !is_built(state)) return {};
    if (std::string fault = supply_fault(state); !fault.empty()) return {.failure = std::move(fault)};
    const f64 apart_m = distance_m(pad->normal, state.building_of_kind("FuelPlant")->normal);
    if (apart_m > FUEL_PLANT_REACH_M)
        return {.failure = fmt::format("FuelPlant слишком далеко от пада: {:.1f} м", apart_m)};
    const std::optional<HopperReading> hopper = state.first_hopper();
    if (!hopper) return {.failure = "нет хоппера на готовом паде"};
    if (hopper->state != HopperReading::ON_PAD || hopper->fuel_kg <= 0)
        return {.failure =
                    fmt::format("хоппер не готов на паде: state={}, fuel={:.1f}", hopper->state, hopper->fuel_kg)};

    DVec3 sum;
    for (const BuildingReading& building : state.own_buildings) sum += building.normal;
    return {PadColony{*hopper, state.tick, state.alive_own, pad->idx, pad->normal, normalize_or(sum, pad->normal),
                      state.power_balance, state.water}};
}

ColonyCheck<PadlessColony> padless_colony_ready(const StateReading& state) {
    if (state.building_of_kind("LandingPad")) return {.failure = "пад уже существует до нажатия BuildLandingPad"};
    if (!is_built(state)) return {};
    if (state.own_buildings.size() != PADLESS_BUILDINGS)
        return {.failure =
                    fmt::format("до постройки пада ожидалось ровно 8 зданий, получено {}", state.own_buildings.size())};
    if (std::string fault = supply_fault(state); !fault.empty()) return {.failure = std::move(fault)};
    return {PadlessColony{state.tick, state.alive_own, state.building_of_kind("MainBase")->normal,
                          state.building_of_kind("FuelPlant")->normal, state.power_balance, state.water, state.metal,
                          state.regolith}};
}

Task<PadColony> pad_colony_ready(Context& s, const char* failure_prefix, Limit limit, Reason too_late) {
    ColonyCheck<PadColony> check;
    const Condition is_ready = [&] {
        check = pad_infrastructure_ready(s.state());
        if (!check.failure.empty()) s.fail("{}{}", failure_prefix, check.failure);
        return check.ready.has_value();
    };
    co_await until(is_ready, limit, too_late);
    co_return *check.ready;
}

} // namespace vantrel::scenario
