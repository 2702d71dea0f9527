#pragma once

#include "ui/canvas.h"

namespace vantrel::menu {

// Samples of the font, for a developer to look at.
struct FontPageView {
    std::string_view support_address;
    f32 time_s = 0;
};
void draw(Canvas& canvas, const FontPageView& view);

} // namespace vantrel::menu
