#include "ui/captions.h"
#include "ui/characters.h"
#include "ui/font.h"
#include "ui/menu_batch.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

TEST(MenuBatch, PixelsFromTheTopBecomeScreenPointsFromTheBottom) {
    MenuBatch batch;
    batch.begin(200, 100);
    batch.push_rect(0, 0, 100, 50, {});
    EXPECT_EQ(batch.instances[0].min, (Vec2{-1, 0}));
    EXPECT_EQ(batch.instances[0].max, (Vec2{0, 1}));

    batch.begin(0, 0);
    batch.push_rect(0, 0, 1, 1, {});
    EXPECT_EQ(batch.instances[0].max, (Vec2{1, 1}));
}

TEST(MenuBatch, OnlyThePressedButtonFlashesAndTheFlashRunsOut) {
    MenuBatch batch;
    batch.press({UiButton::SaveLoadSlot, 1});
    for (const f32 alpha : {0.4f, 0.2f, 0.0f}) {
        batch.begin(100, 100);
        for (const u8 slot : {0, 1}) batch.push_button(50.0f * slot, 0, 50, 50, {UiButton::SaveLoadSlot, slot});
        EXPECT_EQ(batch.layout.hit_test({0.5f, 0.5f}), UiButton(UiButton::SaveLoadSlot, 1));
        ASSERT_EQ(batch.instances.size(), alpha > 0 ? 1u : 0u);
        for (const RectInstance& flash : batch.instances) EXPECT_NEAR(flash.colour.a, alpha, 1e-5);
        batch.fade_press(0.07f);
    }
    EXPECT_EQ(batch.pressed, UiButton::None);
}

TEST(Font, SmallLettersShareTheGlyphsOfTheirCapitals) {
    using menu::glyph_5x7;
    EXPECT_EQ(glyph_5x7(U'L'), 0x1f101010101010u);
    for (const std::u32string_view pair : {U"aA", U"яЯ", U"ёЁ", U"ßS", U"з3", U"—-", U"É\U0001F680"})
        EXPECT_EQ(glyph_5x7(pair[0]), glyph_5x7(pair[1])) << u32(pair[0]);
    EXPECT_NE(glyph_5x7(U'В'), glyph_5x7(U'B'));
    EXPECT_EQ(std::popcount(glyph_5x7(U'8')), 17);
}

TEST(Font, HasEveryLetterOfEveryCaption) {
    for (const bool english : {false, true})
        for (u8 code = 0; code <= ACTIVITY_COUNT; ++code) {
            std::string_view text = activity_caption(english, code);
            EXPECT_EQ(text.empty(), code == 0 || code == ACTIVITY_COUNT);
            while (!text.empty()) EXPECT_TRUE(menu::has_glyph(take_character(text))) << int(code);
        }
}

} // namespace
} // namespace vantrel
