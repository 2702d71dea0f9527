// QORV_CARRIERTEST raises the crews of an Extractor and a Fabricator in whatever game is being played, and saves: after
// a while, or with the value "fast" at once. A second run, with QORV_LOADSLOT=11 and the value "check", prints what
// came back.

#include "app/app.h"
#include "app/world/world.h"
#include "runner/worker/sim_thread.h"
#include "scenarios/harness/steps.h"

namespace vantrel::scenario {
namespace {

constexpr u64 SLOT = 11; // beyond those that the menu shows
constexpr u32 PRESSES = 6;

struct Crews {
    u32 extractor = 0, workshop = 0;
};

Crews crews(const Context& s) {
    const auto count = [&](BuildingKind kind) {
        const BuildingView* building = finished_building(s, kind);
        return building ? building->carriers : 0;
    };
    return {count(BuildingKind::Extractor), count(BuildingKind::Fabricator)};
}

void add_worker(Context& s, BuildingKind kind, UiButton button) {
    const BuildingIndex building = index_of(s, finished_building(s, kind));
    if (!building) return;
    s.push(cmd::SelectBuilding{building});
    s.push(cmd::UiPress{button});
}

Script save(Context& s, const char* name) {
    co_await game_playing(s);
    std::future<SaveOutcome> written =
        s.app.world->host.worker()->request_save({SLOT, name, s.camera_focus(), s.app.view.camera.altitude_m});
    co_await world_ticks(120);
    if (const SaveOutcome saved = written.get(); !saved) s.fail("{}", to_string(saved.error()));
}

} // namespace

Script carrier_counts(Context& s) {
    const bool fast = s.value == "fast";
    co_await game_playing(s);
    const Crews start = crews(s);
    if (s.value == "check") {
        s.say("CARRIERCHECK: экстрактор {} рабочих, цех {} носильщиков (тик {})", start.extractor, start.workshop,
              s.tick());
        s.pass("значения после загрузки напечатаны");
    }
    if (!finished_building(s, BuildingKind::Extractor)) s.fail("у игрока нет готового экстрактора");
    s.say("CARRIERTEST: старт — экстрактор {} рабочих, цех {} носильщиков", start.extractor, start.workshop);

    for (u32 press = 1; press <= PRESSES; ++press) {
        add_worker(s, BuildingKind::Extractor, UiButton::ExtractorWorkerAdd);
        add_worker(s, BuildingKind::Fabricator, UiButton::WorkshopWorkerAdd);
        s.drain();
        s.say("CARRIERTEST: нажатие {} — экстрактор {}, цех {}", press, crews(s).extractor, crews(s).workshop);
        co_await frames(1); // what a button orders goes out with the next drain
        if (!fast) co_await world_ticks(30);
    }
    s.say("CARRIERTEST: после шести нажатий с паузами — экстрактор {} → {}, цех {} → {}", start.extractor,
          crews(s).extractor, start.workshop, crews(s).workshop);

    if (fast) {
        s.say("CARRIERTEST: сохранение ЗАПРОШЕНО СРАЗУ после нажатий");
        co_await save(s, "CARRIERFAST");
    } else {
        s.say("CARRIERTEST: играем три игровые минуты до сохранения…");
        co_await world_ticks(10'800);
        s.say("CARRIERTEST: перед сохранением (после игры) — экстрактор {}, цех {}", crews(s).extractor,
              crews(s).workshop);
        s.say("CARRIERTEST: сохранение в слот 11 после трёх минут игры");
        co_await save(s, "CARRIERPLAY");
    }
    const Crews raised = crews(s);
    if (raised.extractor != start.extractor + PRESSES || raised.workshop != start.workshop + PRESSES)
        s.fail("экстрактор {} → {}, цех {} → {}, а нажатий по {}", start.extractor, raised.extractor, start.workshop,
               raised.workshop, PRESSES);
    s.pass("сохранено сразу после нажатий — проверяй загрузкой");
}

} // namespace vantrel::scenario
