#pragma once

#include "base/types.h"

#include <variant>

namespace vantrel {

struct PixelSize {
    u32 width = 0, height = 0;
};

namespace event {

struct CloseRequested {};
struct Minimised {};
struct Restored {};
struct Resized {
    PixelSize size;
    f32 scale_factor = 1;
};

} // namespace event

// What the window reports, in the game's own terms.
using WindowEvent = std::variant<event::CloseRequested, event::Minimised, event::Restored, event::Resized>;

} // namespace vantrel
