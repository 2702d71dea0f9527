// What screens are put together from, so that all look as if one hand drew them.
#pragma once

#include "ui/canvas.h"

#include <optional>
#include <span>

namespace vantrel::menu {

namespace palette {
inline constexpr Rgba ACCENT{0.35f, 0.85f, 1, 1}, FRAME{0.22f, 0.55f, 0.75f, 0.85f};
inline constexpr Rgba TEXT{0.85f, 0.97f, 1, 1}, HINT{0.5f, 0.68f, 0.8f, 1}, SHADOW{0, 0.06f, 0.1f, 0.9f};
inline constexpr Rgba GOOD{0.3f, 1, 0.45f, 1}, CAUTION{1, 0.85f, 0.6f, 1}, DANGER{1, 0.38f, 0.32f, 1};
inline constexpr Rgba LEAVE{1, 0.58f, 0.22f, 1};
inline constexpr Rgba PANEL{0.02f, 0.06f, 0.1f, 0.5f}, BUTTON{0.06f, 0.12f, 0.18f, 0.92f};
inline constexpr Rgba SHADE{0, 0.02f, 0.05f, 0.55f}; // over what a dialog covers
inline constexpr Rgba BAND{0, 0.01f, 0.02f, 1};      // behind its words, where those of the game would show through
} // namespace palette

constexpr Rgba faded(Rgba colour, f32 factor) { return {colour.r, colour.g, colour.b, colour.a * factor}; }

// Four strips inside the rectangle's edges.
void draw_border(Canvas& canvas, const Rect& rect, f32 thickness, const Rgba& colour);
// Four corner brackets.
void draw_frame(Canvas& canvas, const Rect& rect, f32 length, f32 thickness, const Rgba& colour);
// A dark fill, a border whose alpha is multiplied by `glow`, and brackets.
void draw_panel(Canvas& canvas, const Rect& rect, const Rgba& colour, f32 glow);
// The size of a label that fits a panel, with or without an icon beside it.
f32 label_px(const Canvas& canvas, const Text& text, bool with_icon, f32 width, f32 height);

struct ButtonStyle {
    Rgba border, label;
};
inline constexpr ButtonStyle PRIMARY{palette::ACCENT, palette::TEXT}, SECONDARY{palette::FRAME, {0.8f, 0.95f, 1, 1}},
    CHOSEN{palette::GOOD, {0.92f, 1, 1, 1}}, LEAVING{palette::LEAVE, {1, 0.9f, 0.82f, 1}},
    DANGEROUS{palette::DANGER, {0.95f, 1, 1, 1}};

// The button of the menus: a panel with a centred label, by default of `label_px`.
void draw_menu_button(Canvas& canvas, const Rect& rect, const Text& text, UiButton button, const ButtonStyle& style,
                      f32 glow, std::optional<f32> px = {});

// The measures that the full-screen menus share.
struct Page {
    f32 margin = 0, padding = 0; // from the window to the frame, and from there to the content
    f32 title_px = 0, underline_y = 0;
    f32 glow = 1; // pulses between 0.7 and 1
    Rect content; // below the title
};
// Clears the canvas and draws the frame and the title.
Page begin_page(Canvas& canvas, const Text& title, f32 time_s);

// A column of equal buttons in the middle of a page's content.
struct Rows {
    Rect first;
    f32 gap = 0;

    Rect operator[](usize row) const { return {first.x, first.y + f32(row) * (first.h + gap), first.w, first.h}; }
};
Rows lay_out_rows(const Canvas& canvas, const Page& page, usize count);
// The side of a build card, which is also the least height of a menu button under fingers.
f32 finger_size(const Canvas& canvas);

enum class Direction : u8 { Up, Down, Left, Right };
// Its tip lies `size` from the centre.
void draw_arrow(Canvas& canvas, f32 cx, f32 cy, f32 size, Direction direction, const Rgba& colour);
void draw_cross_icon(Canvas& canvas, const Rect& rect, const Rgba& colour);
void draw_eye_icon(Canvas& canvas, f32 x, f32 y, f32 side, const Rgba& colour);

// In the rows '1' stands for the first colour, '2' for the second and so on; a space is left as it is.
void draw_pixel_art(Canvas& canvas, f32 x, f32 y, f32 px, std::span<const std::string_view> rows,
                    std::span<const Rgba> colours);

enum class Pictogram : u8 { Regolith, Metal, Energy, Robot, Building, Deposit, Fluid };
void draw_pictogram(Canvas& canvas, f32 x, f32 y, f32 side, Pictogram kind);

} // namespace vantrel::menu
