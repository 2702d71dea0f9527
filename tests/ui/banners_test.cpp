#include "screen_walk.h"
#include "ui/banners.h"
#include "ui/font_page.h"
#include "ui/widgets.h"

#include <gtest/gtest.h>

namespace vantrel::menu {
namespace {

void draw_sampler(Canvas& c) {
    const Page page = begin_page(c, "МЕНЮ", 0);
    const Rows rows = lay_out_rows(c, page, 6);
    draw_menu_button(c, rows[0], "ПРОДОЛЖИТЬ", UiButton::GameResume, PRIMARY, page.glow);
    draw_menu_button(c, rows[1], "ВЫЙТИ В ГЛАВНОЕ МЕНЮ", UiButton::GameQuit, LEAVING, page.glow);
    const f32 side = 0.8f * rows[3].h;
    for (u8 i = 0; i < 7; ++i) draw_pictogram(c, rows[3].x + i * rows[3].w / 7, rows[3].y, side, Pictogram{i});
    for (u8 i = 0; i < 4; ++i)
        draw_arrow(c, rows[4].x + (i + 0.5f) * side, rows[4].centre_y(), side / 4, Direction{i}, palette::ACCENT);
    draw_eye_icon(c, rows[4].centre_x(), rows[4].y, side, palette::GOOD);
    draw_cross_icon(c, {rows[4].centre_x() + side, rows[4].y, side, side}, palette::TEXT);
    for (f32 y = rows[5].y; const f32 px : {1.0f, 1.3f, 1.5f, 1.8f, 2.0f, 2.4f}) {
        draw_text(c, "\"#$&'*;=_[\\]{|}~`«»№…·×→± ШИРИНА 128 М", page.content.x, y, px, palette::TEXT);
        y += 8 * px + 1;
    }
}

const test::Screens SCREENS{
    {"widgets", draw_sampler},
    {"banner",
     [](Canvas& c) {
         draw(c, BannerView{"СЛИШКОМ КРУТО", Tone::Alert});
     },
     test::Backdrop::Ground},
    {"banner_endless",
     [](Canvas& c) {
         draw(c, BannerView{std::string(900, 'W'), Tone::Positive, true});
     }},
    {"message", [](Canvas& c) { draw(c, MessageView{"ТВОЁ МЕСТО ПРОПАЛО: ЗА ВЕСЬ МАТЧ ЕГО ХРАНЯТ 100 СЕКУНД"}); },
     test::Backdrop::Ground},
    {.name = "font", .draw = [](Canvas& c) { draw(c, FontPageView{"a@vantrel.example"}); }, .checked = false},
};

struct Widgets : testing::Test {
    Canvas begin() {
        batch.begin(1280, 800);
        return Canvas(batch);
    }

    MenuBatch batch;
    Canvas canvas = begin();
};

TEST_F(Widgets, ABannerIsAsWideAsItsText) {
    draw(canvas, BannerView{std::string(20, 'A')});
    const Vec2 low = to_pixel(batch.instances[0].min, {1280, 800}),
               high = to_pixel(batch.instances[0].max, {1280, 800});
    EXPECT_NEAR(low.x, 398.1, 0.1);
    EXPECT_NEAR(high.y, 656, 0.1);
    EXPECT_NEAR(high.x - low.x, 483.8, 0.1);
    EXPECT_NEAR(low.y - high.y, 44.95, 0.1);
}

TEST_F(Widgets, FiveMenuRowsStandInTheMiddleOfThePage) {
    const Rows rows = lay_out_rows(canvas, begin_page(canvas, "МЕНЮ", 0), 5);
    EXPECT_NEAR(rows.first.x, 352, 0.1);
    EXPECT_NEAR(rows.first.y, 263.8, 0.1);
    EXPECT_NEAR(rows.first.w, 576, 0.1);
    EXPECT_NEAR(rows[1].y - rows[0].y, 68 + 10.88, 0.1);
}

TEST_F(Widgets, NothingUnderADialogCanBePressed) {
    canvas.add_button({0, 0, 1280, 800}, UiButton::Demolish);
    draw(canvas, MessageView{"ПОБЕДА", Tone::Positive});
    EXPECT_EQ(batch.layout.hit_test({0, -0.2f}), UiButton::GameQuitYes);
    EXPECT_EQ(batch.layout.hit_test({0.9f, 0.9f}), UiButton::None);
}

} // namespace
} // namespace vantrel::menu
