#pragma once

#include "base/types.h"

namespace vantrel {

// Seconds since the program first asked; they never run backwards.
f64 steady_seconds();

struct FrameClock {
    // A long stall counts as a tenth of a second.
    void begin_frame(f64 frame_start_s);

    f64 now_s = 0; // when this frame began
    f32 dt = 0;
    f32 menu_s = 0; // spent in the menus
    f32 rate_now = 0;
    f32 rate_average = 0; // over up to three seconds
    f32 window_s = 0;
    u32 window_frames = 0;
};

} // namespace vantrel
