// QORV_BUSTEST plays a whole short game through the bus alone: it finds the robot, builds a headquarters, looks round
// from the robot's eyes, checks the deposits on both sides of the planet, marches a thousand robots and leaves by the
// menu. QORV_HQPERF=label stops at the finished headquarters and measures the frame rate at rest.
#include "scenarios/interface/bus_game.h"

#include "app/app.h"
#include "app/world/world.h"
#include "base/env.h"
#include "scenarios/harness/steps.h"

namespace vantrel::scenario {
namespace {

constexpr u32 SPOT_TRIES = 40, SIDE_VIEWS = 8, SQUAD = 1000;
constexpr f64 WARM_UP_S = 20, MEASURED_S = 30;

struct Run {
    void act(Command command) {
        s.push(std::move(command));
        s.drain();
    }
    void press(UiButton button) { act(cmd::UiPress{button}); }
    void select_robot() { act(cmd::Select{{robot}}); }
    void set_build_panel(bool open) {
        if (s.app.ui.build_panel_open != open) press(UiButton::BuildPanelToggle);
    }
    void select_hq() { act(cmd::SelectBuilding{nearest_building(s.snapshot(), hq, 40, 0)}); }
    bool is_in(ViewMode mode) const { return s.app.view.mode == mode; }
    std::string path_of(std::string_view name) const { return fmt::format("{}/{}", game.folder, name); }

    // Under its own name, whichever story plays it.
    [[noreturn]] void fail(std::string_view why) { s.end(Verdict::Fail, fmt::format("BUSTEST_RESULT FAIL: {}", why)); }

    Context& s;
    const BusGame& game;
    RobotIndex robot = {};
    DVec3 robot_place = {}, hq = {}, squad_goal = {};
};

Script shot(Run& run, std::string name) {
    const std::string own_folder = std::exchange(run.s.folder, run.game.folder);
    run.s.shot(name);
    run.s.folder = own_folder;
    co_await picture_written();
}

Script extra_shot(Run& run, const char* name) {
    if (!run.game.extra_shot) co_return;
    co_await frames(1);
    run.game.extra_shot(name);
    co_await picture_written();
}

Script within(Run& run, Condition holds, f64 limit_s, const char* failure) {
    const bool held = co_await comes_true(std::move(holds), limit_s);
    if (!held) run.fail(failure);
}

Script find_robot(Run& run) {
    Context& s = run.s;
    co_await until([&] { return s.is_playing() && !run.is_in(ViewMode::Intro); });
    s.say("BUSTEST: игра запущена (фаза Playing)");
    co_await within(
        run, [&] { return s.ask(query::NearestFreeUnit{}).id.has_value(); }, 5,
        "Query::NearestFreeUnit не вернул вантрелу (нет раздачи?)");
    const reply::Unit unit = s.ask(query::NearestFreeUnit{});
    run.robot = *unit.id;
    run.robot_place = *unit.normal;
    s.say("BUSTEST 2: свободная вантрела #{} найдена через Query (lon {:.4f}, lat {:.4f})", run.robot.value, unit.lon,
          unit.lat);

    co_await frames(1);
    show(s, run.robot_place, 100);
    s.say("BUSTEST 3: камера центрирована на вантрелу, высота 100 м (через шину)");
    co_await seconds(1);
    co_await comes_true([&] { return is_camera_at(s, 100, 3); }, 1);
    const reply::Camera camera = s.ask(query::CameraPose{});
    s.say("BUSTEST: камера подтверждена Query::CameraPose (alt {:.1f} м, фокус {:.4f},{:.4f})", camera.altitude_m,
          camera.lon, camera.lat);
    const reply::MapSample map = s.ask(query::MapSample{run.robot_place});
    s.say(
        "BUSTEST: MapSample через шину (ok={}): высота {:.0f} м, уклон {:.2f}, стройка {:.2f}, лёд {:.2f}, геология «{}»",
        map.ok, map.height_m, map.slope, map.buildability, map.ice_probability, map.material_name);

    co_await shot(run, "01_unit.png");
    s.say("BUSTEST 4: скриншот вантрелы через шину: {} (ok={})", run.path_of("01_unit.png"), !s.app.lost_picture);
    co_await extra_shot(run, "02_hud_unit.png");
    co_await seconds(1);
    run.select_robot();
    s.say("BUSTEST 5: вантрела #{} выделена через шину", run.robot.value);
    co_await seconds(1);
}

Script place_hq(Run& run) {
    Context& s = run.s;
    for (u32 spot = 0; spot < SPOT_TRIES; ++spot) {
        run.hq = point_on_ring(run.robot_place, 16 + 8 * (spot / 8), radians(45.0) * (spot % 8));
        const ViewState& view = s.app.view;
        const DVec2 ndc = view.camera.project_ground(view.aspect(), run.hq, s.app.world->terrain()).value_or(DVec2{});
        run.act(cmd::BuildMove{{f32(ndc.x), f32(ndc.y)}});
        co_await seconds(0.5);
        const reply::Placement verdict = s.ask(query::PlacementValid{});
        if (verdict.valid) {
            run.act(cmd::BuildConfirm{});
            s.say("BUSTEST 7: место #{} ЗЕЛЁНОЕ (Query::PlacementValid) → BuildConfirm через шину", spot);
            co_return;
        }
        s.say("BUSTEST: место #{} невалидно ({}) — пробуем дальше", spot, verdict.message);
        co_await seconds(0.4);
    }
    run.fail(fmt::format("не нашёл валидное (зелёное) место у вантрелы за {} проб", SPOT_TRIES));
}

Script build_hq(Run& run) {
    Context& s = run.s;
    run.set_build_panel(true);
    s.say("BUSTEST 5.5: панель строительства раскрыта через UiPress(BuildPanelToggle)");
    co_await seconds(1);
    co_await until([&] { return s.press(UiButton::BuildMainBase); });
    s.say("BUSTEST 6: нажата кнопка ШТАБ через шину (режим размещения)");
    co_await extra_shot(run, "03_build_catalog.png");
    co_await seconds(1);
    co_await place_hq(run);

    co_await within(
        run,
        [&] {
            return s.ask(query::BuildingNear{run.hq, 40}).operational;
        },
        150, "здание не построилось за 150 c");
    s.say("BUSTEST 8: здание ГОТОВО через Query::BuildingNear ({}); расстояние вантрела→здание {:.1f} м",
          s.ask(query::BuildingNear{run.hq, 40}).kind.value_or(""), s.unit_distance_to(run.hq, run.robot));
    run.act(cmd::Select{});
    run.set_build_panel(false);
    show(s, run.hq, 38);
    s.say("BUSTEST 8.1: через BUS убраны панели и камера наведена на штаб с 38 м");
    co_await seconds(1);
    co_await shot(run, "02_hq_close.png");
    co_await extra_shot(run, "04_building_card.png");
    s.say("BUSTEST 8.2: крупный план штаба получен через Query::Screenshot: {}", run.path_of("02_hq_close.png"));
}

Script look_round(Run& run) {
    Context& s = run.s;
    run.select_robot();
    s.say("BUSTEST 8.25: ближайшая вантрела #{} снова выделена через BUS для бокового осмотра", run.robot.value);
    co_await seconds(1);
    run.press(UiButton::FirstPersonToggle);
    s.say("BUSTEST 8.26: режим от первого лица включён кнопкой BUS");
    co_await seconds(1.5);
    co_await within(
        run, [&] { return run.is_in(ViewMode::FirstPerson); }, 3.5, "режим от первого лица не включился через BUS");
    for (u32 view = 0; view < SIDE_VIEWS; ++view) {
        run.act(cmd::AvatarCtl{run.robot, 0, 0, view == 0 ? 0 : radians(45.0f), view == 0 ? 0.42f : 0});
        co_await seconds(0.55);
        const std::string name = fmt::format("02_hq_fp_{}.png", view);
        co_await shot(run, name);
        if (view == 0) co_await extra_shot(run, "05_first_person.png");
    }
    run.press(UiButton::FirstPersonToggle);
    s.say("BUSTEST 8.27: круговой осмотр завершён, выход из FP нажат через BUS");
    co_await within(
        run, [&] { return run.is_in(ViewMode::Orbit); }, 5, "режим от первого лица не завершился через BUS");
    s.say("BUSTEST 8.28: выход из FP подтверждён; получено 8 боковых BUS-кадров");
}

Script photograph_hq(Run& run) {
    Context& s = run.s;
    run.act(cmd::CameraSetAltitude{650});
    s.say("BUSTEST 8.3: камера поднята через BUS на 650 м для полного радиуса 250 м");
    co_await seconds(1);
    co_await shot(run, "02_hq_zone.png");
    s.say("BUSTEST 8.4: полный кадр территории получен через Query::Screenshot: {}", run.path_of("02_hq_zone.png"));
    run.select_robot();
    run.set_build_panel(true);
    show(s, run.robot_place, 100);
    co_await seconds(1);
    co_await shot(run, "02_built.png");
    s.say("BUSTEST: скриншот готового ШТАБА: {}; состояние (Query::State): {}", run.path_of("02_built.png"),
          s.ask(query::State{}).json);
    run.select_hq();
    co_await shot(run, "02_hq_panel.png");
    s.say("BUSTEST: кадр инфо-панели ШТАБА (секция ХРАНИЛИЩЕ): {}", run.path_of("02_hq_panel.png"));
}

Script found_colony(Run& run) {
    co_await find_robot(run);
    co_await build_hq(run);
    co_await look_round(run);
    co_await photograph_hq(run);
}

Script tour_deposits(Run& run) {
    Context& s = run.s;
    run.act(cmd::CameraSetAltitude{6000});
    s.say("BUSTEST 9: камера отъехала на 6000 м через шину (проверка видимости залежей при зуме)");
    co_await seconds(1.5);
    co_await shot(run, "03_deposits_zoomout.png");
    s.say("BUSTEST: скрин залежей при отъезде (03_deposits_zoomout.png); залежей в поле у фокуса: {}",
          s.deposits_near_focus());
    co_await seconds(1);

    show(s, point_beside(s.camera_focus(), 5'000'000, 1'500'000), 700);
    s.say("BUSTEST 10: камера уведена на ДРУГУЮ часть планеты через шину (там ДОЛЖНЫ быть залежи — планетарное поле)");
    co_await seconds(2.5);
    co_await shot(run, "04_deposits_faraway.png");
    if (s.deposits_near_focus() == 0) run.fail("на ДРУГОЙ части планеты НЕТ залежей (ресурсы не по всей планете)");
    s.say("BUSTEST: на ДРУГОЙ части планеты залежи ЕСТЬ ({} у фокуса; поле {} шт.) — ресурсы по всей планете",
          s.deposits_near_focus(), s.snapshot().deposits.size());
    co_await seconds(1);
}

// Gives the first of the new robots.
Task<RobotIndex> spawn_squad(Run& run) {
    Context& s = run.s;
    if (s.app.ui.hud_collapsed) {
        run.press(UiButton::HudToggle);
        s.say("BUSTEST 10.5: debug-блок HUD раскрыт через шину (кнопка «+1000» станет видна)");
        co_await seconds(1);
    }
    const usize before = s.snapshot().unit_pos.size();
    if (!s.press(UiButton::DebugSpawn)) run.fail("кнопки «+1000» нет в реестре UI (UiList)");
    s.say("BUSTEST 11: кнопка «+1000» нажата кликом (юнитов было {})", before);
    co_await world_ticks(45);
    const usize now = s.snapshot().unit_pos.size();
    if (now < before + SQUAD)
        run.fail(fmt::format("после «+1000» юнитов {} (было {}); State={}", now, before, s.ask(query::State{}).json));
    co_await shot(run, "05_spawn_1000.png");
    s.say("BUSTEST: отряд +1000 подтверждён через Query::State ({}→{}); скрин 05_spawn_1000.png", before, now);

    cmd::Select squad;
    for (usize robot = before; robot < now; ++robot) squad.ids.push_back(robot);
    s.push(std::move(squad));
    run.squad_goal = point_beside(s.camera_focus(), 300, 0);
    run.act(cmd::Move{run.squad_goal});
    s.say("BUSTEST 12: отряду 1000 дан приказ Move на 300 м (через шину)");
    co_return RobotIndex(before);
}

// The waits count the world's seconds, so a busy machine does not shorten the march. New robots also walk off by
// themselves, so only the way toward the goal counts.
Script march_squad(Run& run) {
    Context& s = run.s;
    const RobotIndex first = co_await spawn_squad(run);
    co_await world_ticks(60);
    const f64 far_m = s.unit_distance_to(run.squad_goal, first);
    co_await shot(run, "06_march_0.png");
    co_await extra_shot(run, "06_status_bubbles.png");
    s.say("BUSTEST: кадр марша 0 (06_march_0.png), позиция юнита #{} снята", first.value);
    for (const int frame : {1, 2}) {
        co_await world_ticks(60);
        const std::string name = fmt::format("06_march_{}.png", frame);
        co_await shot(run, name);
        s.say("BUSTEST: кадр марша {0} (06_march_{0}.png)", frame);
    }
    const f64 walked_m = far_m - s.unit_distance_to(run.squad_goal, first);
    if (walked_m < 13)
        run.fail(fmt::format("отряд НЕ марширует — юнит #{} прошёл {:.1f} м за ~4 с (ждали ≥13 при 5 м/с)", first.value,
                             walked_m));
    s.say("BUSTEST: марш подтверждён Query::UnitPose — юнит #{} прошёл {:.1f} м", first.value, walked_m);
    co_await seconds(1);
}

void press_play(Context& s) {
    const auto [width, height] = s.app.view.viewport;
    s.push(cmd::UiPress{UiButton::MenuPlay});
    s.say("BUSTEST 1: Play через шину (платформа: {}, {}x{})", width >= height ? "Landscape" : "Portrait", width,
          height);
}

bool press_exit(Context& s) {
    s.push(cmd::UiPress{UiButton::MenuExit});
    s.drain();
    return s.app.exit_status.has_value();
}

} // namespace

Script play_bus_game(Context& s, const BusGame& game) {
    Run run{s, game};
    co_await found_colony(run);
    co_await seconds(2);
    co_await tour_deposits(run);
    co_await march_squad(run);
    co_await open_menu_by_bus(s);
}

Script open_menu_by_bus(Context& s) {
    s.push(cmd::UiPress{UiButton::MenuOpen});
    s.say("BUSTEST 13: гамбургер (MenuOpen) через шину");
    co_await until([&] { return !s.is_playing(); });
    s.say("BUSTEST: вернулись в меню");
}

bool exit_by_bus(Context& s) {
    s.say("BUSTEST 14: Exit через шину");
    const bool ends = press_exit(s);
    s.say("BUSTEST_RESULT {}: сценарий (Play→найти вантрелу→камера 100м→скрин→выделить→ШТАБ→зелёное место→постройка→"
          "готово→ТУР ЗАЛЕЖЕЙ→кнопка +1000→Query::State→Move отряда→серия кадров марша→меню→Exit) {} ТОЛЬКО через шину",
          ends ? "OK" : "FAIL", ends ? "пройден" : "НЕ пройден");
    return ends;
}

// Both of the other switches play this game themselves.
Script bus_test(Context& s) {
    s.owes_verdict = !env::is_set("QORV_HQPERF") && !env::is_set("QORV_I18NTEST");
    if (!s.owes_verdict) co_return;
    const BusGame game;
    press_play(s);
    co_await play_bus_game(s, game);
    s.end(exit_by_bus(s) ? Verdict::Ok : Verdict::Fail);
}

Script hq_performance(Context& s) {
    if (env::is_set("QORV_I18NTEST")) co_return; // two stories cannot play one game
    const BusGame game;
    Run run{s, game};
    press_play(s);
    co_await found_colony(run);
    s.say("HQPERF {}: штаб подтверждён через BUS; начинаю 20 с покоя перед замером", s.value);
    const f64 rest_s = s.since_start_s();
    co_await until([&] { return s.since_start_s() >= rest_s + WARM_UP_S; });
    s.say("HQPERF {}: прогрев 20 с завершён; начинаю замер 30 с", s.value);
    const f64 start_s = s.since_start_s();
    u64 counted = 0;
    for (; s.since_start_s() < start_s + MEASURED_S; ++counted) co_await frames(1);
    const f64 elapsed_s = s.since_start_s() - start_s;
    s.say("HQPERF_RESULT label={} avg={:.1f} frames={} elapsed={:.3f} BUS_ONLY=1", s.value, f64(counted) / elapsed_s,
          counted, elapsed_s);

    s.push(cmd::UiPress{UiButton::MenuOpen});
    s.say("HQPERF: гамбургер MenuOpen нажат через BUS");
    co_await until([&] { return !s.is_playing(); });
    const bool ends = press_exit(s);
    s.end(ends ? Verdict::Ok : Verdict::Fail,
          fmt::format("HQPERF_EXIT {}: MenuExit нажат через BUS", ends ? "OK" : "FAIL"));
}

} // namespace vantrel::scenario
