#pragma once

#include "ui/text/translation.h"
#include "ui/ui_layout.h"

namespace vantrel {

// Linear, with straight alpha.
struct Rgba {
    f32 r = 0, g = 0, b = 0, a = 1;
};

// As in rect.glsl: the left bottom and the right top corner in normalised screen coordinates.
struct RectInstance {
    Vec2 min, max;
    Rgba colour;
};

struct PlacedText {
    i18n::Label label;
    f32 x = 0, y = 0, px = 0;
};

// The interface of one frame: coloured rectangles, of which the later cover the earlier, and what can be pressed.
struct MenuBatch {
    static constexpr usize CAPACITY = 24'576; // any more are not drawn
    static constexpr f32 PRESS_FLASH_S = 0.14f;

    MenuBatch() { instances.reserve(CAPACITY); }

    // Empties the lists, for a target of this size.
    void begin(u32 width, u32 height);
    // In window pixels, y downward.
    void push_rect(f32 x0, f32 y0, f32 x1, f32 y1, const Rgba& colour);
    // After the button's panel and label, so that its flash covers them.
    void push_button(f32 x, f32 y, f32 width, f32 height, UiButton button);

    void press(UiButton button);
    void fade_press(f32 dt);

    std::vector<RectInstance> instances;
    UiLayout layout;
    std::vector<PlacedText> texts; // what the rectangles spell, for whoever checks a screen
    UiButton pressed;
    f32 press_flash = 0; // seconds left
    f32 ui_scale = 1;
    bool touch_layout = false;
    bool english = false;
    i18n::Translator translator;
};

} // namespace vantrel
