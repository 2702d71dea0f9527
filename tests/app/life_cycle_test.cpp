#include "app/commands/drain.h"
#include "app/event_handling.h"
#include "app/frame/frame.h"
#include "app/spectator/spectator.h"
#include "app/world/intake.h"
#include "app/world/life_cycle.h"
#include "base/log.h"
#include "bus/command.h"
#include "planet/builtin_relief.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <thread>

namespace vantrel {
namespace {

using namespace std::chrono_literals;

void start_on_flat_ground(App& app) { start_world(app, {.opponent = Opponent::None}, std::make_shared<Terrain>()); }

template <class Condition>
bool eventually(const Condition& holds) {
    for (int i = 0; i < 4000 && !holds(); ++i) std::this_thread::sleep_for(5ms);
    return holds();
}

u64 tick_of(const App& app) { return app.world->host.latest_snapshot()->tick; }

// Empty where the system does not list them.
std::vector<std::string> thread_names() {
    std::vector<std::string> names;
    std::error_code ignored;
    for (const auto& task : std::filesystem::directory_iterator("/proc/self/task", ignored))
        std::getline(std::ifstream(task.path() / "comm"), names.emplace_back());
    return names;
}

TEST(LifeCycle, FiftyWorldsLeaveNothingBehind) {
    log::set_default_level(log::Level::Warn);
    App app({.mode = GameMode::AiVsAi});
    const Status opened = open_display(app, WindowMode::Hidden);
    ASSERT_TRUE(opened) << to_string(opened.error());
    resize(app, {64, 40});
    const auto mars = *terrain::builtin_relief({});

    usize threads_after_first = 0;
    for (u64 round = 0; round < 50; ++round) {
        auto ground = round % 10 == 0 ? std::make_shared<Terrain>(*mars) : std::make_shared<Terrain>();
        const std::weak_ptr<Terrain> watched = ground;
        start_world(app, {.params = {.seed = round, .per_side = round % 2 * 20}, .mode = app.mode}, std::move(ground));
        // Some are left before their first frame, some while ground for a new view is being built.
        for (u64 frame = 0; frame < (round + 2) % 3; ++frame) {
            app.view.camera.set_altitude(frame ? 30'000 : 50);
            run_frame(app, steady_seconds());
            ASSERT_TRUE(app.world->host.worker());
        }
        unload_world(app);
        run_frame(app, steady_seconds());
        ASSERT_TRUE(eventually([&] { return watched.expired(); })) << "something keeps world " << round;
        if (round == 0) threads_after_first = thread_names().size();
    }
    EXPECT_TRUE(eventually([] { return std::ranges::count(thread_names(), "vantrel-sim") == 0; }));
    EXPECT_TRUE(eventually([&] { return thread_names().size() <= threads_after_first; }));
}

TEST(LifeCycle, CommandsReachTheWorldWhereverItIs) {
    App app;
    start_on_flat_ground(app);
    const auto spawn = [&app] {
        app.bus.push(cmd::DebugSpawn{app.world->start_point, 2, 0}, {});
        drain_bus(app);
    };
    spawn();
    EXPECT_EQ(app.world->host.latest_snapshot()->alive[0], 3u);
    hand_off_world(app);
    spawn();
    EXPECT_TRUE(eventually([&] { return app.world->host.latest_snapshot()->alive[0] == 5; }));
}

TEST(LifeCycle, RestoringTheWindowDoesNotEndTheMenusPause) {
    App app;
    start_on_flat_ground(app);
    run_frame(app, 0);
    app.ui.open.game_menu = true;
    for (const WindowEvent& happened : {WindowEvent{event::Minimised{}}, WindowEvent{event::Restored{}}}) {
        handle_event(app, happened);
        run_frame(app, 0);
    }
    std::this_thread::sleep_for(50ms); // for a step already under way
    const u64 paused_at = tick_of(app);
    std::this_thread::sleep_for(200ms);
    EXPECT_EQ(tick_of(app), paused_at);

    app.ui.open.game_menu = false;
    run_frame(app, 0);
    EXPECT_TRUE(eventually([&] { return tick_of(app) > paused_at; }));
}

TEST(LifeCycle, ANetworkMatchHasAMenuButNoPause) {
    App app;
    start_on_flat_ground(app);
    app.world->match.emplace();
    app.ui.open.game_menu = app.minimised = true;
    EXPECT_FALSE(is_game_running(app));
    EXPECT_FALSE(is_world_paused(app));
}

TEST(Intake, DepositsFollowTheCameraOnlyWhenItHasGoneFar) {
    struct Case {
        f64 from_altitude_m, altitude_m, moved_m;
        bool asks;
    };
    for (const Case c : {Case{100, 100, 1040, false},
                         {100, 100, 1060, true},
                         {30'000, 30'000, 20'900, false},
                         {30'000, 30'000, 21'100, true},
                         {1000, 1500, 0, false},
                         {1000, 1700, 0, true},
                         {1000, 590, 0, true}}) {
        OrbitCamera camera{.altitude_m = c.altitude_m};
        DepositArea area{point_on_ring(camera.focus, c.moved_m, 0), c.from_altitude_m};
        BusQueue bus;
        keep_deposits_near(area, camera, bus);
        keep_deposits_near(area, camera, bus);
        EXPECT_EQ(bus.pending.size(), usize{c.asks}) << c.altitude_m << " m up, " << c.moved_m << " m away";
    }
}

TEST(Intake, EachRefusalEachFreedRobotAndAWarAreToldOnce) {
    App app;
    start_on_flat_ground(app);
    const auto told = [&app](const SimSnapshot& snapshot) {
        Notice notice;
        take_in(*app.world, std::make_shared<SimSnapshot>(snapshot), notice);
        for (const Notice& news : std::exchange(app.world->news, {})) notice.text += news.text;
        return notice.text;
    };
    SimSnapshot snapshot = *app.world->snapshot;
    snapshot.last_refusal = {Refusal{7, "КРУТО"}, Refusal{9, "ЧУЖОЕ"}};
    EXPECT_EQ(told(snapshot), "СТРОЙКА ОТКЛОНЕНА: КРУТО");
    EXPECT_EQ(told(snapshot), "");
    snapshot.gave_up_count = {2, 8};
    EXPECT_EQ(told(snapshot), "СИСТЕМА РАЗЖАЛА ЗАСТРЯВШИХ ВАНТРЕЛ: 2");
    snapshot.gave_up_count = {5, 8};
    EXPECT_EQ(told(snapshot), "СИСТЕМА РАЗЖАЛА ЗАСТРЯВШИХ ВАНТРЕЛ: 3");
    snapshot.at_war = true;
    EXPECT_EQ(told(snapshot), "НАЧАЛАСЬ ВОЙНА");
    EXPECT_EQ(told(snapshot), "");
}

TEST(Spectator, GivesTheCameraToAWatcherWhoMovesIt) {
    App app;
    start_world(app, {.mode = GameMode::AiVsAi}, std::make_shared<Terrain>());
    const auto altitude_after_a_frame = [&] {
        app.clock.dt = 0.5f;
        spectate(*app.world->spectator, app);
        drain_bus(app);
        return app.view.camera.altitude_m;
    };
    const f64 at_first = altitude_after_a_frame();
    EXPECT_NE(altitude_after_a_frame(), at_first);
    app.bus.push(cmd::CameraZoom{1}, {CommandOrigin::Pc});
    drain_bus(app);
    const f64 left_at = app.view.camera.altitude_m;
    EXPECT_EQ(altitude_after_a_frame(), left_at);
}

// Whole frames of a game between computers, and a hand on the mouse.
struct Demo {
    Demo() {
        app.stepped = true;
        start_world(app, {.mode = GameMode::AiVsAi}, std::make_shared<Terrain>());
        for (int i = 0; i < 3; ++i) play({});
    }

    void play(const std::vector<WindowEvent>& events) {
        for (const WindowEvent& happened : events) handle_event(app, happened);
        run_frame(app, now_s += 0.05);
    }

    DVec3 ground_at(Vec2 pixel) const {
        const DVec2 ndc{pixel.x / 640 - 1, 1 - pixel.y / 400};
        return *app.view.camera.pick_ground(app.view.aspect(), ndc, app.world->terrain());
    }

    App app;
    f64 now_s = 0;
};

TEST(Spectator, TheFirstDragTakesTheMapAlong) {
    const Vec2 from{500, 400}, to{700, 300};
    const event::MouseButton press{.pixel = from}, release{.pressed = false, .pixel = to};
    const event::CursorMoved start{from}, move{to};
    using Events = std::vector<WindowEvent>;
    for (const auto& [before, events] : {std::pair{Events{}, Events{press, move, release}},
                                         {{press}, {start, move}},
                                         {{press, event::Wheel{0}}, {move}}}) {
        Demo demo;
        for (const WindowEvent& happened : before) demo.play({happened});
        const DVec3 grabbed = demo.ground_at(from);
        demo.play(events);
        EXPECT_LT(distance_m(demo.ground_at(to), grabbed), 0.1) << events.size();
    }
}

TEST(Spectator, TheFirstNotchZoomsAndAProgramMayStillMoveTheCamera) {
    Demo demo;
    const OrbitCamera& camera = demo.app.view.camera;
    const f64 altitude_m = camera.altitude_m;
    demo.play({event::Wheel{-1}});
    EXPECT_GT(camera.target_altitude_m, 1.1 * altitude_m);

    const DVec3 place = point_on_ring(camera.focus, 500, 0);
    demo.app.bus.push(cmd::CameraFocus{place}, {CommandOrigin::Remote, 1});
    demo.play({});
    EXPECT_LT(distance_m(camera.focus, place), 0.1);
}

} // namespace
} // namespace vantrel
