#include "screen_walk.h"
#include "ui/pilot/displays.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::menu {
namespace {

using enum UiButton::Code;
constexpr auto GROUND = test::Backdrop::Ground;

const CockpitView FLYING{138, 54, 3, 78, 0.13f, 0.62f, 0.4f, 0.11f, Bearing{125, 1840}, true, {}, {1, -1}, 2};

template <class View>
auto with_fingers(View view) {
    return [view](Canvas& canvas) {
        canvas.batch.touch_layout = true;
        Canvas touched(canvas.batch);
        draw(touched, view);
    };
}

const test::Screens SCREENS{
    {"first_person", [](Canvas& c) { draw(c, FirstPersonView{0.4f}); }, GROUND},
    {"first_person_touch", with_fingers(FirstPersonView{}), GROUND},
    {"cockpit", [](Canvas& c) { draw(c, FLYING); }, GROUND},
    {"cockpit_touch", with_fingers(FLYING), GROUND},
    {"cockpit_far",
     [](Canvas& c) {
         draw(c, CockpitView{.rcs = -1, .pitch = -0.8f, .pad = Bearing{0, 150'000}});
     },
     GROUND},
    {"cockpit_intro",
     [](Canvas& c) {
         draw(c, CockpitView{.alt_m = 99'000, .speed_mps = 1200, .vspeed_mps = -1200, .pitch = 1.5f, .intro = true});
         draw(c, AutopilotNoticeView{});
     }},
    {"cockpit_landing", [](Canvas& c) { draw(c, CockpitView{.intro = true}); }},
    {"hopper_help", [](Canvas& c) { draw(c, HopperHelpView{}); }},
    {"hopper_help_end", [](Canvas& c) { draw(c, HopperHelpView{600}); }},
    {"hopper_help_touch", with_fingers(HopperHelpView{600})},
};

struct Displays : testing::Test {
    template <class View>
    auto show(const View& view, u32 width = 1600, u32 height = 900) {
        batch.begin(width, height);
        Canvas canvas(batch);
        return draw(canvas, view);
    }
    bool says(std::string_view text) const {
        return std::ranges::any_of(batch.texts, [&](const auto& drawn) { return drawn.label.text == text; });
    }

    MenuBatch batch;
};

TEST_F(Displays, TheCockpitsKeysStandWhereFingersExpectThem) {
    batch.touch_layout = true;
    show(CockpitView{});
    const UiHitRect KEYS[] = {{1391.2f, 10.8f, 1589.2f, 54, FpExit},
                              {338.9f, 75.6f, 519.02f, 116.1f, HopperCamNose},
                              {1499.56f, 235.63f, 1562.56f, 526.67f, HopperThrottle},
                              {1291.3f, 393.48f, 1376.8f, 478.98f, HopperRcsUp},
                              {1418.56f, 91.8f, 1472.56f, 145.8f, HopperHelp}};
    for (const UiHitRect& key : KEYS)
        for (const auto edge : {&UiHitRect::x0, &UiHitRect::y0, &UiHitRect::x1, &UiHitRect::y1})
            EXPECT_NEAR(batch.layout.find(key.button)->*edge, key.*edge, 0.01) << to_text(key.button);
    show(CockpitView{.intro = true});
    EXPECT_FALSE(batch.layout.find(HopperAutoTrim) || batch.layout.find(HopperAutoLand));
    show(FLYING, 0, 0);
}

TEST_F(Displays, TheInstrumentsChangeAtTheirLimits) {
    const std::pair<CockpitView, std::vector<std::string_view>> CASES[] = {
        {{.camera = 7}, {"CAM 5  НИЗ  LIVE", "+0", "—", "НЕТ"}},
        {{.vspeed_mps = -0.2f, .pitch = -0.5f}, {"29°", "НОС ВНИЗ", "+0"}},
        {{.fuel_frac = 0.15f, .rcs = 0.05f, .pitch = 0.02f}, {"1°", "ГОРИЗОНТ", "RCS ДЕРЖИТ", "НОРМА"}},
        {{.fuel_frac = 0.149f, .throttle = 1.4f, .rcs = 0.06f}, {"RCS ВВЕРХ", "! МАЛО ТОПЛИВА", "100"}},
        {{.heading_deg = 10, .pad = Bearing{10, 999.9}}, {"^ 10ГР", "1000М"}},
        {{.heading_deg = 10, .pad = Bearing{190, 1000}}, {"V 190ГР", "1.0КМ"}},
        {{.heading_deg = 10, .pad = Bearing{310, 150'000}}, {"< 310ГР", "150КМ"}},
    };
    for (const auto& [view, texts] : CASES) {
        show(view);
        for (const std::string_view text : texts) EXPECT_TRUE(says(text)) << text;
    }
}

TEST_F(Displays, TheHelpScrollsJustFarEnoughToShowItsLastLine) {
    constexpr std::string_view LAST = "АВТОГОРИЗОНТ - плавно выравнивает нос к горизонту.";
    const f32 greatest = show(HopperHelpView{}, 1280, 800);
    EXPECT_NEAR(greatest, 664.0, 0.05);
    EXPECT_FALSE(says(LAST));
    EXPECT_NEAR(show(HopperHelpView{greatest}, 1280, 800), greatest, 0.01);
    EXPECT_TRUE(says(LAST));
    EXPECT_EQ(show(HopperHelpView{}, 1000, 3000), 0);
}

} // namespace
} // namespace vantrel::menu
