// A screen is a function `draw(Canvas&, const SomeView&)`: the view is a small record that the application fills, and
// the canvas is all that the screen knows of the window. Everything is in pixels from the top left. Text is set in
// capitals of 5 x 7 squares of side `px`, 6 squares apart, and is translated on its way unless it is `verbatim`.
// Panels, buttons and the palette are in widgets.h; tests/ui/screen_walk.h checks every screen and makes its picture.
#pragma once

#include "ui/menu_batch.h"

namespace vantrel::menu {

using i18n::Label;

struct Rect {
    f32 x = 0, y = 0, w = 0, h = 0;

    f32 right() const { return x + w; }
    f32 bottom() const { return y + h; }
    f32 centre_x() const { return x + w / 2; }
    f32 centre_y() const { return y + h / 2; }
    Rect inset(f32 by) const { return {x + by, y + by, w - 2 * by, h - 2 * by}; }
};

// An argument that is either a text still to be translated or a label.
struct Text {
    Text(const char* text) : label{text} {}
    Text(std::string_view text) : label{text} {}
    Text(const std::string& text) : label{text} {}
    Text(const Label& shown) : label(shown), translated(true) {}

    Label label;
    bool translated = false;
};

struct Canvas {
    // After the batch's `begin`.
    explicit Canvas(MenuBatch& target);

    // A full screen begins with this.
    void clear();
    // A dialog begins with this, so that nothing it covers can be pressed.
    void cover(const Rgba& shade);

    void fill(const Rect& rect, const Rgba& colour) {
        batch.push_rect(rect.x, rect.y, rect.right(), rect.bottom(), colour);
    }
    // After the button's panel and label, so that its flash covers them.
    void add_button(const Rect& rect, UiButton button) { batch.push_button(rect.x, rect.y, rect.w, rect.h, button); }
    void add_shield(const Rect& r) { batch.layout.shields.push_back({r.x, r.y, r.right(), r.bottom(), {}}); }

    // Translated once for measuring and drawing; valid for this frame.
    Label label(const Text& text) const {
        return text.translated ? text.label : batch.translator.label(batch.english, text.label.text);
    }
    f32 text_width(const Text& text, f32 px) const { return label(text).width(px); }
    // `px`, or as much less as makes the text fit; at least 1.
    f32 fitting_px(const Text& text, f32 px, f32 max_width) const;

    MenuBatch& batch;
    const f32 width, height, shorter_side;
    const f32 ui_scale, capped_scale; // the latter at most 1.2
    const bool touch_layout, english;
};

// (x, y) is the top left of the first character.
void draw_text(Canvas& canvas, const Text& text, f32 x, f32 y, f32 px, const Rgba& colour);
void draw_text_shadowed(Canvas& canvas, const Text& text, f32 x, f32 y, f32 px, const Rgba& colour, const Rgba& shadow);
// Shrinks the text to the width.
void draw_text_fit(Canvas& canvas, const Text& text, f32 x, f32 y, f32 max_width, f32 px, const Rgba& colour);
void draw_label_centered(Canvas& canvas, const Text& text, f32 cx, f32 y, f32 px, const Rgba& colour,
                         const Rgba& shadow);
// The last four digits, each 3 x 5 squares and 4 apart.
void draw_number(Canvas& canvas, u32 value, f32 x, f32 y, f32 px, const Rgba& colour);

// The translated text in lines of whole words. A word that is too wide stands alone.
std::vector<Label> wrap_lines(const Canvas& canvas, const Text& text, f32 px, f32 max_width);
// Cut to the width, with an ellipsis in place of the end, or of the beginning (for a path or a field being typed).
enum class Keep : u8 { Beginning, End };
Label clip_text(const Canvas& canvas, const Text& text, f32 px, f32 max_width, Keep keep = Keep::Beginning);

} // namespace vantrel::menu
