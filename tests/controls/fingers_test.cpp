#include "app/app.h"
#include "app/build_mode/placement_verdict.h"
#include "app/event_handling.h"
#include "app/frame/frame.h"
#include "app/world/world.h"
#include "support/scoped_env.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel {
namespace {

using event::Touch;

// The whole program on an upright touch screen. Nothing reaches it but fingers.
class Fingers : public testing::Test {
protected:
    Fingers() {
        app.stepped = true;
        app.view.touch_ui = true;
        resize(app, {800, 1280});
        frames(1);
    }

    void frames(int count) {
        while (count-- > 0) run_frame(app, now_s += TICK_DT);
    }

    void touch(Touch::Phase phase, u64 finger, Vec2 pixel) {
        handle_event(app, Touch{phase, finger, pixel, now_s});
        frames(2);
    }

    void tap(Vec2 pixel) {
        touch(Touch::Started, 1, pixel);
        touch(Touch::Ended, 1, pixel);
        frames(5);
    }

    void tap(UiButton::Code button) {
        const UiLayout& layout = app.menu.layout;
        ASSERT_TRUE(layout.find(button)) << to_text(UiButton{button});
        tap(to_pixel(layout.centre_of(*layout.find(button)), layout.viewport));
    }

    void pinch_out() {
        touch(Touch::Started, 1, {300, 400});
        touch(Touch::Started, 2, {300, 600});
        touch(Touch::Moved, 2, {300, 500});
        touch(Touch::Ended, 2, {300, 500});
        touch(Touch::Ended, 1, {300, 400});
        frames(30);
    }

    // None for a place outside the picture or under a panel.
    std::optional<Vec2> pixel_of(DVec3 place) const {
        const auto seen = app.view.camera.project_ground(app.view.aspect(), place, app.world->terrain());
        if (!seen || max(std::abs(seen->x), std::abs(seen->y)) > 0.95) return {};
        const Vec2 ndc{f32(seen->x), f32(seen->y)};
        const UiLayout& layout = app.menu.layout;
        if (layout.hit_test(ndc) != UiButton::None || layout.is_shielded(ndc)) return {};
        return to_pixel(ndc, layout.viewport);
    }

    std::optional<Vec2> deposit_in_sight() const {
        for (const Deposit& deposit : snapshot().deposits)
            if (const auto pixel = pixel_of(deposit.normal)) return pixel;
        return {};
    }

    std::optional<Vec2> site_in_sight() const {
        for (int k = 4; k < 200; ++k) {
            const DVec3 site = point_beside(snapshot().unit_pos[0], 4 * k * std::sin(k), 4 * k * std::cos(k));
            const auto pixel = pixel_of(site);
            if (pixel && placement_verdict(*app.world, snapshot(), BuildingKind::MainBase, site, 0).valid) return pixel;
        }
        return {};
    }

    const SimSnapshot& snapshot() const { return *app.world->snapshot; }

    const test::ScopedEnv seed{"QORV_SEED", "1"};
    App app;
    f64 now_s = 0;
};

TEST_F(Fingers, LeadFromTheMainMenuToAFoundedColony) {
    tap(UiButton::MenuPlay);
    ASSERT_TRUE(is_game_running(app));
    for (int seconds = 0; seconds < 300 && app.view.mode == ViewMode::Intro; ++seconds) frames(30);
    ASSERT_EQ(app.view.mode, ViewMode::Orbit);

    const auto robot = pixel_of(snapshot().unit_pos[0]);
    ASSERT_TRUE(robot);
    tap(*robot);
    ASSERT_EQ(snapshot().selected_count, 1u);

    for (int pinches = 0; pinches < 6 && !deposit_in_sight(); ++pinches) pinch_out();
    ASSERT_TRUE(deposit_in_sight()) << app.view.camera.altitude_m;
    tap(*deposit_in_sight());
    EXPECT_TRUE(snapshot().selected.value().deposit);

    tap(UiButton::BuildPanelToggle);
    tap(UiButton::BuildMainBase);
    ASSERT_TRUE(site_in_sight());
    tap(*site_in_sight());
    EXPECT_FALSE(app.world->build_mode);
    EXPECT_TRUE(std::ranges::any_of(snapshot().buildings, [](const BuildingView& building) {
        return building.side == 0 && building.kind == BuildingKind::MainBase;
    }));
}

} // namespace
} // namespace vantrel
