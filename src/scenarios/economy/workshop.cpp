// QORV_WORKSHOPTEST plays a short game around the workshop: it sees both ports at work, looks at them through a
// robot's eyes, tours the colony and quits through the menu. Whatever fails, it still tries to quit that way.

#include "ai_commander/view.h"
#include "app/app.h"
#include "app/world/world.h"
#include "base/text.h"
#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/steps.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

// Leaves the story for its closing steps.
struct GiveUp {};

struct Visit {
    void complain(std::string_view what) {
        s.say("WORKSHOPTEST FAIL: {}", what);
        failed = true;
    }
    void press(UiButton button) {
        s.push(cmd::UiPress{button});
        s.drain();
    }
    void watch_from(DVec3 place, f64 altitude_m, f64 commander_altitude_m) {
        s.look_at(place, altitude_m);
        s.push(cmd::AiCameraLook{0, place, commander_altitude_m});
    }

    Context& s;
    bool failed = false;
};

Script expect(Visit& visit, Condition holds, f64 limit_s, const char* complaint) {
    const bool held = co_await comes_true(std::move(holds), limit_s);
    if (held) co_return;
    visit.complain(complaint);
    throw GiveUp{};
}

Script picture_after(Context& s, f64 delay_s, const char* file, const char* step) {
    co_await seconds(delay_s);
    s.say("WORKSHOPTEST {} через BUS: {} (ok=true)", step, s.shot(file));
    co_await picture_written();
}

bool workshop_shows(Context& s, bool AiVisibleBuilding::*flag) {
    const auto view = s.ask(query::AiScreen{0}).view;
    return view && std::ranges::any_of(view->buildings, [&](const AiVisibleBuilding& building) {
               return building.kind == BuildingKind::Fabricator && building.*flag;
           });
}

RobotIndex newest_unit_near(Context& s, DVec3 point) {
    RobotIndex newest;
    if (const auto view = s.ask(query::AiScreen{0}).view)
        for (const AiVisibleUnit& unit : view->units)
            if (unit.faction == 0 && is_within(unit.normal, point, 20) && (!newest || i32(unit.id) > newest.value))
                newest = unit.id;
    return newest;
}

f32 turn_toward(const Context& s, RobotIndex robot, DVec3 place) {
    const DVec3 up = s.snapshot().unit_pos[robot], ahead = s.snapshot().unit_heading[robot];
    const DVec3 wanted = tangent_toward(up, place);
    return f32(std::atan2(dot(cross(ahead, wanted), up), dot(ahead, wanted)));
}

Script watch_ports(Visit& visit, DVec3 workshop) {
    Context& s = visit.s;
    co_await expect(
        visit, [&] { return s.building_ready_near(workshop); }, 150, "цех не достроился за 150 с");
    visit.watch_from(workshop, 38, 120);
    s.say("WORKSHOPTEST 2: готовый цех подтверждён Query::BuildingNear; обе камеры наведены через BUS");
    co_await picture_after(s, 2.5, "00_workshop_ready.png", "3: общий кадр");

    co_await expect(
        visit, [&] { return workshop_shows(s, &AiVisibleBuilding::port_unload_transfer_active); }, 90,
        "входной порт не обслужил вантрелу за 90 с");
    s.say("WORKSHOPTEST 4: вантрела внутри входа и выгружает реголит — подтверждено AiScreen через BUS");
    co_await picture_after(s, 0.12, "01_input_transfer.png", "5: кадр входного порта");

    co_await expect(
        visit, [&] { return workshop_shows(s, &AiVisibleBuilding::port_load_transfer_active); }, 120,
        "выходной порт не обслужил вантрелу за 120 с");
    s.say("WORKSHOPTEST 6: вантрела внутри выхода и загружает металл — подтверждено AiScreen через BUS");
    co_await picture_after(s, 0.12, "02_output_transfer.png", "7: кадр выходного порта");
    co_await picture_after(s, 2, "03_workshop_result.png", "8: итоговый кадр");
}

Script inspect_on_foot(Visit& visit, DVec3 workshop, DVec3 heading) {
    Context& s = visit.s;
    const auto beside_queue = [&](f64 ahead_m) {
        return offset_on_sphere(workshop, heading, normalize(cross(workshop, heading)), angle_of_metres(ahead_m),
                                angle_of_metres(10));
    };
    const DVec3 birthplace = beside_queue(34), lookout = beside_queue(16);
    // A carrier who passes there before the inspector is born must not be taken for him.
    const i32 robots_before = i32(s.snapshot().unit_pos.size());
    s.push(cmd::AiCameraLook{0, birthplace, 120});
    s.push(cmd::DebugSpawn{birthplace, 1, 0});
    s.say("WORKSHOPTEST 9: BUS создал инспектора сбоку от очереди входного порта");
    RobotIndex inspector;
    const Condition is_born = [&] {
        inspector = newest_unit_near(s, birthplace);
        return inspector.value >= robots_before;
    };
    co_await expect(visit, is_born, 10, "инспектор не найден в видимом AiScreen");
    s.push(cmd::Select{{inspector}});
    s.push(cmd::Move{lookout});
    s.say("WORKSHOPTEST 10: инспектор #{} выделен и направлен к цеху через BUS", inspector.value);
    // Queries run ahead of the picture, and the eye button goes by the selection that is shown. If an obstacle lies on
    // the lookout, he stops beside it.
    const Condition has_arrived = [&] { return s.snapshot().selected && s.unit_distance_to(lookout, inspector) < 5; };
    co_await expect(visit, has_arrived, 30, "инспектор не дошёл к цеху за 30 с");
    s.say("WORKSHOPTEST 11: инспектор прибыл к боковой точке входа (Query::UnitPose)");

    visit.press(UiButton::FirstPersonToggle);
    s.say("WORKSHOPTEST 12: кнопка-«глаз» нажата через BUS");
    co_await seconds(1.5);
    co_await expect(
        visit, [&] { return s.app.view.mode == ViewMode::FirstPerson; }, 4.5, "режим от первого лица не включился");
    s.push(cmd::AvatarCtl{.id = inspector, .turn = turn_toward(s, inspector, workshop)});
    co_await picture_after(s, 0.7, "04_workshop_fp.png", "13: близкий FP-кадр");
    visit.press(UiButton::FirstPersonToggle);
    s.say("WORKSHOPTEST 14: выход из FP нажат через BUS");
    co_await expect(
        visit, [&] { return s.app.view.mode == ViewMode::Orbit; }, 6, "режим от первого лица не завершился");
}

Script tour_stop(Visit& visit, usize number, TestColony::Site site) {
    Context& s = visit.s;
    const std::string_view kind = name_of(site.kind);
    const f64 altitude_m = site.kind == BuildingKind::RoboFactory || site.kind == BuildingKind::Warehouse ? 68 : 54;
    visit.watch_from(site.place, altitude_m, altitude_m);
    const BuildingView* building = building_at(s, site.place);
    if (building && building->kind == site.kind && building->state == BuildingState::Operational) {
        s.push(cmd::SelectBuilding{index_of(s, building)});
        s.push(cmd::SelectDeposit{});
        s.push(cmd::ClearSelection{});
        s.say("WORKSHOPTEST TOUR {}: здание {} выбрано через BUS (idx={})", number + 1, kind,
              index_of(s, building).value);
    } else {
        visit.complain(fmt::format("{} не найдено для выбора через BUS", kind));
    }
    s.drain();
    s.say("WORKSHOPTEST TOUR {}: камера наведена на {} через BUS", number + 1, kind);

    co_await seconds(2.2);
    const reply::Building seen = s.ask(query::BuildingNear{site.place, 5});
    if (!seen.operational || seen.kind != objects::spec(*s.app.world->specs, site.kind).title)
        visit.complain(fmt::format("{} не подтверждён через BuildingNear", kind));
    const std::string path = s.shot(fmt::format("05_{:02}_{}.png", number, text::ascii_lower(kind)));
    s.say("WORKSHOPTEST TOUR {}: кадр {} через BUS: {} (ok=true)", number + 1, kind, path);
    co_await picture_written();
}

} // namespace

Script workshop(Context& s) {
    s.origin = {CommandOrigin::Replay};
    prepare_folder(s);
    s.say("WORKSHOPTEST 1: кнопка «Играть» нажата через BUS");
    co_await start_game(s);
    const TestColony colony = *s.colony;
    const DVec3 site = colony.site_of(BuildingKind::Fabricator);

    Visit visit{s};
    try {
        co_await watch_ports(visit, site);
        co_await inspect_on_foot(visit, site, colony.heading);
        for (usize stop = 0; stop < colony.plan.size(); ++stop) co_await tour_stop(visit, stop, colony.plan[stop]);
    } catch (GiveUp) {
    }

    s.push(cmd::UiPress{UiButton::MenuOpen});
    s.say("WORKSHOPTEST 15: игровое меню открыто через BUS");
    const bool in_menu = co_await comes_true([&] { return !s.is_playing(); }, 5);
    if (!in_menu) visit.complain("MenuOpen не перевёл игру в меню");
    visit.press(UiButton::MenuExit);
    const std::string story =
        fmt::format("постройка→две очереди→вход→выход→FP-осмотр→тур {} зданий→выход; BUS_ONLY=1", colony.plan.size());
    if (visit.failed || !s.app.exit_status) s.fail("{}", story);
    s.pass("{}", story);
}

} // namespace vantrel::scenario
