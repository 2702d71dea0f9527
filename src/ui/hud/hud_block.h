#pragma once

#include "ui/canvas.h"

namespace vantrel {
struct SimSnapshot;
}

// The figures that HudToggle opens.
namespace vantrel::menu {

// What the simulation costs and what the selected robot is doing, in the block below the top bar.
void draw_debug_stats(Canvas& canvas, const SimSnapshot& snapshot);

// The frame rate and the camera's place, below that block.
struct HudOverlay {
    f32 rate_now = 0, rate_average = 0;
    f64 altitude_m = 0, longitude_deg = 0, latitude_deg = 0;
};
void draw(Canvas& canvas, const HudOverlay& digits);

} // namespace vantrel::menu
