#pragma once

#include "app/switches.h"
#include "scene/profile_sample.h"

#include <span>
#include <vector>

namespace vantrel {

struct SimSnapshot;

// Milliseconds that the stages of the frame took.
struct StageTimes {
    f32 snapshot = 0;
    f32 drawing = 0; // the renderers' updates and their draws
    f32 present = 0;
};

// Sums over the frames since the last report.
struct FrameStats {
    std::optional<f64> since_s;
    u32 frames = 0;
    StageTimes stages;
    std::vector<ProfileSample> profile; // by label
};

void add_profile(FrameStats& stats, std::span<const ProfileSample> samples);

// Once a second this logs the frame rate, prints the lines that the switches ask for, and begins anew.
void count_frame(FrameStats& stats, f64 now_s, const Switches& switches, const SimSnapshot& snapshot, f64 altitude_m);

} // namespace vantrel
