// QORV_BUILDPADTEST builds the one building that the test colony lacks as a player would: it opens the catalogue,
// presses the pad's card, moves the ghost until the rules accept it, and waits for the pad and its hopper.

#include "app/app.h"
#include "app/world/world.h"
#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/steps.h"

#include <algorithm>
#include <fmt/ranges.h>

namespace vantrel::scenario {
namespace {

constexpr std::array<std::string_view, 8> CARDS{"BuildMainBase",   "BuildReactor",     "BuildExtractor",
                                                "BuildFabricator", "BuildRoboFactory", "BuildWarehouse",
                                                "BuildLandingPad", "BuildFuelPlant"};
constexpr f32 SLACK_PX = 2;

const BuildingSpec& pad_spec(const Context& s) { return objects::spec(*s.app.world->specs, BuildingKind::LandingPad); }

cmd::GrantResources shortfall(const Context& s) {
    const Resources& stock = s.snapshot().resources[0];
    return {0, max(pad_spec(s).metal - stock.metal, 0.0f), max(pad_spec(s).regolith - stock.regolith, 0.0f), 0};
}

bool can_pay(const Context& s) { return shortfall(s).metal == 0 && shortfall(s).regolith == 0; }

Script price_in_stock(Context& s) {
    co_await until([&] { return can_pay(s); }, ticks(900), "BUS-дозачисление цены пада не дошло до SIM");
}

void press(Context& s, UiButton button) {
    s.push(cmd::UiPress{button});
    s.drain();
}

std::vector<UiElement> cards_on_screen(Context& s) {
    std::vector<UiElement> cards = s.ui_list();
    std::erase_if(cards, [](const UiElement& element) { return std::ranges::count(CARDS, element.id) == 0; });
    return cards;
}

void check_complete(Context& s, const std::vector<UiElement>& cards) {
    const auto is_there_once = [&](std::string_view id) { return std::ranges::count(cards, id, &UiElement::id) == 1; };
    if (std::ranges::all_of(CARDS, is_there_once)) return;
    std::vector<std::string> seen;
    for (const UiElement& element : s.ui_list()) seen.push_back(element.id);
    s.fail("в UiList нет полного уникального каталога: ожидали {}, видны {}", CARDS, seen);
}

// Gives the catalogue's width.
f32 check_grid(Context& s, std::vector<UiElement> cards) {
    std::ranges::sort(cards, {}, [](const UiElement& card) { return std::pair(int(card.y0), int(card.x0)); });
    std::vector<f32> rows;
    std::vector<int> counts;
    for (const UiElement& card : cards) {
        if (rows.empty() || std::abs(card.y0 - rows.back()) >= SLACK_PX) {
            rows.push_back(card.y0);
            counts.push_back(0);
        }
        ++counts.back();
    }
    if (counts != std::vector{4, 4}) s.fail("каталог не образует сетку 4×2: y={}, counts={}", rows, counts);

    const UiElement& first = cards.front();
    for (usize index = 0; index < cards.size(); ++index) {
        const UiElement& card = cards[index];
        if (std::abs(card.x1 - card.x0 - (first.x1 - first.x0)) > SLACK_PX ||
            std::abs(card.y1 - card.y0 - (first.y1 - first.y0)) > SLACK_PX)
            s.fail("карточка {} выбилась из единой сетки", index);
        for (const UiElement& other : std::span(cards).first(index))
            if (card.x0 < other.x1 && card.y0 < other.y1 && card.x1 > other.x0 && card.y1 > other.y0)
                s.fail("карточки строительства накладываются друг на друга");
    }
    const f32 width = std::ranges::max(cards, {}, &UiElement::x1).x1 - std::ranges::min(cards, {}, &UiElement::x0).x0;
    if (2 * width >= f32(s.app.view.viewport.width)) s.fail("каталог снова занял половину экрана по ширине");
    return width;
}

Task<f32> inspect_catalogue(Context& s, DVec3 main_base) {
    s.push(cmd::ClearSelection{});
    s.push(cmd::SelectBuilding{});
    press(s, UiButton::StatusBubblesToggle);
    s.look_at(main_base, 300);
    press(s, UiButton::BuildPanelToggle);
    s.say("BUILDPAD 1: каталог открыт, камера базы 300 м и реплики скрыты — BUS");
    co_await world_ticks(45);
    co_await until([&] { return is_camera_at(s, 300, 8); }, ticks(900),
                   "камера не установилась на 300 м перед кадром каталога");
    co_await price_in_stock(s);
    for (int toggles = 2; toggles <= 3 && cards_on_screen(s).empty(); ++toggles) {
        press(s, UiButton::BuildPanelToggle);
        s.say("BUILDPAD: UiList ещё не показывает карточки, повтор UiPress(BuildPanelToggle) #{}/3", toggles);
        co_await world_ticks(6);
    }
    check_complete(s, cards_on_screen(s));
    const f32 width = check_grid(s, cards_on_screen(s));
    const reply::Camera camera = s.ask(query::CameraPose{});
    s.say(
        "BUILDPAD 2: UiList=8, сетка 4×2, ширина {:.0f}px, CameraPose=({:.3f},{:.3f},{:.0f}м); запрошен кадр каталога",
        width, camera.lon, camera.lat, camera.altitude_m);
    s.shot("01_build_catalog.png");
    co_await until([&] { return !s.app.screenshot; }, ticks(300), "кадр каталога и его метаданные не записались");
    co_return width;
}

Script place_pad(Context& s, DVec3 fuel_plant) {
    constexpr int CANDIDATES = 240, PER_RING = 24;
    s.push(cmd::CameraSetAltitude{650});
    co_await world_ticks(45);
    co_await until([&] { return s.ask(query::CameraPose{}).altitude_m >= 600; }, ticks(255),
                   "камера не поднялась до обзорной высоты размещения");
    s.say("BUILDPAD 3: CameraPose={:.0f} м — кольцо площадок видно, поиск остаётся экранным BUS-путём",
          s.ask(query::CameraPose{}).altitude_m);
    co_await price_in_stock(s);
    press(s, UiButton::BuildLandingPad);
    s.say("BUILDPAD 4: нажата реальная кнопка UiPress(BuildLandingPad) — BUS");
    co_await world_ticks(3);

    for (int tried = 0; tried < CANDIDATES; ++tried) {
        const DVec3 site = point_on_ring(fuel_plant, 45 + 5 * (tried / PER_RING), tried * GOLDEN_ANGLE);
        const auto ndc = s.app.view.camera.project_ground(s.app.view.aspect(), site, s.app.world->terrain());
        if (!ndc || std::abs(ndc->x) > 0.82 || std::abs(ndc->y) > 0.72) continue;
        s.push(cmd::BuildMove{{f32(ndc->x), f32(ndc->y)}});
        co_await world_ticks(2);
        const reply::Placement verdict = s.ask(query::PlacementValid{});
        if (verdict.valid) {
            co_await price_in_stock(s);
            s.push(cmd::BuildConfirm{});
            s.drain();
            s.say("BUILDPAD 5: Query::PlacementValid=true → BuildConfirm через BUS (кандидат #{})", tried + 1);
            co_return;
        }
        if ((tried + 1) % PER_RING == 0) s.say("BUILDPAD: кандидат #{} отклонён: {}", tried + 1, verdict.message);
    }
    s.fail("за 240 BUS-кандидатов не найдено видимое место для пада");
}

Task<BuildingReading> wait_for_pad(Context& s, DVec3 fuel_plant) {
    const u64 deadline = s.tick() + 2400;
    const auto time_left = [&] { return ticks(saturating_sub(deadline, s.tick())); };
    const auto pad_in = [](const StateReading& state) { return state.building_of_kind("LandingPad"); };
    co_await until([&] { return pad_in(s.state()) != nullptr; }, time_left(), "BuildConfirm не создал LandingPad");
    co_await until([&] { return finished_building(s, BuildingKind::LandingPad) != nullptr; }, time_left(),
                   "пад не достроился за 80 с");
    co_await until([&] { return !s.snapshot().hoppers.empty(); }, time_left(), "на готовый пад не прибыл хоппер");

    const StateReading state = s.state();
    const BuildingReading& pad = *pad_in(state);
    if (!pad.powered || !pad.enabled || state.power_balance <= 0)
        s.fail("готовый пад красный: powered={}, enabled={}, balance={:.0f}", pad.powered, pad.enabled,
               state.power_balance);
    const f64 apart_m = distance_m(pad.normal, fuel_plant);
    if (apart_m > 100) s.fail("готовый пад вне радиуса FuelPlant: {:.1f} м", apart_m);
    const HopperReading hopper = state.first_hopper().value();
    if (hopper.pad_idx != pad.idx || hopper.state != HopperReading::ON_PAD)
        s.fail("хоппер не привязан к готовому паду: pad={}, state={}",
               hopper.pad_idx ? fmt::format("Some({})", *hopper.pad_idx) : "None", hopper.state);
    const reply::Building seen = s.ask(query::BuildingNear{pad.normal, 24});
    if (!seen.operational || seen.kind != pad_spec(s).title)
        s.fail("Query::BuildingNear не подтвердил готовый LandingPad: {}", seen.kind.value_or("None"));
    s.say("BUILDPAD 6: пад #{} готов и запитан, FuelPlant {:.1f} м, хоппер на месте, энергобаланс {:+.0f} — BUS",
          pad.idx, apart_m, state.power_balance);
    co_return pad;
}

Script photograph_pad(Context& s, const BuildingReading& pad) {
    co_await world_ticks(3);
    press(s, UiButton::BuildPanelToggle);
    s.push(cmd::SelectBuilding{pad.idx});
    show(s, pad.normal, 120);
    s.say("BUILDPAD 7: каталог закрыт, новый пад выбран, камера 120 м — BUS");
    co_await world_ticks(45);
    co_await until([&] { return is_camera_at(s, 120, 6); }, ticks(850),
                   "камера не установилась на 120 м у нового пада");
    const reply::Camera camera = s.ask(query::CameraPose{});
    s.say("BUILDPAD 8: CameraPose=({:.3f},{:.3f},{:.0f}м), запрошен кадр готового пада", camera.lon, camera.lat,
          camera.altitude_m);
    s.shot("02_landing_pad_built.png");
    co_await until([&] { return !s.app.screenshot; }, ticks(300), "кадр готового пада и его метаданные не записались");
}

} // namespace

Script build_pad(Context& s) {
    s.fail_suffix = "; BUS_ONLY=1 SCREENSHOTS_MAX=2";
    s.result_file = "buildpad_result.txt";
    co_await game_playing(s);
    ColonyCheck<PadlessColony> check;
    const Condition is_ready = [&] {
        check = padless_colony_ready(s.state());
        if (!check.failure.empty()) s.fail("инфраструктурный гейт: {}", check.failure);
        return check.ready.has_value();
    };
    co_await until(is_ready, ticks(3600), "за 120 с не построены 8 зданий-предпосылок и 40 вантрел");
    const PadlessColony colony = *check.ready;
    prepare_folder(s, {"01_build_catalog.png", "01_build_catalog.png.json", "02_landing_pad_built.png",
                       "02_landing_pad_built.png.json", s.result_file});
    s.say("BUILDPAD 0: 8 зданий без пада подтверждены через BUS — {} вантрел, энергия {:+.0f}, вода {:.1f}, "
          "запас {:.0f}М/{:.0f}Р, дозачислено {:.0f}М/{:.0f}Р",
          colony.alive, colony.power_balance, colony.water, colony.metal, colony.regolith, shortfall(s).metal,
          shortfall(s).regolith);

    f32 width = 0;
    {
        // The crews live off the same stock, so the price is made up again each time they have taken from it.
        u64 granted_by_tick = 0;
        const auto top_up = s.watch([&] {
            if (can_pay(s) || s.tick() < granted_by_tick) return;
            s.push(shortfall(s));
            granted_by_tick = s.tick() + 4;
        });
        width = co_await inspect_catalogue(s, colony.main_base);
        co_await place_pad(s, colony.fuel_plant);
    }
    const BuildingReading pad = co_await wait_for_pad(s, colony.fuel_plant);
    co_await photograph_pad(s, pad);
    s.pass("UI_IDS=8 ROWS=2 COLS=4 WIDTH_PX={:.0f} INITIAL_PAD=0 LANDING_PAD_BUILT=1 OPERATIONAL=1 POWERED=1 "
           "FUELPLANT_RADIUS_OK=1 CAMERA_QUERY=1 SCREENSHOTS=2 BUS_ONLY=1",
           width);
}

} // namespace vantrel::scenario
