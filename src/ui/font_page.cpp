#include "ui/font_page.h"

#include "ui/widgets.h"

#include <cmath>

namespace vantrel::menu {

void draw(Canvas& canvas, const FontPageView& view) {
    constexpr Rgba WHITE{0.92f, 1, 1, 1}, ORANGE{1, 0.62f, 0.25f, 1}, GREEN{0.55f, 1, 0.65f, 1};
    const Rgba pulsing{1, 0.875f + 0.125f * std::sin(2 * view.time_s), 0.35f, 1};
    const f32 margin = max(0.055f * canvas.shorter_side, 18.0f);
    const f32 px = clamp(canvas.capped_scale * 0.0105f * canvas.shorter_side, 2.0f, 5.0f);
    const auto line = [&](f32 row, const Text& text, const Rgba& colour) {
        draw_text_fit(canvas, text, margin + 2 * px, margin + row * 10 * px, canvas.width - 2 * margin - 4 * px, px,
                      colour);
    };
    canvas.clear();
    draw_frame(canvas, Rect{0, 0, canvas.width, canvas.height}.inset(margin), max(0.07f * canvas.height, 24.0f),
               max(0.006f * canvas.height, 2.0f), {0.22f, 0.55f, 0.75f, 0.9f});
    line(0.1f, "VANTREL 5X7 FONT SAMPLE", palette::ACCENT);
    line(1.8f, "ABCDEFGHIJKLMNOPQRSTUVWXYZ", WHITE);
    line(2.9f, verbatim("АБВГДЕЁЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯ"), WHITE);
    line(4, "0123456789 - . : / % + ? , ( ) ! ° — @ < > ^", ORANGE);
    line(5.4f, "HEADQUARTERS CONSTRUCTION", GREEN);
    line(6.5f, "MICRORELIEF RECONNECTING", GREEN);
    line(7.6f, "ПОДДЕРЖКА: " + verbatim(view.support_address), WHITE);
    line(8.9f, "UNKNOWN SYMBOL FALLBACK: ¤", pulsing);
    line(10, "НЕИЗВЕСТНЫЙ СИМВОЛ НЕ ПРОПАДАЕТ", pulsing);
}

} // namespace vantrel::menu
