#include "ui/canvas.h"

#include "ui/characters.h"
#include "ui/font.h"

#include <cmath>

namespace vantrel::menu {
namespace {

// Whole pixels for the pen, so that a letter looks the same wherever it stands. The nudge keeps the edges of
// sizes like 1.5 off the centres of pixels, where rounding would decide anew for each letter.
void draw_glyphs(MenuBatch& batch, std::string_view text, f32 x, f32 y, f32 px, const Rgba& colour) {
    constexpr f32 NUDGE = 1.0f / 64;
    const f32 top = std::round(y) + NUDGE;
    for (f32 place = 0; !text.empty(); place += GLYPH_ADVANCE) {
        const f32 pen = std::floor(x + place * px + 0.5f) + NUDGE;
        for (const Stroke& s : strokes_of(take_character(text)))
            batch.push_rect(pen + s.left * px, top + s.top * px, pen + s.right * px, top + s.bottom * px, colour);
    }
}

// A piece of a label, which is not translated again.
Label piece_of(const Canvas& canvas, const Label& whole, std::string_view piece) {
    Label label = canvas.label(verbatim(piece));
    label.masked = whole.masked;
    return label;
}

} // namespace

Canvas::Canvas(MenuBatch& target)
    : batch(target), width(target.layout.viewport.x), height(target.layout.viewport.y),
      shorter_side(min(width, height)), ui_scale(target.ui_scale), capped_scale(min(ui_scale, 1.2f)),
      touch_layout(target.touch_layout), english(target.english) {}

void Canvas::clear() {
    batch.instances.clear();
    batch.layout.rects.clear();
    batch.texts.clear();
}

void Canvas::cover(const Rgba& shade) {
    batch.layout.rects.clear();
    add_shield({0, 0, width, height});
    fill({0, 0, width, height}, shade);
}

f32 Canvas::fitting_px(const Text& text, f32 px, f32 max_width) const {
    return max(min(px, max_width / max(text_width(text, 1), 1.0f)), 1.0f);
}

void draw_text(Canvas& canvas, const Text& text, f32 x, f32 y, f32 px, const Rgba& colour) {
    const Label label = canvas.label(text);
    draw_glyphs(canvas.batch, label.text, x, y, px, colour);
    canvas.batch.texts.push_back({label, x, y, px});
}

void draw_text_shadowed(Canvas& canvas, const Text& text, f32 x, f32 y, f32 px, const Rgba& colour,
                        const Rgba& shadow) {
    const Label label = canvas.label(text);
    const f32 offset = std::round(max(0.2f * px, 1.0f));
    draw_glyphs(canvas.batch, label.text, x + offset, y + offset, px, shadow);
    draw_text(canvas, label, x, y, px, colour);
}

void draw_text_fit(Canvas& canvas, const Text& text, f32 x, f32 y, f32 max_width, f32 px, const Rgba& colour) {
    const Label label = canvas.label(text);
    draw_text(canvas, label, x, y, canvas.fitting_px(label, px, max_width), colour);
}

void draw_label_centered(Canvas& canvas, const Text& text, f32 cx, f32 y, f32 px, const Rgba& colour,
                         const Rgba& shadow) {
    const Label label = canvas.label(text);
    draw_text_shadowed(canvas, label, cx - label.width(px) / 2, y, px, colour, shadow);
}

void draw_number(Canvas& canvas, u32 value, f32 x, f32 y, f32 px, const Rgba& colour) {
    // One octal digit a row, from the top.
    constexpr u32 DIGITS[] = {075557, 026227, 071747, 071717, 055711, 074717, 074757, 071222, 075757, 075717};
    const std::string all = std::to_string(value);
    for (const char digit : std::string_view(all).substr(all.size() - min<usize>(all.size(), 4))) {
        for (u32 square = 0; square < 15; ++square)
            if (DIGITS[digit - '0'] >> (14 - square) & 1)
                canvas.fill({x + f32(square % 3) * px, y + f32(square / 3) * px, px, px}, colour);
        x += 4 * px;
    }
}

std::vector<Label> wrap_lines(const Canvas& canvas, const Text& text, f32 px, f32 max_width) {
    const Label whole = canvas.label(text);
    std::vector<Label> lines;
    std::string line;
    u32 length = 0;
    for (std::string_view rest = whole.text, word; !(word = take_word(rest)).empty();) {
        const u32 word_length = count_characters(word);
        if (length > 0 && Label{{}, length + 1 + word_length}.width(px) > max_width) {
            lines.push_back(piece_of(canvas, whole, line));
            line.clear();
            length = 0;
        }
        if (length > 0) line += ' ';
        line += word;
        length += word_length + (length > 0);
    }
    if (length > 0) lines.push_back(piece_of(canvas, whole, line));
    return lines;
}

Label clip_text(const Canvas& canvas, const Text& text, f32 px, f32 max_width, Keep keep) {
    const Label whole = canvas.label(text);
    if (whole.length == 0 || whole.width(px) <= max_width) return whole;
    const u32 kept = u32(max(min((max_width / px + 1) / GLYPH_ADVANCE, f32(whole.length)) - 1, 0.0f));
    std::string_view end = whole.text;
    for (u32 i = keep == Keep::End ? whole.length - kept : kept; i > 0; --i) take_character(end);
    const std::string beginning(whole.text.substr(0, whole.text.size() - end.size()));
    return piece_of(canvas, whole, keep == Keep::End ? "…" + std::string(end) : beginning + "…");
}

} // namespace vantrel::menu
