// QORV_FACTORYWATCH orders one robot in whatever game is being played. The factory's bar must grow, and the robot must
// be born inside and walk out, not jump.

#include "app/app.h"
#include "app/world/world.h"
#include "scenarios/harness/steps.h"
#include "simulation/world/buildings.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

constexpr f64 LEAST_EXIT_S = 0.4;
constexpr u32 SHOTS_WITHOUT_BIRTH = 45, SHOTS_AFTER_BIRTH = 10;

struct Birth {
    u32 unit = 0, shots = 0;
    f64 at_s = 0, distance_m = 0, farthest_m = 0;
    std::optional<f64> exit_s;
};

struct Factory {
    DVec3 place;
    f64 radius_m = 0;
    usize robots_before = 0;
    std::vector<f32> bar;
    std::optional<Birth> birth;
};

void order_robot(Context& s, DVec3 place) {
    simulation::DoorAndRally way{place, place};
    if (const BuildingView* view = building_at(s, place))
        way = simulation::door_and_rally(*s.app.world->specs,
                                         {.kind = view->kind, .normal = view->pos, .heading = view->heading});
    s.push(cmd::QueueVantrel{0, way.door, way.rally});
    s.drain();
    s.say("FACTORYWATCH: заказана 1 вантрела");
}

void note_frame(Context& s, Factory& factory) {
    const SimSnapshot& world = s.snapshot();
    if (const BuildingView* view = building_at(s, factory.place); view && view->fill >= 0)
        factory.bar.push_back(view->fill);
    // By the world's clock: slow frames must not make a walk look like a jump.
    const f64 now_s = f64(world.tick) * TICK_DT;
    if (const std::vector<u32> robots = live_units(s); !factory.birth && robots.size() > factory.robots_before) {
        factory.birth = {robots.back(), s.shots, now_s, distance_m(world.unit_pos[robots.back()], factory.place)};
        s.say("FACTORYWATCH: РОДИЛАСЬ вантрела #{} в {:.1f} м от центра фабрики (корпус {:.1f} м)", robots.back(),
              factory.birth->distance_m, factory.radius_m);
    }
    if (!factory.birth || factory.birth->unit >= world.unit_pos.size()) return;
    Birth& birth = *factory.birth;
    const f64 away_m = distance_m(world.unit_pos[birth.unit], factory.place);
    birth.farthest_m = max(birth.farthest_m, away_m);
    if (away_m > factory.radius_m && !birth.exit_s) birth.exit_s = now_s - birth.at_s;
}

[[noreturn]] void judge(Context& s, const Factory& factory) {
    const Birth birth = factory.birth.value_or(Birth{});
    const usize rises = count_rises(factory.bar);
    const f32 peak = factory.bar.empty() ? 0 : std::ranges::max(factory.bar);
    const bool in_gate = factory.birth && birth.distance_m <= factory.radius_m;
    const bool walked_out = factory.birth && birth.farthest_m > birth.distance_m + 2;
    const bool smooth = birth.exit_s >= LEAST_EXIT_S;
    const bool passed = in_gate && walked_out && smooth && rises > 2 && peak > 0.05f;
    s.end(
        passed ? Verdict::Ok : Verdict::Fail,
        fmt::format("FACTORYWATCH_RESULT {}: полоса росла {} раз (максимум {:.2f}), рождение в {} (корпус {:.1f} м) — "
                    "{}, отход наружу до {:.1f} м — {}\nFACTORYWATCH: выход из корпуса занял {:.2f} с — {}",
                    passed ? "OK" : "FAIL", rises, peak,
                    factory.birth ? fmt::format("{:.1f} м", birth.distance_m) : "не случилось", factory.radius_m,
                    in_gate ? "В ВОРОТАХ" : "СНАРУЖИ", birth.farthest_m, walked_out ? "вышла" : "не вышла",
                    birth.exit_s.value_or(0), smooth ? "плавно" : "РЫВОК"));
}

} // namespace

Script factory_watch(Context& s) {
    constexpr BuildingKind KIND = BuildingKind::RoboFactory;
    s.origin = {CommandOrigin::Replay};
    co_await until([&] { return s.is_playing() && finished_building(s, KIND); });
    Factory factory{finished_building(s, KIND)->pos, objects::spec(*s.app.world->specs, KIND).radius,
                    live_units(s).size()};
    show(s, factory.place, 55);
    s.say("FACTORYWATCH: фабрика найдена (радиус {:.1f} м), вантрел у стороны {}", factory.radius_m,
          factory.robots_before);
    co_await seconds(1.5);
    factory.robots_before = live_units(s).size(); // one who was born meanwhile is outside already
    order_robot(s, factory.place);

    const auto watch = s.watch([&] { note_frame(s, factory); });
    while (s.shots < (factory.birth ? factory.birth->shots + SHOTS_AFTER_BIRTH : SHOTS_WITHOUT_BIRTH)) {
        co_await seconds(2);
        s.shot(fmt::format("fw_{:02}.png", s.shots++));
    }
    judge(s, factory);
}

} // namespace vantrel::scenario
