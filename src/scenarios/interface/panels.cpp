// Two checks of the game overlay with real clicks. QORV_FACTORYUI works the factory's regulator and compares the cards
// of the factory and the stores with the simulation. QORV_BARSTEST switches off the bars over the buildings; it needs
// a colony, such as that of QORV_CEXDEMO.
#include "app/app.h"
#include "app/display.h"
#include "app/hud/overlay.h"
#include "app/world/world.h"
#include "base/text.h"
#include "scenarios/harness/steps.h"
#include "scene/renderers.h"
#include "ui/hud/selection_record.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

constexpr u64 DEADLINE_TICKS = 3600;

Context::Watch keep_deadline(Context& s, const char* failure) {
    return s.watch([&s, failure, deadline = s.tick() + DEADLINE_TICKS] {
        if (s.tick() > deadline) s.fail("{}", failure);
    });
}

Script picture_or_fail(Context& s, const char* name, const char* failure) {
    s.shot(name);
    co_await frames(1);
    if (s.app.lost_picture) s.fail("{}", failure);
}

// What a store's card says of a good; negative where it says nothing.
f32 shown_amount(const Context& s, BuildingIndex store, std::string_view good) {
    const auto panel = menu::info_panel_text(s.snapshot(), *s.app.world->specs, {.building = store});
    const auto gauge = std::ranges::find(panel->gauges, good, &menu::InfoGauge::label);
    return gauge == panel->gauges.end() ? -1 : gauge->current;
}

void check_store_panels(Context& s) {
    constexpr std::pair<std::string_view, usize> GOODS[] = {
        {"МЕТАЛЛ", STORED_METAL}, {"ВОДА", STORED_WATER}, {"РЕГОЛИТ", STORED_REGOLITH}};
    for (const BuildingView& store : s.snapshot().buildings) {
        const bool keeps_goods = store.kind == BuildingKind::MainBase || store.kind == BuildingKind::Warehouse;
        if (!keeps_goods || store.side != 0 || store.state != BuildingState::Operational) continue;
        const BuildingIndex index = index_of(s, &store);
        for (const auto& [good, place] : GOODS)
            if (const f32 shown = shown_amount(s, index, good); std::abs(shown - store.stores[place]) > 0.5f)
                s.fail("панель здания #{}: {} {:.1f}, а в sim {:.1f}", index.value, good, shown, store.stores[place]);
    }
}

// The number between the two buttons of the selection's card.
i64 shown_queue(const Context& s) {
    const auto panel = hud::selection_panel(*s.app.world);
    return panel && !panel->steppers.empty() ? text::parse<i64>(panel->steppers[0].value).value_or(-1) : -1;
}

void select_and_show(Context& s, const BuildingView* building) {
    s.push(cmd::SelectBuilding{index_of(s, building)});
    show(s, building->pos, 120);
}

Script work_regulator(Context& s) {
    const auto factory = [&] { return finished_building(s, BuildingKind::RoboFactory); };
    co_await until([&] { return factory() != nullptr; });
    const u32 before = factory()->queue;
    select_and_show(s, factory());
    s.say("FACTORYUI 1: фабрика #{} выделена через шину (очередь {})", index_of(s, factory()).value, before);

    co_await until([&] { return s.press(UiButton::OrderVantrel) && s.press(UiButton::OrderVantrel); });
    co_await until([&] { return factory()->queue >= before + 2; });
    const u32 raised = factory()->queue;
    if (shown_queue(s) != raised)
        s.fail("панель показывает очередь {}, а в sim {} — регулятор врёт игроку", shown_queue(s), raised);
    check_store_panels(s);
    s.say("FACTORYUI 2: после двух «+» очередь фабрики = {}, панель показывает {}", raised, shown_queue(s));
    co_await picture_or_fail(s, "01_plus.png", "Query::Screenshot не принял кадр после «+»");

    if (!s.press(UiButton::OrderVantrelSub)) s.fail("кнопки «−» нет в реестре UI (регулятор не собран)");
    co_await until([&] { return factory()->queue < raised; });
    const u32 lowered = factory()->queue;
    if (lowered != raised - 1) s.fail("после «−» очередь {}, ожидалась {} (было {})", lowered, raised - 1, raised);
    const i64 shown = shown_queue(s);
    if (shown != lowered) s.fail("после «−» панель показывает {}, а в sim {} — регулятор врёт игроку", shown, lowered);
    check_store_panels(s);
    co_await picture(s, "02_minus.png");
    s.report(
        Verdict::Ok,
        fmt::format("FACTORYUI_RESULT OK: реальные клики по регулятору панели — «+»×2 дали очередь {}, «−» снял до "
                    "{}, панель показывает {}, запасы штаба/склада в панелях совпали с sim; BUS_ONLY=1 "
                    "SCREENSHOTS_MAX=3",
                    raised, lowered, shown));
}

const BuildingView* first_store(const Context& s) {
    const BuildingView* warehouse = finished_building(s, BuildingKind::Warehouse);
    return warehouse ? warehouse : finished_building(s, BuildingKind::MainBase);
}

const BuildingView* first_with_bar(const Context& s) {
    for (const BuildingView& building : s.snapshot().buildings)
        if (building.side == 0 && building.fill >= 0) return &building;
    return nullptr;
}

usize bar_count(const Context& s) { return s.app.display->scene.renderers().bars.count(); }

} // namespace

Script factory_ui(Context& s) {
    s.ok_to_stdout = s.fail_to_stdout = true;
    co_await game_playing(s);
    const auto deadline = keep_deadline(s, "за 120 с не удалось довести сценарий панели фабрики");
    co_await work_regulator(s);

    co_await until([&] { return first_store(s) != nullptr; });
    select_and_show(s, first_store(s));
    co_await world_ticks(45);
    check_store_panels(s);
    const BuildingView& store = *first_store(s);
    const BuildingIndex index = index_of(s, &store);
    s.say("FACTORYUI 3: панель хранилища #{} — металл {:.0f}, реголит {:.0f} (sim: {:.0f}/{:.0f})", index.value,
          shown_amount(s, index, "МЕТАЛЛ"), shown_amount(s, index, "РЕГОЛИТ"), store.stores[STORED_METAL],
          store.stores[STORED_REGOLITH]);
    co_await picture(s, "03_store.png");
    s.end(Verdict::Ok);
}

Script bars_test(Context& s) {
    s.ok_to_stdout = s.fail_to_stdout = true;
    co_await game_playing(s);
    const auto deadline = keep_deadline(s, "за 120 с не удалось довести сценарий кнопки прогрессбаров");
    co_await until([&] { return first_with_bar(s) != nullptr; });
    show(s, first_with_bar(s)->pos, 55);
    co_await world_ticks(60);
    co_await until([&] { return bar_count(s) > 0; }); // or switching them off would prove nothing
    const usize before = bar_count(s);
    co_await picture_or_fail(s, "01_bars_on.png", "Query::Screenshot не принял кадр с барами");
    s.say("BARSTEST 1: полос над зданиями {}, кнопка включена", before);

    if (!s.press(UiButton::BuildingBarsToggle)) s.fail("кнопки прогрессбаров нет в реестре UI (колонка не собрана)");
    co_await world_ticks(20);
    if (!s.app.ui.bars_hidden) s.fail("клик по кнопке не выключил прогрессбары");
    if (bar_count(s) > 0) s.fail("бары выключены, но слой всё ещё собирает полосы");
    co_await picture_or_fail(s, "02_bars_off.png", "Query::Screenshot не принял кадр без баров");
    s.report(Verdict::Ok, fmt::format("BARSTEST_RESULT OK: реальный клик по кнопке — было {} полос, стало 0; "
                                      "BUS_ONLY=1 SCREENSHOTS_MAX=3",
                                      before));

    if (!s.press(UiButton::BuildPanelToggle)) s.fail("кнопки строительства нет в реестре UI");
    co_await world_ticks(30);
    co_await picture_or_fail(s, "03_catalog.png", "Query::Screenshot не принял кадр каталога");
    s.end(Verdict::Ok);
}

} // namespace vantrel::scenario
