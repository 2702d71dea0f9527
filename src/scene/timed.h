#pragma once

#include "scene/profile_sample.h"

#include <chrono>
#include <vector>

namespace vantrel {

// Work without a label is done, but not noted.
void timed(std::vector<ProfileSample>& profile, std::string_view label, const auto& work) {
    using Clock = std::chrono::steady_clock;
    const auto start = Clock::now();
    work();
    if (!label.empty())
        profile.push_back({label, std::chrono::duration<f32, std::milli>(Clock::now() - start).count()});
}

} // namespace vantrel
