#pragma once

#include "models/building_kind.h"
#include "ui/canvas.h"

namespace vantrel::menu {

enum class Icon : u8 { Menu, Chart, Hammer, Bubble, Bars, Target, Eye, Cross };

// Both stand in the middle of the box, as large as whole pixels allow.
void draw_icon(Canvas& canvas, const Rect& box, Icon icon, const Rgba& colour);
void draw_building_icon(Canvas& canvas, const Rect& box, BuildingKind kind, f32 opacity);

// Marks a kind's card and its panel.
Rgba colour_of(BuildingKind kind);

} // namespace vantrel::menu
