#pragma once

#include "scene/profile_sample.h"

#include <chrono>
#include <vector>

namespace vantrel {

f32 milliseconds_of(const auto& work) {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    work();
    return std::chrono::duration<f32, std::milli>(Clock::now() - start).count();
}

// Work without a label is done, but not noted.
void timed(std::vector<ProfileSample>& profile, std::string_view label, const auto& work) {
    const f32 ms = milliseconds_of(work);
    if (!label.empty()) profile.push_back({label, ms});
}

} // namespace vantrel
