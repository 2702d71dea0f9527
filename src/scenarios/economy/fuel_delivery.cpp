// QORV_FUELTEST gives the test colony water and nothing else, and waits for tankers to bring fuel to the pad.

#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/steps.h"

namespace vantrel::scenario {
namespace {

std::string what_stands(const StateReading& state) {
    std::string kinds;
    for (const BuildingReading& building : state.own_buildings) kinds += (kinds.empty() ? "" : " ") + building.kind;
    return fmt::format("колония с криозаводом и падом не построена в срок: живых {}, здания [{}]", state.alive_own,
                       kinds);
}

f32 store_of(const Context& s, BuildingKind kind, f32 otherwise) {
    const BuildingView* building = finished_building(s, kind);
    return building ? building->stores[MAIN_OUTPUT] : otherwise;
}

} // namespace

Script fuel_delivery(Context& s) {
    s.origin = {CommandOrigin::Replay};
    s.fail_suffix = "; BUS_ONLY=1 SCREENSHOTS_MAX=2";
    s.ok_to_stdout = true;
    co_await game_playing(s);

    std::string_view stage = "WaitInfrastructure";
    f32 pad_peak = 0;
    bool tanker_seen = false;
    EveryTicks minute(TICKS_PER_MINUTE);
    const auto watch = s.watch([&] {
        const f32 in_pad = store_of(s, BuildingKind::LandingPad, -1);
        if (minute.is_due(s.tick()))
            s.say("FUELTEST: тик {} стадия {} бак пада {:.1f} пик {:.1f} рейс {}", s.tick(), stage, in_pad, pad_peak,
                  tanker_seen);
        pad_peak = max(pad_peak, in_pad);
        tanker_seen |= anyone_is(s, Activity::CarryingFuel);
    });

    const PadColony colony =
        co_await pad_colony_ready(s, "инфраструктура: ", ticks(21600), [&] { return what_stands(s.state()); });
    const DVec3 plant = s.state().building_of_kind("FuelPlant")->normal;
    prepare_folder(s);
    s.push(cmd::GrantResources{0, 0, 0, 4000});

    stage = "WaitTanker";
    co_await until([&] { return tanker_seen && pad_peak > 1; }, ticks(9000),
                   [&] {
                       return fmt::format(
                           "за 150 с топливо не доехало до пада: рейс с грузом {}, в баках пада {:.1f} кг", tanker_seen,
                           pad_peak);
                   });

    stage = "ShotPlant";
    s.look_at(plant, 45);
    co_await picture(s, "01_криозавод_танкер.png");
    stage = "ShotPad";
    s.look_at(colony.pad, 120); // the hopper is 51 m tall
    co_await picture(s, "02_пад_слив_топлива.png");
    s.pass("танкеры доставили {:.0f} кг в баки пада; бак завода {:.0f} кг; бак корабля {:.0f} кг; "
           "BUS_ONLY=1 SCREENSHOTS_MAX=2",
           pad_peak, store_of(s, BuildingKind::FuelPlant, 0),
           s.state().first_hopper().value_or(HopperReading{}).fuel_kg);
}

} // namespace vantrel::scenario
