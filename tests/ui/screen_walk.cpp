#include "screen_walk.h"

#include "base/env.h"
#include "base/files.h"
#include "planet/image.h"
#include "ui/characters.h"
#include "ui/font.h"

#include <cmath>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <vector>

namespace vantrel::test {
namespace {

struct Window {
    u32 width, height;
    bool touch = false;

    std::string name() const { return fmt::format("{}x{}", width, height); }
};
constexpr Window WINDOWS[] = {{800, 600},   {1280, 800},       {1920, 1080},
                              {3840, 2160}, {800, 1280, true}, {1280, 720, true}};

std::vector<Screen>& all_screens() {
    static std::vector<Screen> screens;
    return screens;
}

// Calls `visit` with each chosen screen, drawn in each language and window.
void walk(auto visit) {
    MenuBatch batch;
    for (const Screen& screen : all_screens()) {
        if (!screen.name.starts_with(env::get("SCREEN").value_or(""))) continue;
        for (const Window& window : WINDOWS)
            for (const bool english : {false, true}) {
                batch.english = english;
                batch.touch_layout = window.touch;
                batch.ui_scale = window.touch ? 1.4f : 1;
                batch.begin(window.width, window.height);
                menu::Canvas canvas(batch);
                screen.draw(canvas);
                visit(screen, window, batch,
                      fmt::format("{}-{}-{}", screen.name, english ? "en" : "ru", window.name()));
            }
    }
}

std::vector<std::string> faults_of(const MenuBatch& batch) {
    constexpr f32 SLACK = 0.5f;
    std::vector<std::string> faults;
    const auto is_inside = [size = batch.layout.viewport](f32 x0, f32 y0, f32 x1, f32 y1) {
        return x0 >= -SLACK && y0 >= -SLACK && x1 <= size.x + SLACK && y1 <= size.y + SLACK && x0 < x1 && y0 < y1;
    };
    if (batch.instances.empty()) faults.push_back("nothing is drawn");
    if (batch.instances.size() > MenuBatch::CAPACITY) faults.push_back("more rectangles than are drawn");
    for (const UiHitRect& a : batch.layout.rects) {
        if (!is_inside(a.x0, a.y0, a.x1, a.y1)) faults.push_back(to_text(a.button) + " leaves the window");
        for (const UiHitRect* b = batch.layout.rects.data(); b != &a; ++b)
            if (min(a.x1, b->x1) - max(a.x0, b->x0) > SLACK && min(a.y1, b->y1) - max(a.y0, b->y0) > SLACK)
                faults.push_back(to_text(a.button) + " overlaps " + to_text(b->button));
    }
    for (const auto& [label, x, y, px] : batch.texts) {
        if (label.masked) faults.push_back(fmt::format("no English row for \"{}\"", label.text));
        if (label.length > 0 && !is_inside(x, y, x + label.width(px), y + 7 * px))
            faults.push_back(fmt::format("\"{}\" leaves the window", label.text));
        for (std::string_view rest = label.text; !rest.empty();)
            if (const char32_t character = take_character(rest); !menu::has_glyph(character))
                faults.push_back(fmt::format("no glyph for U+{:04X} in \"{}\"", u32(character), label.text));
    }
    return faults;
}

// As the graphics card would: a pixel belongs to a rectangle that holds its centre, and colours blend linearly.
RgbImage picture_of(const MenuBatch& batch, Backdrop backdrop) {
    const Vec2 size = batch.layout.viewport;
    RgbImage picture(usize(size.x), usize(size.y));
    const Rgba behind = backdrop == Backdrop::Ground ? Rgba{0.5f, 0.25f, 0.12f} : Rgba{0.002f, 0.002f, 0.005f};
    std::vector<Rgba> pixels(picture.width * picture.height, behind);
    const auto edge = [](f32 at, f32 limit) { return usize(clamp(std::ceil(at - 0.5f), 0.0f, limit)); };
    for (const auto& [low, high, c] : batch.instances) {
        const Vec2 a = to_pixel(low, size), b = to_pixel(high, size);
        for (usize y = edge(b.y, size.y); y < edge(a.y, size.y); ++y)
            for (usize x = edge(a.x, size.x); x < edge(b.x, size.x); ++x) {
                Rgba& p = pixels[y * picture.width + x];
                p = {p.r + (c.r - p.r) * c.a, p.g + (c.g - p.g) * c.a, p.b + (c.b - p.b) * c.a};
            }
    }
    for (usize i = 0; const Rgba& p : pixels)
        for (const f32 v : {p.r, p.g, p.b})
            picture.samples[i++] =
                u8(255 * (v < 0.0031308f ? 12.92f * v : 1.055f * std::pow(min(v, 1.0f), 1 / 2.4f) - 0.055f) + 0.5f);
    return picture;
}

TEST(Screens, FitTheWindowAndCanBeReadInBothLanguages) {
    const auto folder = env::get("SCREEN_PICTURES");
    const std::string size = env::get("SCREEN_SIZE").value_or("1280x800");
    if (folder) std::filesystem::create_directories(*folder);
    walk([&](const Screen& screen, const Window& window, const MenuBatch& batch, const std::string& name) {
        if (screen.checked)
            for (const std::string& fault : faults_of(batch)) ADD_FAILURE() << name << ": " << fault;
        if (!folder || window.name() != size) return;
        const auto png = image::encode_png(picture_of(batch, screen.backdrop));
        EXPECT_TRUE(png && files::write(std::filesystem::path(*folder) / (name + ".png"), *png)) << name;
    });
}

TEST(ScreenWalk, FindsEachKindOfFault) {
    MenuBatch batch;
    batch.english = true;
    batch.begin(100, 100);
    menu::Canvas canvas(batch);
    canvas.add_button({0, 0, 50, 50}, UiButton::MenuPlay);
    canvas.add_button({40, 40, 70, 20}, UiButton::MenuExit);
    menu::draw_text(canvas, "Ъ¤", 95, 0, 1, {});
    EXPECT_EQ(faults_of(batch).size(), 5u);
}

} // namespace

void add_screen(Screen screen) { all_screens().push_back(std::move(screen)); }

} // namespace vantrel::test
