// QORV_MARCHTEST makes three thousand robots with the debug button and films their march over open ground, or with
// the value "base" through the enemy's base.

#include "scenarios/march.h"

#include "app/app.h"
#include "app/world/world.h"
#include "scenarios/harness/steps.h"

namespace vantrel::scenario {
namespace {

constexpr f64 LEAST_PACE = 1; // m/s, of an army that gives way to itself

struct Route {
    DVec3 from, to;
};

// A negative distance leads away from the other place.
DVec3 step_toward(DVec3 place, DVec3 other, f64 metres) {
    return great_circle_step(place, tangent_toward(place, other), angle_of_metres(metres));
}

Route over_open_ground(DVec3 start, std::optional<DVec3> enemy) {
    const DVec3 from = enemy ? step_toward(start, *enemy, -500) : point_beside(start, 500, 0);
    return {from, step_toward(from, start, -1000)};
}

DVec3 middle_of_army(const Context& s) {
    DVec3 sum;
    for (const u32 unit : live_units(s)) sum += s.snapshot().unit_pos[unit];
    return normalize_or(sum, s.camera_focus());
}

} // namespace

Script raise_army(Context& s, int thousands) {
    if (s.app.ui.hud_collapsed) s.push(cmd::UiPress{UiButton::HudToggle});
    for (int click = 1; click <= thousands; ++click) {
        co_await seconds(click == 1 ? 1.5 : 3);
        co_await until([&] { return s.press(UiButton::DebugSpawn); });
        s.say("{}: клик «+1000» #{} (юнитов было {})", s.tag, click, s.snapshot().unit_pos.size());
    }
    co_await seconds(2);
}

Script march(Context& s) {
    const bool through_base = s.value == "base";
    co_await seconds(0.5);
    s.say("MARCHTEST: Play через шину");
    co_await start_game(s);
    if (const auto error = make_folder(s)) s.fail("папка кадров {}: {}", s.folder, *error);
    const DVec3 start = s.camera_focus();
    const std::optional<DVec3> enemy = s.app.world->opponent_start;
    if (through_base && !enemy) s.fail("вражеской базы нет (убери QORV_NOENEMY)");
    const Route route = through_base ? Route{step_toward(*enemy, start, 400), step_toward(*enemy, start, -400)}
                                     : over_open_ground(start, enemy);
    s.look_at(route.from, 600);
    s.say("MARCHTEST: режим {}, камера на точку спавна", through_base ? "СКВОЗЬ БАЗУ" : "ОТКРЫТАЯ МЕСТНОСТЬ");
    co_await raise_army(s, 3);

    const std::vector<u32> army = live_units(s);
    s.push(cmd::FactionStance{1, false});
    s.push(cmd::Select{cmd::RobotList(army.begin(), army.end())});
    s.push(cmd::Move{route.to});
    if (through_base) s.look_at(*enemy, 650);
    s.say("MARCHTEST: {} вантрел, Move {}; кадр каждые 2.5 с", army.size(),
          through_base ? "СКВОЗЬ базу" : "на дальнюю точку");

    const f64 far_m = distance_m(middle_of_army(s), route.to);
    const u64 ordered_at = s.tick();
    const int pictures = through_base ? 26 : 18;
    for (int taken = 0; taken < pictures; ++taken) {
        co_await seconds(2.5);
        if (!through_base) s.push(cmd::CameraFocus{middle_of_army(s)});
        s.shot(fmt::format("march_{}_{:02}.png", through_base ? "base" : "open", taken));
    }
    // New robots also walk off by themselves, so only the way toward the goal counts.
    const f64 marched_m = far_m - distance_m(middle_of_army(s), route.to);
    if (marched_m < LEAST_PACE * f64(s.tick() - ordered_at) * TICK_DT)
        s.fail("армия не идёт к цели: {:.0f} м за {} тиков", marched_m, s.tick() - ordered_at);
    s.pass("{} кадров ({}) в {}", pictures, through_base ? "сквозь базу" : "открытая местность", s.folder);
}

} // namespace vantrel::scenario
