#include "app/frame/frame.h"
#include "app/input/clicks.h"
#include "app/stand/stand.h"
#include "player.h"
#include "scenarios/shot/stand_checks.h"

#include <algorithm>

namespace vantrel::test {
namespace {

using enum UiButton::Code;

class OnStand : public Player {
protected:
    OnStand() { app.stepped = true; }
    ~OnStand() override { objects::clear_spec_overrides(); }

    void frames(int count = 1) {
        for (int i = 0; i < count; ++i) run_frame(app, app.clock.now_s + 0.05);
    }

    void press(UiButton button) {
        EXPECT_TRUE(ui_press(app, button)) << "button " << int(button.code);
        frames();
    }

    void strike(KeyCode code) {
        play({event::Key{code}});
        frames();
    }

    void open_from_menu() {
        app.world.reset();
        frames();
        press(MenuModes);
        press(ModeViewer);
    }

    // Its foot and its top, that is: the panels leave room enough beside it.
    bool is_whole_in_picture() const {
        const ViewPose pose = app.view.camera.pose.value();
        const Exhibit& exhibit = state().exhibit;
        const DVec3 middle = normalize(pose.target - pose.eye);
        return std::ranges::all_of(std::array{exhibit.low.y, exhibit.high.y}, [&](f32 height_m) {
            const DVec3 point = exhibit.position * (PLANET_RADIUS_M + exhibit.ground_m + height_m);
            return dot(normalize(point - pose.eye), middle) > std::cos(pose.fov_y / 2);
        });
    }

    const ViewerState& state() const { return app.stand->open.value(); }
    const SimSnapshot& shown() const { return *app.world->snapshot; }
    const BuildingSpec& headquarters() const { return objects::spec(*app.world->specs, BuildingKind::MainBase); }
};

TEST_F(OnStand, ShowsEachOfFourteenSubjectsAloneAndReturnsToTheModes) {
    open_from_menu();
    std::string keys;
    for (int i = 0; i < 15; ++i) {
        const ViewerSubject subject = state().exhibit.subject;
        keys += std::string(key_of(subject)) + " ";
        EXPECT_EQ(shown().buildings.size(), usize(kind_of(subject).has_value())) << keys;
        EXPECT_EQ(shown().hoppers.size(), usize(subject == ViewerSubject::Hopper)) << keys;
        EXPECT_EQ(std::ranges::count(shown().unit_state, UnitState::Idle), subject == ViewerSubject::Robot) << keys;
        EXPECT_TRUE(is_whole_in_picture()) << keys;
        press(ViewerNext);
    }
    EXPECT_EQ(keys, "hq warehouse workshop factory extractor reactor compressor electrolyzer sabatier fuelplant pad "
                    "vantrel hopper rock hq ");
    EXPECT_EQ(shown().tick, 0u);

    strike(KeyCode::C);
    EXPECT_EQ(app.stand->shapes.kind, BuildingKind::Warehouse);
    strike(KeyCode::Escape);
    EXPECT_FALSE(app.world);
    EXPECT_FALSE(app.view.camera.pose);
    EXPECT_FALSE(app.stand->shapes.buildings);
    EXPECT_TRUE(app.menu.layout.find(ModeViewer));
}

TEST_F(OnStand, EverySubjectPassesTheChecksOfACapture) {
    open_from_menu();
    for (int i = 0; i < 14; ++i) {
        const ViewerSubject subject = state().exhibit.subject;
        EXPECT_EQ(shot::check_stand_query(app), subject != ViewerSubject::Rock) << key_of(subject);
        EXPECT_TRUE(shot::check_stand_panel(app)) << key_of(subject);
        app.stand->open->editor_shown = false;
    }
}

TEST_F(OnStand, StepsGrowWhileOneButtonIsPressedAndTheViewStays) {
    open_from_menu();
    order(cmd::ViewerOrbit{-30, 100});
    order(cmd::ViewerPhase{" build ", 0.5f});
    press(ViewerParams);
    for (const f32 price : {70, 80, 90, 100, 140, 180, 220, 260, 300, 380}) {
        press({ViewerParamInc, 2});
        EXPECT_EQ(headquarters().metal, price);
    }
    press({ViewerParamDec, 2});
    EXPECT_EQ(headquarters().metal, 370);
    EXPECT_EQ(state().view.azimuth_deg, 330);
    EXPECT_EQ(state().view.elevation_deg, 85);
    EXPECT_EQ(shown().buildings.at(0).progress, 0.5f);

    app.world->match.emplace();
    execute(app, cmd::ViewerParam{"metal", 1});
    execute(app, cmd::ViewerParamsReset{});
    EXPECT_EQ(objects::spec(*objects::current_specs(), BuildingKind::MainBase).metal, 370);
    app.world->match.reset();
    press(ViewerParamsReset);
    EXPECT_EQ(headquarters().metal, 60);
}

TEST_F(OnStand, DoorsStayAsSetAndFoldedLegsComeBack) {
    open_from_menu();
    strike(KeyCode::Down);
    frames(20);
    EXPECT_FLOAT_EQ(app.world->buildings.list.at(0).doors.load_gate, 0.9f);

    order(cmd::ViewerOpen{"SHIP"});
    strike(KeyCode::Digit3);
    const auto standing = shown().hoppers.at(0).leg_lengths;
    strike(KeyCode::Down);
    EXPECT_LT(shown().hoppers.at(0).leg_lengths[0], standing[0]);
    strike(KeyCode::Up);
    EXPECT_EQ(shown().hoppers.at(0).leg_lengths, standing);
}

TEST_F(OnStand, NoMotionOfTheHandsIsLostBetweenTwoFrames) {
    using event::Touch;
    open_from_menu();
    const f64 distance_m = state().view.distance_m;
    play({event::MouseButton{LEFT, true, {600, 400}}, event::CursorMoved{{650, 400}}, event::CursorMoved{{700, 360}},
          event::MouseButton{LEFT, false}, event::CursorMoved{{0, 0}}, event::Wheel{1}, event::Wheel{1}});
    frames();
    EXPECT_NEAR(state().view.azimuth_deg, 170, 1e-3);
    EXPECT_NEAR(state().view.elevation_deg, 32, 1e-3);
    EXPECT_NEAR(state().view.distance_m, distance_m * 0.88 * 0.88, 1e-3);

    play({Touch{Touch::Started, 1, {600, 400}}, Touch{Touch::Started, 2, {700, 400}},
          Touch{Touch::Moved, 2, {800, 400}}});
    frames();
    EXPECT_NEAR(state().view.distance_m, distance_m * 0.88 * 0.88 / 2, 1e-3);
    EXPECT_NEAR(state().view.azimuth_deg, 170, 1e-3);
}

TEST_F(OnStand, ARunningGameWaitsUntouchedAndGoesOn) {
    frames(5);
    order(cmd::ViewerOpen{"teapot"});
    EXPECT_FALSE(app.stand->open);
    order(cmd::ViewerOpen{"reactor"});
    frames(2);
    const u64 tick = shown().tick;
    frames(10);
    EXPECT_EQ(shown().tick, tick);
    EXPECT_TRUE(shown().buildings.empty());
    press(ViewerExit);
    frames(10);
    EXPECT_GT(shown().tick, tick);
    EXPECT_EQ(app.view.camera.altitude_m, 400);
    EXPECT_FALSE(app.view.camera.pose);
}

} // namespace
} // namespace vantrel::test
