#include "app/hud/hud_buttons.h"

#include "app/app.h"
#include "app/world/world.h"
#include "base/log.h"
#include "bus/command.h"
#include "simulation/hoppers/orders.h"
#include "simulation/world/buildings.h"
#include "simulation/world/hopper_stance.h"
#include "vocabulary/hopper.h"

#include <algorithm>

namespace vantrel::hud {
namespace {

using enum BuildingKind;

constexpr u32 SQUAD_SIZE = 1000;

void push(App& app, Command command) { app.bus.push(std::move(command), app.bus.origin_at_hand); }

struct Own {
    BuildingIndex index;
    const BuildingView& building;
};

std::optional<Own> own_selected(const App& app, std::optional<BuildingKind> kind = {}) {
    if (!app.world) return {};
    const World& world = *app.world;
    const BuildingIndex index = world.selection.building.value_or(NO_INDEX);
    if (!index.in(world.snapshot->buildings)) return {};
    const BuildingView& building = world.snapshot->buildings[index];
    if (building.side != world.local_side || (kind && building.kind != *kind)) return {};
    return Own{index, building};
}

std::optional<Own> working_factory(const App& app) {
    const auto own = own_selected(app, RoboFactory);
    return own && own->building.state == BuildingState::Operational ? own : std::nullopt;
}

simulation::DoorAndRally gate_of(const App& app, const BuildingView& factory) {
    return simulation::door_and_rally(
        *app.world->specs,
        {.kind = factory.kind, .normal = factory.pos, .heading = factory.heading, .rally = factory.rally});
}

void step_crew(App& app, BuildingKind kind, bool more) {
    if (const auto own = own_selected(app, kind))
        push(app, cmd::AdjustBuildingCarriers{own->building.side, own->index, more ? 1 : -1});
}

using HopperRefusal = std::optional<std::string_view>;

HopperRefusal boarding_refusal(const SimSnapshot& snapshot, const HopperView& hopper) {
    if (hopper.state != HopperState::Ready) return "ПОГРУЗКА ТОЛЬКО НА ПАДЕ";
    if (hopper.passengers >= HOPPER_SEATS) return "НА БОРТУ НЕТ МЕСТ";
    if (snapshot.selected_count == 0) return "СНАЧАЛА ОБВЕДИ ВАНТРЕЛ РАМКОЙ";
    for (usize robot = 0; robot < snapshot.unit_pos.size(); ++robot)
        if (snapshot.unit_selected[robot] &&
            is_within(snapshot.unit_pos[robot], hopper.pos, simulation::BOARDING_REACH_M))
            return {};
    return "ПОДВЕДИ ВАНТРЕЛ БЛИЖЕ К ХОППЕРУ";
}

HopperRefusal unloading_refusal(const SimSnapshot&, const HopperView& hopper) {
    if (simulation::is_in_the_air(hopper)) return "ХОППЕР УЖЕ В ПОЛЁТЕ";
    if (hopper.passengers == 0) return "НА БОРТУ НИКОГО НЕТ";
    return {};
}

// The world turns such orders down without a word. It still gets them, for it may be ahead of the snapshot.
void order_hopper(App& app, Command order, HopperRefusal (*refusal_of)(const SimSnapshot&, const HopperView&)) {
    push(app, std::move(order));
    const SimSnapshot& snapshot = *app.world->snapshot;
    const auto hopper = std::ranges::find(snapshot.hoppers, app.world->local_side, &HopperView::side);
    if (hopper == snapshot.hoppers.end()) return;
    if (const auto refusal = refusal_of(snapshot, *hopper)) app.notice.show(std::string(*refusal));
}

bool flip(bool& flag) { return flag = !flag; }

} // namespace

void toggle_follow(App& app, UiButton) {
    if (app.view.camera.altitude_m <= FOLLOW_CEILING_M) flip(app.ui.follow_selection);
}

void toggle_hud_block(App& app, UiButton) { flip(app.ui.hud_collapsed); }

void toggle_build_panel(App& app, UiButton) {
    const bool open = flip(app.ui.build_panel_open);
    log::info("qorv", "Панель строительства: {}", open ? "открыта" : "скрыта");
}

void toggle_bubbles(App& app, UiButton) {
    const bool hidden = flip(app.ui.bubbles_hidden);
    log::info("qorv", "Статусные окна над вантрелами: {}", hidden ? "скрыты" : "показаны");
}

void toggle_bars(App& app, UiButton) {
    const bool hidden = flip(app.ui.bars_hidden);
    log::info("qorv", "Прогрессбары над зданиями: {}", hidden ? "скрыты" : "показаны");
}

void clear_selection(App& app, UiButton) {
    if (app.world) app.world->selection.stop_waiting();
    push(app, cmd::ClearSelection{});
    push(app, cmd::SelectBuilding{});
    push(app, cmd::SelectDeposit{});
}

void spawn_squad(App& app, UiButton) {
    if (!app.world) return;
    push(app, cmd::DebugSpawn{app.view.camera.focus, SQUAD_SIZE, app.world->local_side});
    log::info("qorv", "DEBUG +1000: спавн отряда у фокуса камеры (через шину)");
}

void pick_card(App& app, UiButton card) {
    const BuildingKind kind = BUILDING_KINDS[card.code - UiButton::BuildMainBase];
    if (app.world && app.world->build_mode && app.world->build_mode->kind == kind)
        push(app, cmd::BuildCancel{});
    else
        push(app, cmd::BuildBegin{kind});
}

void demolish(App& app, UiButton) {
    const auto own = own_selected(app);
    if (!own || app.world->match) return;
    push(app, cmd::RemoveBuilding{own->building.side, own->index});
    app.world->selection.building.reset();
    log::info("qorv", "СНОС здания #{} — команда в sim", own->index.value);
}

void order_robot(App& app, UiButton) {
    const auto own = working_factory(app);
    if (!own) return;
    const auto [door, rally] = gate_of(app, own->building);
    push(app, cmd::QueueVantrel{own->building.side, door, rally});
    log::info("qorv", "ЗАКАЗ вантрелы на фабрике (спавн у ворот через шину)");
}

void cancel_robot(App& app, UiButton) {
    const auto own = working_factory(app);
    if (!own) return;
    push(app, cmd::UnqueueVantrel{own->building.side, gate_of(app, own->building).door});
    log::info("qorv", "ОТМЕНА заказа вантрелы на фабрике (через шину)");
}

void begin_rally_pick(App& app, UiButton) {
    const auto own = working_factory(app);
    if (!own) return;
    app.world->selection.stop_waiting();
    app.world->selection.rally_factory = own->index;
    log::info("qorv", "Фабрика #{}: укажи точку спавна (ПКМ — отмена)", own->index.value);
}

void clear_rally(App& app, UiButton) {
    if (const auto own = own_selected(app, RoboFactory))
        push(app, cmd::SetBuildingRally{own->building.side, own->index, std::nullopt});
    if (app.world) app.world->selection.rally_factory.reset();
}

void toggle_workshop(App& app, UiButton) {
    if (const auto own = own_selected(app, Fabricator))
        push(app, cmd::SetBuildingEnabled{own->building.side, own->index, !own->building.enabled});
}

void step_workshop_crew(App& app, UiButton step) { step_crew(app, Fabricator, step == UiButton::WorkshopWorkerAdd); }

void step_extractor_crew(App& app, UiButton step) { step_crew(app, Extractor, step == UiButton::ExtractorWorkerAdd); }

void board_hopper(App& app, UiButton) {
    if (!app.world) return;
    const BuildingIndex pad = app.world->selection.building.value_or(0);
    order_hopper(app, cmd::HopperBoard{app.world->local_side, pad, {}}, boarding_refusal);
}

void unload_hopper(App& app, UiButton) {
    if (app.world) order_hopper(app, cmd::HopperUnload{app.world->local_side}, unloading_refusal);
}

void toggle_flight_pick(App& app, UiButton) {
    if (!app.world) return;
    Selection& selection = app.world->selection;
    const bool begins = !selection.choosing_hopper_target;
    selection.stop_waiting();
    selection.choosing_hopper_target = begins;
}

} // namespace vantrel::hud
