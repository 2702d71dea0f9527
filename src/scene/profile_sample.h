#pragma once

#include "base/types.h"

#include <string_view>

namespace vantrel {

// Milliseconds that a step of the frame took on the processor.
struct ProfileSample {
    std::string_view label;
    f32 ms = 0;
};

} // namespace vantrel
