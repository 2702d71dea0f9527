#pragma once

#include "base/types.h"

#include <chrono>

namespace vantrel {

// For measuring how long something takes: only the difference of two readings has a meaning.
inline f64 steady_clock_ms() {
    return std::chrono::duration<f64, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

} // namespace vantrel
