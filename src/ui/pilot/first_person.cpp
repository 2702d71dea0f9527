#include "ui/pilot/displays.h"
#include "ui/pilot/instruments.h"

#include <cmath>

namespace vantrel::menu {
namespace {

constexpr Rgba BACKING{0.04f, 0.12f, 0.18f, 0.72f}, GREEN{0.4f, 1, 0.55f, 1};

void draw_crosshair(Canvas& canvas) {
    const Vec2 centre{canvas.width / 2, canvas.height / 2};
    const f32 dot = max(0.006f * canvas.shorter_side, 3.0f), length = 2.2f * dot, thickness = max(0.6f * dot, 2.0f);
    canvas.fill(centred_on(centre, dot, dot), {1, 1, 1, 0.9f});
    for (const f32 away : {-2.7f * dot, 2.7f * dot}) {
        canvas.fill(centred_on(centre + Vec2{away, 0}, length, thickness), {1, 1, 1, 0.45f});
        canvas.fill(centred_on(centre + Vec2{0, away}, thickness, length), {1, 1, 1, 0.45f});
    }
}

void draw_health(Canvas& canvas, f32 margin, f32 health) {
    const f32 width = 0.22f * canvas.shorter_side, height = max(0.016f * canvas.shorter_side, 4.0f);
    const Rect bar{(canvas.width - width) / 2, canvas.height - margin - height, width, height};
    const Rgba colour = health > 0.5f ? GREEN : health > 0.25f ? Rgba{1, 0.85f, 0.3f} : Rgba{1, 0.3f, 0.25f};
    canvas.fill(bar.inset(-2), BACKING);
    canvas.fill({bar.x, bar.y, width * clamp(health, 0.0f, 1.0f), height}, faded(colour, 0.95f));
}

void draw_stick(Canvas& canvas, const TouchStick& stick, f32 reach) {
    constexpr int DOTS = 24;
    const f32 dot = 2 * max(0.006f * canvas.shorter_side, 2.0f);
    for (int i = 0; i < DOTS; ++i) {
        const f32 angle = TAU_F * f32(i) / DOTS;
        canvas.fill(centred_on(stick.origin + Vec2{std::cos(angle), std::sin(angle)} * reach, dot, dot),
                    {0.85f, 0.97f, 1, 0.35f});
    }
    canvas.fill(centred_on(stick.knob(reach), 0.42f * reach, 0.42f * reach), {0.85f, 0.97f, 1, 0.55f});
}

void draw_fire_button(Canvas& canvas, const Rect& box) {
    constexpr Rgba RED{1, 0.4f, 0.3f, 0.95f};
    canvas.fill(box, {0.18f, 0.05f, 0.05f, 0.72f});
    draw_border(canvas, box, max(0.04f * box.w, 2.0f), RED);
    draw_inside(canvas, "ОГОНЬ", box, 0.8f * box.w / 29, RED);
    canvas.add_button(box, UiButton::FpFire);
}

// A finger finds it anywhere in the corner.
void draw_exit_button(Canvas& canvas, const Rect& box) {
    canvas.fill(box, {0.05f, 0.04f, 0.07f, 0.6f});
    draw_cross_icon(canvas, box, {1, 1, 1, 0.9f});
    canvas.add_button(box, UiButton::FpExit);
    canvas.batch.layout.rects.back() = {box.x - 0.4f * box.w, 0, canvas.width, box.bottom() + 0.4f * box.h,
                                        UiButton::FpExit};
}

} // namespace

void draw(Canvas& canvas, const FirstPersonView& view) {
    const f32 m = canvas.shorter_side, margin = 0.012f * m;
    const f32 side = max(0.06f * m * canvas.capped_scale, 38 * canvas.ui_scale);
    canvas.clear();
    draw_crosshair(canvas);
    draw_health(canvas, margin, view.health);

    const Rect eye{margin, canvas.height - margin - side, side, side};
    canvas.fill(eye, BACKING);
    draw_border(canvas, eye, max(0.05f * side, 2.0f), GREEN);
    draw_eye_icon(canvas, eye.x, eye.y, side, GREEN);
    canvas.add_button(eye, UiButton::FirstPersonToggle);
    if (!canvas.touch_layout) return;

    const f32 reach = 0.11f * m, fire = max(0.16f * m, 1.4f * side);
    const Vec2 rest{margin + 1.5f * reach, eye.y - 1.7f * reach};
    draw_stick(canvas, view.stick.value_or(TouchStick{rest, rest}), reach);
    draw_fire_button(canvas, {canvas.width - margin - fire, canvas.height - margin - fire, fire, fire});
    draw_exit_button(canvas, {canvas.width - margin - side, margin, side, side});
}

} // namespace vantrel::menu
