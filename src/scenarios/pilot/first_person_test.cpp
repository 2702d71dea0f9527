// FPTEST: the first robot is selected, entered, driven for four seconds, fired and left again.
#include "app/app.h"
#include "app/pilot/pilot.h"
#include "app/world/world.h"
#include "scenarios/harness/context.h"

namespace vantrel::scenario {

Script first_person_test(Context& s) {
    constexpr f64 DRIVE_S = 4, LEAST_WAY_M = 5;
    const RobotIndex robot = 0;
    const ViewMode& mode = s.app.view.mode;

    s.say("FPTEST 1: Play через шину");
    co_await start_game(s);
    s.say("FPTEST: игра запущена");
    co_await seconds(1.5);
    s.push(cmd::Select{{robot}});
    s.say("FPTEST 2: выделена вантрела #0 (Select через шину)");
    const DVec3 start = s.ask(query::UnitPose{robot}).normal;
    co_await until([&] { return s.snapshot().selected && s.snapshot().selected->index == robot; }, 5,
                   "выделение не дошло до снимка");

    s.push(cmd::UiPress{UiButton::FirstPersonToggle});
    s.say("FPTEST 3: кнопка-«глаз» (вход в FP) через шину");
    co_await until([&] { return mode == ViewMode::FirstPerson && s.app.world->pilot->transit.progress >= 1; }, 5,
                   "FP не включился по кнопке");
    s.say("FPTEST: вход завершён (камера в голове юнита)");
    s.shot("01_fp_enter.png");

    for (const f64 end_s = s.played_s() + DRIVE_S; s.played_s() < end_s;) {
        s.push(cmd::AvatarCtl{robot, 1});
        co_await frames(1);
    }
    s.say("FPTEST 4: 4 с езды вперёд поданы (AvatarCtl через шину)");
    s.shot("02_fp_drive.png");
    const f64 way_m = s.unit_distance_to(start, robot);
    if (way_m < LEAST_WAY_M) s.fail("аватар не поехал (сдвиг {:.1f} м < 5 м)", way_m);
    s.say("FPTEST 5: аватар проехал {:.1f} м (Query::UnitPose)", way_m);

    s.push(cmd::AvatarFire{robot});
    s.say("FPTEST 6: AvatarFire подан (врагов рядом нет — холостой)");
    co_await seconds(0.5);
    s.push(cmd::UiPress{UiButton::FirstPersonToggle});
    s.say("FPTEST 7: повторная кнопка-«глаз» (выход из FP) через шину");
    co_await until([&] { return mode == ViewMode::Orbit; }, 5, "FP не выключился по кнопке");
    s.shot("03_fp_exit.png");
    s.pass("вход/движение/выстрел/выход через шину, кадры в {}", s.folder);
}

} // namespace vantrel::scenario
