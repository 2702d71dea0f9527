#pragma once

#include "base/types.h"

namespace vantrel {

// Seconds since the program first asked; they never run backwards.
f64 steady_seconds();

struct FrameClock {
    // A long stall counts as a tenth of a second.
    void begin_frame(f64 frame_start_s);

    // For all that blinks and turns in a game. After days an f32 counts in steps that show, so this begins anew every
    // 35,500 s: these are whole periods of what blinks and, within 3 ms, 5650 turns at 1 radian a second.
    f32 animation_s() const;

    f64 now_s = 0; // when this frame began
    f32 dt = 0;
    f32 menu_s = 0; // spent in the menus
    f32 rate_now = 0;
    f32 rate_average = 0; // over up to three seconds
    f32 window_s = 0;
    u32 window_frames = 0;
};

} // namespace vantrel
