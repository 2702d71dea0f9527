#include "ui/menu_batch.h"

namespace vantrel {

void MenuBatch::begin(u32 width, u32 height) {
    instances.clear();
    layout.rects.clear();
    layout.shields.clear();
    layout.flags.clear();
    texts.clear();
    translator.trim();
    layout.viewport = {f32(max(width, 1u)), f32(max(height, 1u))};
}

void MenuBatch::push_rect(f32 x0, f32 y0, f32 x1, f32 y1, const Rgba& colour) {
    instances.push_back({to_ndc({x0, y1}, layout.viewport), to_ndc({x1, y0}, layout.viewport), colour});
}

void MenuBatch::push_button(f32 x, f32 y, f32 width, f32 height, UiButton button) {
    if (!button.is_indexed()) button.index = 0;
    layout.rects.push_back({x, y, x + width, y + height, button});
    if (button == pressed && press_flash > 0)
        push_rect(x, y, x + width, y + height, {1, 1, 1, 0.4f * min(press_flash / PRESS_FLASH_S, 1.0f)});
}

void MenuBatch::press(UiButton button) {
    pressed = button;
    press_flash = PRESS_FLASH_S;
}

void MenuBatch::fade_press(f32 dt) {
    press_flash = max(press_flash - dt, 0.0f);
    if (press_flash == 0) pressed = UiButton::None;
}

} // namespace vantrel
