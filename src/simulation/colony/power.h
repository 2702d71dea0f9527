#pragma once

#include "base/types.h"

#include <span>
#include <vector>

namespace vantrel::objects {

struct PowerEntry {
    f32 supply = 0;
    f32 demand = 0;
    u8 priority = 0; // higher is served first
};

// For each entry, whether it is powered. A demand too large for what is left is passed over, so a
// smaller one behind it may still be served.
std::vector<bool> share_power(std::span<const PowerEntry> entries);

} // namespace vantrel::objects
