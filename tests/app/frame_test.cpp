#include "app/event_handling.h"
#include "app/frame/frame.h"
#include "app/world/life_cycle.h"
#include "base/files.h"
#include "base/log.h"
#include "base/random.h"
#include "bus/command.h"
#include "planet/image.h"
#include "scenarios/shot/capture.h"
#include "support/paths.h"
#include "support/scoped_env.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

RgbImage read_picture(const std::filesystem::path& path) { return *image::decode_rgb(*files::read(path)); }

class Frames : public testing::Test {
protected:
    void SetUp() override {
        const Status opened = open_display(app, WindowMode::Hidden);
        ASSERT_TRUE(opened) << to_string(opened.error());
        handle_event(app, event::Resized{{96, 64}});
        start_world(app, {.opponent = Opponent::None}, std::make_shared<Terrain>());
    }

    App app;
    test::TempDir folder;
};

TEST_F(Frames, AScreenshotSaysWhereItWasTaken) {
    app.screenshot = {files::to_utf8(folder.path / "new" / "снимок.png")};
    run_frame(app, steady_seconds());
    EXPECT_EQ(read_picture(folder.path / "new" / "снимок.png").width, 96u);
    const std::string json = *files::read_text(folder.path / "new" / "снимок.png.json");
    EXPECT_NE(json.find(R"(,"lon":19.97297,"lat":15.00732,"altitude_m":50.0,"tick":)"), json.npos) << json;
    EXPECT_TRUE(app.notice.text.starts_with("СКРИНШОТ: "));
}

TEST_F(Frames, AFailedScreenshotIsLoggedAndNotTriedAgain) {
    app.screenshot = {files::to_utf8(folder.path / "picture.txt")};
    const log::Capture lines;
    run_frame(app, steady_seconds());
    EXPECT_TRUE(lines.contains("скриншот не сохранён"));
    EXPECT_EQ(app.notice.text, "СКРИНШОТ НЕ СОХРАНЁН");
    EXPECT_FALSE(app.screenshot);
    EXPECT_TRUE(std::filesystem::is_empty(folder.path));
}

TEST_F(Frames, SkyAndGroundOfACaptureFollowTheTimeOfDay) {
    const test::ScopedEnv horizon("QORV_SKYCAM", "0,0");
    const auto capture_at = [this](f64 time_of_day) {
        app.switches.time_of_day = time_of_day;
        EXPECT_TRUE(capture_shot(app, folder.path / "shot.png"));
        return read_picture(folder.path / "shot.png");
    };
    const RgbImage day = capture_at(0.5), night = capture_at(0);
    for (const usize row : {4, 60}) EXPECT_GT(day.pixel(20, row)[0], 2 * night.pixel(20, row)[0]) << row;
}

TEST_F(Frames, TheMenusSkyTurnsWithOrWithoutAWorld) {
    const auto picture = [this] {
        app.screenshot = {files::to_utf8(folder.path / "menu.png")};
        run_frame(app, 0);
        return read_picture(folder.path / "menu.png").samples;
    };
    app.hooks.after_layout = [](App& laid_out) { laid_out.menu.instances.clear(); }; // the sky alone
    app.ui.open.game_menu = true;
    const auto over_world = picture();
    unload_world(app);
    EXPECT_EQ(picture(), over_world);
    app.clock.menu_s = 50;
    EXPECT_NE(picture(), over_world);
    EXPECT_FALSE(std::filesystem::exists(folder.path / "menu.png.json"));
}

TEST_F(Frames, AWorldThatStartsAfterTheLayoutCanBeDrawn) {
    unload_world(app);
    app.hooks.after_layout = [](App& late) {
        start_world(late, {.params = {.per_side = 9}}, std::make_shared<Terrain>());
    };
    run_frame(app, 0);
    EXPECT_EQ(app.world->motion.poses.from_eye.size(), app.world->snapshot->unit_pos.size());
}

TEST(Thinking, NeedsNoDisplayAndCallsEachHookOnceInEveryFrame) {
    App app;
    std::string calls;
    app.hooks.before_drain = [&calls](App&) { calls += 'd'; };
    app.hooks.after_layout = [&calls](App&) { calls += 'l'; };
    app.hooks.after_present = [&calls](App&) { calls += 'p'; };
    run_frame(app, 0.05);
    start_world(app, {.opponent = Opponent::None}, std::make_shared<Terrain>());
    handle_event(app, event::MouseButton{event::MouseButton::Secondary, true, {100, 100}});
    handle_event(app, event::CursorMoved{{400, 300}});
    app.minimised = true;
    run_frame(app, 0.1);
    EXPECT_EQ(calls, "dlpdlp");
    EXPECT_FLOAT_EQ(app.clock.menu_s, 0.05f);
    EXPECT_FALSE(app.menu.instances.empty()) << "the box that is being dragged";
}

WindowEvent random_event(Pcg& rng) {
    const auto below = [&rng](u32 count) { return u32(next_fraction(rng) * f32(count)); };
    const Vec2 pixel{f32(below(136)) - 20, f32(below(104)) - 20};
    switch (below(8)) {
    case 0: return event::Wheel{f32(below(41)) - 22};
    case 1: return event::Resized{below(4) == 0 ? PixelSize{below(3), below(3)} : PixelSize{96, 64}};
    case 2: return event::Touch{event::Touch::Phase(below(3)), below(3), pixel, steady_seconds()};
    case 3:
    case 4: return event::MouseButton{event::MouseButton::Which(below(2)), below(2) == 0, pixel};
    default: return event::CursorMoved{pixel};
    }
}

// Meant for the sanitizers and the driver's own checks, which end the test at the first fault.
TEST_F(Frames, SurviveRandomInputOverABattleFromPoleToPole) {
    unload_world(app);
    ASSERT_TRUE(start_world(app, {.params = {.per_side = 40}, .mass_rally = true}));
    const DVec3 places[] = {app.world->start_point, {0, 1, 0}, {0, 0, -1}, {0, -1, 0}};
    Pcg rng = world_rng(1);
    for (usize frame = 0; frame < 80; ++frame) {
        if (frame % 10 == 0) app.view.camera.set_focus(places[frame / 10 % 4]);
        if (frame % 5 == 0) app.view.camera.set_altitude(15 * std::pow(5.0, f64(frame / 5 % 10)));
        if (frame % 7 == 0) app.bus.push(cmd::BuildBegin{BuildingKind::MainBase}, {CommandOrigin::Pc});
        for (int i = 0; i < 30; ++i) handle_event(app, random_event(rng));
        run_frame(app, steady_seconds());
        const OrbitCamera& camera = app.view.camera;
        ASSERT_NEAR(length(camera.focus), 1, 1e-9) << frame;
        ASSERT_NEAR(length(camera.view(app.view.aspect()).up), 1, 1e-9) << frame;
        ASSERT_GT(length(camera.eye()), PLANET_RADIUS_M + camera.ground_m) << frame;
    }
}

TEST(FrameClock, TellsTheTrueRateOfFramesThatTheGameTakesForShorterOnes) {
    FrameClock clock;
    for (const f64 now_s : {1.0, 1.25, 1.5}) clock.begin_frame(now_s);
    EXPECT_FLOAT_EQ(clock.dt, 0.1f);
    EXPECT_FLOAT_EQ(clock.rate_now, 4);
}

TEST(FrameStats, TheProfileListsTheSlowestStageFirst) {
    FrameStats stats;
    const log::Capture lines;
    const ProfileSample frame[] = {{"bars", 0.5f}, {"lights", 0.01f}, {"units", 2}};
    for (const f64 now_s : {10.0, 10.5, 11.0, 11.5}) {
        add_profile(stats, frame);
        count_frame(stats, now_s, {}, {}, 50);
    }
    ASSERT_EQ(lines.lines.size(), 2u);
    EXPECT_TRUE(lines.contains("FRAMEPROF fps 2.0 сумма 2.51 мс: units 2.00 | bars 0.50"));
}

// Sixty frames a second of a robot that walks a metre in each tick, and of a hopper that climbs two.
struct WalkingRobot {
    f64 draw_next(u64 tick, f64 jump_m = 0) {
        snapshot.tick = tick;
        snapshot.unit_pos = {point_on_ring(start, f64(tick) + jump_m, 0)};
        snapshot.unit_heading = {tangent_basis(start).first};
        snapshot.ground_height = {0};
        snapshot.unit_phase = {0};
        snapshot.hoppers = {{.pos = start, .altitude_m = 2 * f64(tick)}};
        now_s += 1.0 / 60;
        move_robots(motion, snapshot, now_s, TICKS_BEHIND);
        return distance_m(start, motion.poses.position[0]);
    }

    DVec3 start = OrbitCamera{}.focus;
    SimSnapshot snapshot;
    RobotMotion motion;
    f64 now_s = 5000;
};

TEST(RobotMotion, RobotsWalkEvenlyHoweverTheTicksCome) {
    struct Case {
        const char* ticks;
        u64 (*at_frame)(u64 frame);
        f64 pace; // in a frame
    };
    const Case cases[] = {
        {"in time", [](u64 frame) { return frame / 2; }, 0.5},
        {"late by two, once in a third of a second",
         [](u64 frame) { return frame / 2 - (frame % 20 < 4 ? frame % 20 / 2 + 1 : 0); }, 0.5},
        {"half as often as they should", [](u64 frame) { return frame / 4; }, 0.25},
    };
    for (const Case& ticks : cases) {
        WalkingRobot robot;
        f64 last_m = 0;
        for (u64 frame = 200; frame < 1400; ++frame) {
            const f64 drawn_m = robot.draw_next(ticks.at_frame(frame));
            const f64 step_m = drawn_m - std::exchange(last_m, drawn_m);
            if (frame < 800) continue;
            EXPECT_NEAR(step_m, ticks.pace, 0.2 * ticks.pace) << ticks.ticks << ' ' << frame;
        }
    }
}

TEST(RobotMotion, ATickWithoutAStepDoesNotShow) {
    WalkingRobot robot;
    f64 last_m = 0;
    for (u64 frame = 200; frame < 800; ++frame) {
        const u64 tick = frame / 2, missed_steps = tick / 10;
        const f64 drawn_m = robot.draw_next(tick, -f64(missed_steps));
        const f64 step_m = drawn_m - std::exchange(last_m, drawn_m);
        if (frame < 400) continue;
        EXPECT_GT(step_m, 0.2) << frame;
    }
}

TEST(RobotMotion, WhoGetsOffAHopperIsNeverShownWhereHeBoardedIt) {
    for (const f64 flown_m : {5.0, 1500.0}) {
        WalkingRobot robot;
        robot.snapshot.unit_state = {UnitState::Dead};
        for (u64 frame = 200; frame < 400; ++frame) robot.draw_next(frame / 2, -f64(frame / 2));
        robot.snapshot.unit_state = {UnitState::Walking};
        f64 last_m = flown_m;
        for (u64 frame = 400; frame < 420; ++frame) {
            const f64 drawn_m = robot.draw_next(frame / 2, flown_m - 200);
            EXPECT_GT(drawn_m, last_m - 0.001) << frame;
            EXPECT_LT(drawn_m, last_m + 0.7) << frame;
            last_m = drawn_m;
        }
    }
}

TEST(RobotMotion, TheLastTickOfAPauseIsShownAndAHopperLeftAtOnce) {
    WalkingRobot robot;
    for (u64 frame = 200; frame < 400; ++frame) robot.draw_next(frame / 2);
    EXPECT_NEAR(robot.motion.poses.hoppers[0].altitude_m, 2 * robot.motion.shown_tick, 0.02);
    for (int frame = 0; frame < 60; ++frame) robot.draw_next(199);
    EXPECT_NEAR(robot.draw_next(199), 199, 0.25);
    EXPECT_NEAR(robot.draw_next(200, 5000), 5200, 0.25);
}

} // namespace
} // namespace vantrel
