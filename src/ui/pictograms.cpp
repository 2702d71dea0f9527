#include "ui/widgets.h"

#include <cmath>

namespace vantrel::menu {
namespace {

constexpr usize SIDE = 9;

// In the rows, '1' to '3' are the colours.
struct Drawing {
    Rgba colours[3];
    std::string_view rows[SIDE];
};

// clang-format off
constexpr Drawing DRAWINGS[] = {
    {{{0.85f, 0.36f, 0.13f}, {0.5f, 0.18f, 0.06f}, {1, 0.62f, 0.35f}},
     {"         ",
      "         ",
      "    3    ",
      "   312   ",
      "  31112  ",
      "  312112 ",
      " 3111122 ",
      "311211222",
      "111112222"}},
    {{{0.55f, 0.6f, 0.72f}, {0.24f, 0.28f, 0.38f}, {0.9f, 0.93f, 1}},
     {"         ",
      "         ",
      "  33333  ",
      "  11112  ",
      "  11112  ",
      "         ",
      "3333 3333",
      "1112 1112",
      "1112 1112"}},
    {{{1, 0.75f, 0.12f}, {0.9f, 0.45f, 0.05f}, {1, 0.95f, 0.55f}},
     {"    3312 ",
      "   3312  ",
      "  3312   ",
      " 3311111 ",
      " 1111112 ",
      "    112  ",
      "   112   ",
      "   12    ",
      "  12     "}},
    {{{0.65f, 0.75f, 0.85f}, {0.22f, 0.3f, 0.42f}, {0.1f, 0.85f, 1}},
     {"  11111  ",
      "  13231  ",
      "  11111  ",
      "    2    ",
      "211111112",
      "2 11311 2",
      "2 11111 2",
      "  2   2  ",
      " 11   11 "}},
    {{{0.45f, 0.6f, 0.75f}, {0.15f, 0.24f, 0.36f}, {1, 0.85f, 0.4f}},
     {"      3  ",
      "      2  ",
      " 111  2  ",
      " 131  2  ",
      "111111111",
      "131313131",
      "111111111",
      "111222111",
      "111222111"}},
    {{{0.9f, 0.55f, 0.18f}, {0.36f, 0.16f, 0.07f}, {1, 0.88f, 0.55f}},
     {"    3    ",
      "   331   ",
      "   311   ",
      "3  311  3",
      "31 311 31",
      "31 311 31",
      " 3131131 ",
      " 2222222 ",
      "222222222"}},
    {{{0.15f, 0.55f, 1}, {0.05f, 0.25f, 0.7f}, {0.75f, 0.95f, 1}},
     {"    1    ",
      "    1    ",
      "   111   ",
      "  11112  ",
      " 1311112 ",
      " 1311112 ",
      " 1131122 ",
      "  11122  ",
      "   222   "}},
};
// clang-format on

} // namespace

void draw_pixel_art(Canvas& canvas, f32 x, f32 y, f32 px, std::span<const std::string_view> rows,
                    std::span<const Rgba> colours) {
    for (f32 top = std::round(y); const std::string_view row : rows) {
        for (usize begin = 0, end = 0; begin < row.size(); begin = end) {
            end = min(row.find_first_not_of(row[begin], begin), row.size());
            if (row[begin] == ' ') continue;
            canvas.fill({std::round(x) + f32(begin) * px, top, f32(end - begin) * px, px},
                        colours[usize(row[begin] - '1')]);
        }
        top += px;
    }
}

void draw_pictogram(Canvas& canvas, f32 x, f32 y, f32 side, Pictogram kind) {
    const Drawing& drawing = DRAWINGS[usize(kind <= Pictogram::Fluid ? kind : Pictogram::Robot)];
    draw_pixel_art(canvas, x, y, side / SIDE, drawing.rows, drawing.colours);
}

} // namespace vantrel::menu
