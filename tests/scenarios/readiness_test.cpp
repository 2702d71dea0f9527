#include "base/sphere.h"
#include "scenarios/colonies/test_colony.h"

#include <gtest/gtest.h>

namespace vantrel::scenario {
namespace {

constexpr DVec3 HOME{0, 0, 1};

// The pad is the last building.
StateReading finished_colony() {
    StateReading state{.alive_own = 40, .water = 1, .power_balance = 200, .hoppers = {{.fuel_kg = 1}}};
    for (const char* kind : {"MainBase", "Reactor", "Reactor", "Extractor", "Fabricator", "RoboFactory", "Warehouse",
                             "FuelPlant", "LandingPad"})
        state.own_buildings.push_back({state.own_buildings.size(), kind, HOME, true, true, true});
    return state;
}

template <class Colony>
std::string outcome(const ColonyCheck<Colony>& check) {
    return check.ready ? "ready" : check.failure.empty() ? "waits" : check.failure;
}

TEST(Readiness, WaitsForWhatMayStillComeAndFailsOnWhatWillNot) {
    const std::pair<void (*)(StateReading&), const char*> CASES[] = {
        {[](StateReading&) {}, "ready"},
        {[](StateReading& s) { s.own_buildings.push_back(s.own_buildings[6]); }, "ready"},
        {[](StateReading& s) { s.alive_own = 39; }, "waits"},
        {[](StateReading& s) { s.own_buildings[2].kind = "Warehouse"; }, "waits"},
        {[](StateReading& s) { s.own_buildings[2].operational = s.own_buildings[2].powered = false; }, "waits"},
        {[](StateReading& s) { s.own_buildings[2].enabled = false; },
         "готовое здание Reactor не запитано или выключено"},
        {[](StateReading& s) { s.power_balance = 0; }, "энергобаланс не положительный: 0"},
        {[](StateReading& s) { s.water = 0; }, "на складе нет воды для FuelPlant"},
        {[](StateReading& s) { s.own_buildings[8].normal = point_beside(HOME, 100.04, 0); },
         "FuelPlant слишком далеко от пада: 100.0 м"},
        {[](StateReading& s) { s.hoppers.clear(); }, "нет хоппера на готовом паде"},
        {[](StateReading& s) { s.hoppers[0].fuel_kg = 0; }, "хоппер не готов на паде: state=0, fuel=0.0"},
    };
    for (const auto& [change, expected] : CASES) {
        StateReading state = finished_colony();
        change(state);
        EXPECT_EQ(outcome(pad_infrastructure_ready(state)), expected);
    }
}

TEST(Readiness, TheColonyWithoutAPadHasExactlyItsEightBuildings) {
    StateReading state = finished_colony();
    EXPECT_EQ(outcome(padless_colony_ready(state)), "пад уже существует до нажатия BuildLandingPad");
    state.own_buildings.back().kind = "Warehouse";
    EXPECT_EQ(outcome(padless_colony_ready(state)), "до постройки пада ожидалось ровно 8 зданий, получено 9");
    state.own_buildings.pop_back();
    EXPECT_EQ(outcome(padless_colony_ready(state)), "ready");
}

} // namespace
} // namespace vantrel::scenario
