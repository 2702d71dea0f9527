// QORV_ISRUTEST only watches while air and water become fuel and reach the pad. With QORV_ISRUWATCH it watches
// without end or verdict; with QORV_ISRUSOAK it goes on after the verdict and takes a picture every half hour.

#include "base/env.h"
#include "scenarios/harness/steps.h"

namespace vantrel::scenario {
namespace {

// The most that each link has held.
struct Chain {
    bool runs() const { return tanker_seen && (plant_store > 5 || pad > 1); }

    f32 sabatier_feed = 0, plant_feed = 0, plant_store = 0, pad = 0;
    bool tanker_seen = false;
};

std::array<f32, 4> stores_of(const Context& s, BuildingKind kind) {
    const BuildingView* building = finished_building(s, kind);
    return building ? building->stores : std::array{-1.0f, -1.0f, -1.0f, -1.0f};
}

void note(const Context& s, Chain& chain) {
    const auto sabatier = stores_of(s, BuildingKind::Sabatier), plant = stores_of(s, BuildingKind::FuelPlant);
    chain.sabatier_feed = max(chain.sabatier_feed, max(sabatier[FIRST_INPUT], sabatier[SECOND_INPUT]));
    chain.plant_feed = max(chain.plant_feed, max(plant[FIRST_INPUT], plant[SECOND_INPUT]));
    chain.plant_store = max(chain.plant_store, plant[MAIN_OUTPUT]);
    chain.pad = max(chain.pad, stores_of(s, BuildingKind::LandingPad)[MAIN_OUTPUT]);
    chain.tanker_seen |= anyone_is(s, Activity::CarryingFuel);
}

void print_links(Context& s, const Chain& chain) {
    const auto sabatier = stores_of(s, BuildingKind::Sabatier), plant = stores_of(s, BuildingKind::FuelPlant),
               electrolyzer = stores_of(s, BuildingKind::Electrolyzer);
    const StateReading state = s.state();
    s.say("ISRU-ЗВЕНЬЯ: Сабатье[CO2 {:.1f} H2 {:.1f} CH4 {:.1f}] завод[CH4 {:.1f} O2 {:.1f} бак {:.1f}]",
          sabatier[FIRST_INPUT], sabatier[SECOND_INPUT], sabatier[MAIN_OUTPUT], plant[FIRST_INPUT], plant[SECOND_INPUT],
          plant[MAIN_OUTPUT]);
    s.say("ISRUTEST-УЗЛЫ: электролизёр вода {:.1f} H2 {:.1f} O2 {:.1f} | компрессор CO2 {:.1f} | энергобаланс {:.0f} | "
          "вода склада {:.0f}",
          electrolyzer[FIRST_INPUT], electrolyzer[MAIN_OUTPUT], electrolyzer[SECOND_OUTPUT],
          stores_of(s, BuildingKind::Compressor)[MAIN_OUTPUT], state.power_balance, state.water);
    s.say("ISRUTEST: тик {} сырьё Сабатье {:.1f} сырьё завода {:.1f} метанолокс {:.1f} пад {:.1f} рейс {}", s.tick(),
          chain.sabatier_feed, chain.plant_feed, chain.plant_store, chain.pad, chain.tanker_seen);
}

void show_kind(Context& s, BuildingKind kind, f64 altitude_m) {
    if (const BuildingView* building = finished_building(s, kind)) show(s, building->pos, altitude_m);
}

Script soak(Context& s) {
    s.folder = "works/screenshots/soak5h";
    for (EveryTicks half_hour(30 * TICKS_PER_MINUTE);;) {
        co_await until([&] { return half_hour.is_due(s.tick()); });
        show_kind(s, BuildingKind::FuelPlant, 160);
        s.shot(fmt::format("soak_{:03}min.png", s.tick() / TICKS_PER_MINUTE));
        s.say("SOAK: кадр получаса, тик {}", s.tick());
    }
}

} // namespace

Script isru_chain(Context& s) {
    s.origin = {CommandOrigin::Replay};
    s.fail_suffix = "; BUS_ONLY=1 SCREENSHOTS_MAX=2";
    s.ok_to_stdout = true;
    s.owes_verdict = !env::is_set("QORV_ISRUWATCH");
    co_await game_playing(s);

    Chain chain;
    EveryTicks minute(TICKS_PER_MINUTE);
    const auto watch = s.watch([&] {
        note(s, chain);
        if (minute.is_due(s.tick())) print_links(s, chain);
    });
    while (!s.owes_verdict) co_await seconds(60);

    co_await until([&] { return chain.runs(); }, ticks(25 * TICKS_PER_MINUTE + 1),
                   [&] {
                       return fmt::format(
                           "цепочка не поехала: сырьё Сабатье {:.1f}, сырьё завода {:.1f}, метанолокс {:.1f}",
                           chain.sabatier_feed, chain.plant_feed, chain.plant_store);
                   });
    show_kind(s, BuildingKind::FuelPlant, 140);
    co_await picture(s, "isru_complex.png");
    show_kind(s, BuildingKind::Sabatier, 45);
    co_await picture(s, "isru_node.png");

    const std::string line = fmt::format(
        "ISRUTEST_RESULT OK: сырьё доехало до Сабатье {:.1f} и до криозавода {:.1f};                  "
        "сжижено {:.1f} кг, в баках пада {:.1f} кг; рейс баллона виден {};                  BUS_ONLY=1 SCREENSHOTS_MAX=2",
        chain.sabatier_feed, chain.plant_feed, chain.plant_store, chain.pad, chain.tanker_seen);
    if (!env::is_set("QORV_ISRUSOAK")) s.end(Verdict::Ok, line);
    s.report(Verdict::Ok, line);
    co_await soak(s);
}

} // namespace vantrel::scenario
