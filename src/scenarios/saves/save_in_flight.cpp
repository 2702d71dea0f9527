// QORV_SAVETEST sends a hopper with three passengers on its way, saves and loads through the menus, and checks that the
// world and the flight go on from where they were.

#include "app/app.h"
#include "app/world/world.h"
#include "savegame/slots.h"
#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/steps.h"

#include <algorithm>
#include <fmt/ranges.h>

namespace vantrel::scenario {
namespace {

constexpr u8 SLOT = 9;
constexpr usize CREW = 3;
constexpr f64 FLIGHT_VIEW_M = 10'000;

HopperReading hopper(Context& s, const char* when_lost) {
    const std::optional<HopperReading> first = s.state().first_hopper();
    if (!first) s.fail("{}", when_lost);
    return *first;
}

u64 robots_alive(const StateReading& state) { return state.alive_player + state.alive_enemy; }

Script gather_crew(Context& s, const PadColony& colony) {
    std::vector<u32> crew;
    for (const auto& unit : s.ask(query::VisibleUnits{0}).units)
        if (crew.size() < CREW) crew.push_back(unit.id.value);
    if (crew.size() < CREW) s.fail("BUS-камера не видит три вантрелы для экипажа");
    if (const auto error = make_folder(s)) s.fail("не создана папка кадров сейва: {}", *error);
    prepare_folder(s, {"01_boarded.png", "02_in_flight.png", "03_loaded_in_flight.png"});
    s.push(cmd::Select{cmd::RobotList(crew.begin(), crew.end())});
    s.push(cmd::Move{colony.hopper.normal});
    s.look_at(colony.centre, 300);
    s.say("SAVETEST H1: экипаж {} выбран и направлен к паду, камера базы 300 м — BUS", crew);

    const Condition have_arrived = [&] {
        const DVec3 ship = hopper(s, "хоппер исчез, пока экипаж шёл к паду").normal;
        return std::ranges::all_of(crew, [&](u32 unit) { return s.unit_distance_to(ship, unit) < 58; });
    };
    co_await until(have_arrived, ticks(900), "три выбранные вантрелы не дошли к паду за 30 с");
    s.say("SAVETEST H1.1: три вантрелы физически прибыли к паду — BUS");
    co_await world_ticks(15);
}

Script board(Context& s) {
    s.push(cmd::HopperBoard{0, hopper(s, "хоппер исчез перед погрузкой").pad_idx.value_or(0)});
    s.say("SAVETEST H2: HopperBoard подан через BUS");
    co_await world_ticks(15);
    const auto ship = [&] { return hopper(s, "хоппер исчез после погрузки"); };
    co_await until([&] { return ship().passengers > 0; });
    if (ship().state != HopperReading::ON_PAD) s.fail("погрузка неожиданно изменила состояние корабля");
    if (!ship().pad_idx) s.fail("Query::State не вернул индекс пада у стоящего хоппера");
    s.push(cmd::SelectBuilding{*ship().pad_idx});
    co_await until([&] { return is_camera_at(s, 300, 20); });
    co_await picture(s, "01_boarded.png");
    co_await world_ticks(120);
}

Script take_off(Context& s) {
    s.push(cmd::HopperLaunch{0, point_beside(hopper(s, "хоппер исчез перед стартом").normal, 200'000, 0)});
    s.push(cmd::CameraSetAltitude{FLIGHT_VIEW_M});
    s.say("SAVETEST H3: HopperLaunch на 200 км и камера 10 км — BUS");
    co_await world_ticks(30);
    HopperReading ship;
    co_await until([&] {
        ship = hopper(s, "Query::State потерял хоппер в полёте");
        return ship.state == HopperReading::FLYING && ship.eta_s > 1 && ship.passengers > 0;
    });
    s.push(cmd::CameraFocus{ship.normal});
    co_await world_ticks(30);
    co_await until([&] { return is_camera_at(s, FLIGHT_VIEW_M, 750); });
    co_await picture(s, "02_in_flight.png");
    s.say("SAVETEST H4: погрузка и полёт подтверждены BUS-кадрами");
}

Script get_into_the_air(Context& s) {
    const f64 deadline_s = s.played_s() + 180;
    const auto watch = s.watch([&] {
        if (s.played_s() > deadline_s) s.fail("полная колония и хоппер не подготовлены к сейву за 180 с");
    });
    co_await seconds(1);
    const PadColony colony = co_await pad_colony_ready(s, "инфраструктурный гейт: ", ticks(3600),
                                                       "за 120 с не построены 9 зданий и не собраны 40 живых вантрел");
    s.say("SAVETEST H0: инфраструктура готова через BUS — {} вантрел, 9 зданий, энергия {:+.0f}, вода {:.1f}",
          colony.alive, colony.power_balance, colony.water);
    co_await gather_crew(s, colony);
    co_await board(s);
    co_await take_off(s);
}

// Gives the state that is in the file: the menu holds the world still.
Task<StateReading> save(Context& s) {
    s.push(cmd::UiPress{UiButton::MenuOpen});
    s.say("SAVETEST 2: игровое меню через шину (автопауза одиночной)");
    co_await until([&] { return !s.is_playing(); }, 5, "игровое меню не открылось");
    s.push(cmd::UiPress{UiButton::SaveMenuOpen});
    co_await until([&] { return s.app.ui.open.save_load == SaveLoadMode::Save; }, 5, "экран СОХРАНИТЬ не открылся");
    const StateReading before = s.state();
    s.push(cmd::UiPress{{UiButton::SaveLoadSlot, SLOT}});
    s.say("SAVETEST 3: СОХРАНИТЬ в слот {} через шину (тик {}, живых {})", SLOT + 1, before.tick, robots_alive(before));

    // The autosave writes to this slot too, but not a file of this very tick.
    std::optional<SaveHeader> header;
    const Condition is_written = [&] {
        header = savegame::list_slots()[SLOT];
        return header && header->tick == s.state().tick;
    };
    co_await until(is_written, 10, "файл слота не записан за 10 с");
    s.say("SAVETEST 4: файл слота записан («{}», тик {})", header->name, header->tick);
    co_return s.state();
}

// Gives the state of the new world before its first tick, in which the engine would burn on.
Task<StateReading> load(Context& s) {
    s.push(cmd::UiPress{UiButton::LoadMenuOpen});
    s.say("SAVETEST 5: экран ЗАГРУЗИТЬ через шину");
    co_await until([&] { return s.app.ui.open.save_load == SaveLoadMode::Load; }, 5, "экран ЗАГРУЗИТЬ не открылся");
    s.push(cmd::UiPress{{UiButton::SaveLoadSlot, SLOT}});
    s.drain();
    s.say("SAVETEST 6: ЗАГРУЗИТЬ слот {} через шину (мир пересоздаётся из сейва)", SLOT + 1);
    if (!s.is_playing() || !s.app.world->host.held()) s.fail("после загрузки Query::State не видит мир");
    co_return s.state();
}

bool flies_on(const HopperReading& saved, const HopperReading& loaded) {
    return loaded.state == HopperReading::FLYING && loaded.passengers == saved.passengers &&
           loaded.eta_s <= saved.eta_s + 2 && saved.eta_s <= loaded.eta_s + 60 &&
           distance_m(loaded.normal, saved.normal) <= 20'000 && std::abs(loaded.fuel_kg - saved.fuel_kg) <= 0.5f;
}

[[noreturn]] void fail_to_go_on(Context& s, const StateReading& saved) {
    const StateReading now = s.state();
    s.fail("мир не продолжился (тик {} вместо ≥{}, живых {} вместо {})", now.tick, saved.tick, robots_alive(now),
           robots_alive(saved));
}

} // namespace

Script save_in_flight(Context& s) {
    s.fail_suffix = "; BUS_ONLY=1";
    std::error_code ignored;
    if (const auto old = savegame::find_slot_file(SLOT)) std::filesystem::remove(*old, ignored);
    if (!s.app.world) s.push(cmd::UiPress{UiButton::MenuPlay});
    s.say("SAVETEST 1: Play через шину");
    co_await until([&] { return s.is_playing(); }, 60, "игра не запустилась за 60 с");
    s.say("SAVETEST: игра запущена (фаза Playing)");
    co_await get_into_the_air(s);

    const StateReading saved = co_await save(s);
    if (!saved.first_hopper()) s.fail("потеряна контрольная точка полёта");
    const StateReading loaded = co_await load(s);
    const HopperReading ship = hopper(s, "после загрузки Query::State не видит хоппер");
    if (!flies_on(*saved.first_hopper(), ship)) fail_to_go_on(s, saved);
    const BuildingReading* pad = loaded.building_of_kind("LandingPad");
    if (!pad) s.fail("после загрузки Query::State не видит пад");
    s.look_at(ship.normal, FLIGHT_VIEW_M);
    s.push(cmd::SelectBuilding{pad->idx});
    s.say("SAVETEST H5: VSAVE002 восстановил полёт: пассажиров {}, топливо {:.1f}, ETA {:.1f} с", ship.passengers,
          ship.fuel_kg, ship.eta_s);

    const bool goes_on =
        co_await comes_true([&] { return s.tick() >= loaded.tick + 120 && is_camera_at(s, FLIGHT_VIEW_M, 750); }, 30);
    if (!goes_on) fail_to_go_on(s, saved);
    co_await picture(s, "03_loaded_in_flight.png");
    const StateReading now = s.state();
    const u64 alive = robots_alive(now), alive_before = robots_alive(saved);
    if (now.tick < saved.tick || now.tick >= saved.tick + 3000 || alive > alive_before + 2 || alive + 2 < alive_before)
        fail_to_go_on(s, saved);
    s.pass("VSAVE002 продолжил мир и полёт с тика {} (сейчас {}), живых {} (при сейве {}), BUS_ONLY=1", saved.tick,
           now.tick, alive, alive_before);
}

} // namespace vantrel::scenario
