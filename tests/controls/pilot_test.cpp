#include "app/frame/frame.h"
#include "app/pilot/pilot.h"
#include "app/world/life_cycle.h"
#include "player.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::test {
namespace {

// Plays whole frames at 144 a second, over a world that ticks 30 times a second.
class Pilots : public Player {
protected:
    Pilots() {
        app.stepped = true;
        app.hooks.before_drain = [this](App&) {
            for (const BusCommand& pushed : app.bus.pending) sent.push_back(to_text(pushed.command));
        };
    }

    void run(
        f64 seconds, const std::function<void()>& each_frame = [] {}) {
        for (const f64 end_s = app.clock.now_s + seconds; app.clock.now_s < end_s && !HasFailure(); each_frame())
            run_frame(app, app.clock.now_s + 1.0 / 144);
    }
    void press(UiButton button) { order(cmd::UiPress{button}); }
    void key(KeyCode code, bool pressed = true) { play({event::Key{code, pressed}}); }
    void hold(KeyCode code, f64 seconds) {
        key(code);
        run(seconds);
        key(code, false);
        run(0.3);
    }
    usize count_sent(std::string_view name) const {
        return usize(std::ranges::count_if(sent, [&](const std::string& line) { return line.starts_with(name); }));
    }

    void enter_robot() {
        order(cmd::Select{{add_robot(sim(), at(0, 0))}});
        run(0.2);
        press(UiButton::FirstPersonToggle);
        run(1.5);
        sent.clear();
    }
    void enter_cockpit() {
        add_building(sim(), BuildingKind::LandingPad, at(0, 0));
        run(0.2);
        press(UiButton::PadCockpit);
        run(1.5);
    }
    void start_intro() {
        app.world.reset();
        start_world(app, WorldSetup{}, std::make_shared<Terrain>());
    }

    const SimSnapshot& seen() const { return *app.world->snapshot; }
    const HopperView& hopper() const { return seen().hoppers.front(); }
    View view() const { return app.view.camera.view(1); }
    bool is_back() const { return app.view.mode == ViewMode::Orbit && !app.view.camera.pose && !wants_pointer(app); }

    Lines sent;
};

TEST_F(Pilots, HoldingAKeySendsTwoOrders) {
    enter_robot();
    hold(KeyCode::W, 2);
    EXPECT_EQ(count_sent("AvatarCtl"), 2u);
    EXPECT_NEAR(distance_m(seen().unit_pos[0], at(0, 0)), 10, 0.5);
    EXPECT_NEAR(length(view().eye) - PLANET_RADIUS_M, 1.1, 0.03);

    key(KeyCode::Escape);
    run(1.1);
    EXPECT_TRUE(is_back());
    EXPECT_LT(distance_m(app.view.camera.focus, seen().unit_pos[0]), 0.1);
    EXPECT_EQ(app.view.camera.altitude_m, 400);
}

TEST_F(Pilots, BadNewsIsRedInASeatToo) {
    enter_robot();
    const auto is_red = [&] {
        run(0.1);
        const Rgba letters = app.menu.instances.back().colour;
        return letters.r > letters.g;
    };
    app.world->news.push_back({"NOT SAVED", 3});
    EXPECT_TRUE(is_red());
    app.notice.confirm("SAVED");
    EXPECT_FALSE(is_red());
}

TEST_F(Pilots, TheEyeGlidesBetweenTicksAndTurnsWithTheMouseAtOnce) {
    enter_robot();
    key(KeyCode::W);
    run(1);
    View last = view();
    run(1, [&] {
        EXPECT_NEAR(distance_m(normalize(last.eye), normalize(view().eye)), 5.0 / 144, 0.01);
        last = view();
    });
    for (int frame = 0; frame < 100; ++frame) {
        play({event::CursorMoved{{}, {4, 0}}});
        run(0.001);
        EXPECT_NEAR(dot(view().forward, last.right), 0.01, 1e-4);
        last = view();
    }
    run(1);
    EXPECT_GT(dot(view().forward, last.forward), 0.99999) << "the world has come to the same heading";
}

TEST_F(Pilots, ADoorOpensForTheDrivenRobotAndOnlyThatDoor) {
    add_building(sim(), BuildingKind::RoboFactory, at(0, 0));
    const DVec3 out = sim().buildings[0].heading;
    const RobotIndex robot = add_robot(sim(), great_circle_step(at(0, 0), out, angle_of_metres(20)));
    sim().unit_heading[robot] = -out;
    order(cmd::Select{{robot}});
    run(0.2);
    press(UiButton::FirstPersonToggle);
    run(1.5);
    const Doors& doors = app.world->buildings.list[0].doors;
    EXPECT_EQ(doors.load_gate, 0);
    hold(KeyCode::W, 2.5);
    EXPECT_EQ(std::pair(doors.load_gate, doors.unload_gate), std::pair(1.0f, 0.0f));
}

TEST_F(Pilots, NoRobotDrivesOnByItself) {
    enter_robot();
    const std::function<void()> INTERRUPTIONS[] = {
        [&] { play({event::FocusLost{}}); },
        [&] { play({event::Minimised{}}), run(0.2), play({event::Restored{}}); },
        [&] {
            press(UiButton::MenuOpen), run(0.2);
            EXPECT_FALSE(wants_pointer(app));
            press(UiButton::GameResume);
        },
    };
    for (const auto& interrupt : INTERRUPTIONS) {
        key(KeyCode::W);
        run(0.5);
        ASSERT_EQ(seen().unit_state[0], UnitState::Walking);
        interrupt();
        run(0.3);
        EXPECT_EQ(seen().unit_state[0], UnitState::Idle);
    }
}

TEST_F(Pilots, ARobotThatDiesGivesTheViewBack) {
    sim().unit_health[add_robot(sim(), at(0, 0))] = 1;
    order(cmd::Select{{RobotIndex{0}}});
    run(0.2);
    press(UiButton::FirstPersonToggle);
    run(1.5);
    ASSERT_TRUE(wants_pointer(app));
    order(cmd::DebugSpawn{at(12, 0), 5, 1});
    order(cmd::FactionStance{1, true});
    order(cmd::DeclareWar{1});
    run(10);
    ASSERT_EQ(seen().unit_state[0], UnitState::Dead);
    EXPECT_TRUE(is_back());
}

TEST_F(Pilots, ADecidedGameGivesTheViewBackToShowItsResult) {
    enter_robot();
    ASSERT_TRUE(wants_pointer(app));
    app.world->referee.watch(0, {1, 1});
    app.world->referee.watch(1, {1, 0});
    run(1.2);
    EXPECT_TRUE(is_back());
    press(UiButton::FirstPersonToggle);
    run(0.1);
    EXPECT_TRUE(is_back());
}

TEST_F(Pilots, AFingerOnTheLeftDrivesAndOneOnTheRightLooks) {
    using Touch = event::Touch;
    enter_robot();
    const View before = view();
    play({Touch{Touch::Started, 1, {300, 500}}, Touch{Touch::Moved, 1, {300, 450}},
          Touch{Touch::Started, 2, {900, 400}}, Touch{Touch::Moved, 2, {964, 400}}});
    run(1);
    EXPECT_EQ(seen().unit_state[0], UnitState::Walking);
    EXPECT_NEAR(dot(view().forward, before.right), std::sin(0.25), 1e-3);
    play({Touch{Touch::Ended, 1, {300, 450}}});
    run(0.3);
    EXPECT_EQ(seen().unit_state[0], UnitState::Idle);
}

TEST_F(Pilots, FollowingKeepsTheSelectionInTheMiddleUntilTheCameraClimbs) {
    order(cmd::Select{{add_robot(sim(), at(0, 0))}});
    order(cmd::Move{at(50, 0)});
    press(UiButton::FollowToggle);
    run(4);
    EXPECT_GT(distance_m(app.view.camera.focus, at(0, 0)), 10);
    EXPECT_LT(distance_m(app.view.camera.focus, app.world->motion.poses.position[0]), 1e-3);
    order(cmd::CameraSetAltitude{601});
    run(0.1);
    EXPECT_FALSE(app.ui.follow_selection);
}

TEST_F(Pilots, TheCockpitNeedsAHopperThatStandsAndHasFuel) {
    add_building(sim(), BuildingKind::LandingPad, at(0, 0));
    for (const auto& [state, fuel_kg, notice] : {std::tuple(HopperState::Flying, 900.0f, "ХОППЕР В ПОЛЕТЕ"),
                                                 {HopperState::Ready, 1.0f, "БАК ПУСТ - КАБИНА НЕДОСТУПНА"}}) {
        sim().hoppers[0].state = state;
        sim().hoppers[0].fuel_kg = fuel_kg;
        catch_up();
        press(UiButton::PadCockpit);
        EXPECT_EQ(app.notice.text, notice);
        EXPECT_TRUE(is_back());
    }
}

TEST_F(Pilots, EachCameraLooksWhereItsNameSays) {
    enter_cockpit();
    const View nose = view();
    const std::pair<KeyCode, DVec3> CAMERAS[] = {{KeyCode::Digit2, nose.right},
                                                 {KeyCode::Digit3, -nose.forward},
                                                 {KeyCode::Digit4, -nose.right},
                                                 {KeyCode::Digit5, -nose.up}};
    for (const auto& [code, way] : CAMERAS) {
        hold(code, 0.01);
        EXPECT_GT(dot(view().forward, way), 0.98) << int(code);
    }
}

TEST_F(Pilots, TheAutomaticHorizonLevelsTheNoseAndDoesNotSwingPast) {
    enter_cockpit();
    hold(KeyCode::W, 2);
    EXPECT_EQ(hopper().throttle, 1);
    key(KeyCode::T);
    run(3, [&] { ASSERT_GT(hopper().pitch, -1e-3); });
    EXPECT_NEAR(hopper().pitch, 0, 1e-3);
    EXPECT_TRUE(app.world->pilot->in<CockpitSeat>()->auto_trim);
    hold(KeyCode::R, 0.5);
    run(1);
    EXPECT_NEAR(hopper().pitch, 0.36, 0.01);
}

TEST_F(Pilots, LeavingWithTheNoseLoweredOnThePadWrecksNothing) {
    enter_cockpit();
    hold(KeyCode::T, 3);
    ASSERT_NEAR(hopper().pitch, 0, 0.01);
    hold(KeyCode::Escape, 2);
    EXPECT_EQ(hopper().state, HopperState::Ready);
}

TEST_F(Pilots, ACrashGivesTheViewBack) {
    enter_cockpit();
    hold(KeyCode::W, 3);
    hold(KeyCode::F, 4);
    run(30);
    ASSERT_EQ(hopper().state, HopperState::Crashed);
    EXPECT_TRUE(is_back());
}

TEST_F(Pilots, TouchKeysAndTheSliderFlyTheHopper) {
    using Touch = event::Touch;
    app.view.touch_ui = true;
    enter_cockpit();
    const auto middle = [&](UiButton button) {
        return to_pixel(app.menu.layout.centre_of(*app.menu.layout.find(button)), app.menu.layout.viewport);
    };
    const Vec2 slider = middle(UiButton::HopperThrottle);
    play({Touch{Touch::Started, 1, middle(UiButton::HopperRcsUp)}, Touch{Touch::Started, 2, slider},
          Touch{Touch::Moved, 2, {slider.x, 0}}, Touch{Touch::Started, 3, slider}});
    run(0.3);
    EXPECT_EQ(std::pair(hopper().rcs, hopper().throttle), std::pair(1.0f, 1.0f));
    play({Touch{Touch::Moved, 1, middle(UiButton::HopperRcsDown)}});
    run(0.3);
    EXPECT_EQ(hopper().rcs, -1);
    play({event::FocusLost{}});
    run(0.3);
    EXPECT_EQ(hopper().rcs, 0);
}

TEST_F(Pilots, TheHelpScrollsAndEscapeClosesItBeforeTheCockpit) {
    enter_cockpit();
    hold(KeyCode::H, 0.01);
    play({event::Wheel{-1}});
    EXPECT_FLOAT_EQ(app.world->pilot->help_scroll, 80);
    play({event::Wheel{-50}});
    EXPECT_NEAR(app.world->pilot->help_scroll, 664, 0.5);
    hold(KeyCode::Escape, 1.5);
    EXPECT_FALSE(app.ui.cockpit_help || is_back());
    hold(KeyCode::Escape, 1.5);
    EXPECT_TRUE(is_back());
}

TEST_F(Pilots, TheIntroRunsWithoutACutAndEndsOverTheRobot) {
    start_intro();
    ASSERT_TRUE(is_intro_playing(app));
    View last = view();
    run(90, [&] {
        const View now = view();
        ASSERT_GT(min(dot(now.forward, last.forward), dot(now.up, last.up)), std::cos(0.04)) << app.clock.now_s;
        ASSERT_NEAR(now.tan_half_y, last.tan_half_y, 0.02) << app.clock.now_s;
        if (hopper().state != HopperState::Flying) {
            ASSERT_LT(length(now.eye - last.eye), 1) << app.clock.now_s;
        }
        last = now;
    });
    EXPECT_TRUE(is_back());
    EXPECT_EQ(app.view.camera.altitude_m, 50);
    EXPECT_LT(distance_m(app.view.camera.focus, seen().unit_pos[0]), 15);
}

TEST_F(Pilots, AnyActionEndsTheIntroAndDoesNothingElse) {
    const std::pair<f64, WindowEvent> ACTIONS[] = {{0.6, event::Key{KeyCode::Escape}},
                                                   {1, event::Key{KeyCode::Other}},
                                                   {8, event::MouseButton{LEFT, true, {1200, 30}}},
                                                   {20, event::Touch{}}};
    for (const auto& [after_s, action] : ACTIONS) {
        start_intro();
        run(0.4);
        play({event::Key{KeyCode::Enter}});
        run(after_s - 0.4);
        play({event::Key{KeyCode::F12}, event::Wheel{1}, event::CursorMoved{{5, 5}, {5, 5}}});
        ASSERT_TRUE(is_intro_playing(app)) << after_s;
        play({action});
        EXPECT_EQ(drain(), Lines{});
        run(1.1);
        EXPECT_TRUE(is_back() && is_game_running(app));
        EXPECT_EQ(app.view.camera.altitude_m, 400);
        EXPECT_LT(distance_m(app.view.camera.focus, hopper().launch_to), 50);
    }
}

} // namespace
} // namespace vantrel::test
