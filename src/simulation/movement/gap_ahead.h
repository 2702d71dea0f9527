#pragma once

#include "base/sphere.h"

#include <optional>
#include <span>

namespace vantrel {

class ContactGrid;
struct Robots;

// How far the robot loop has come with one robot.
struct TurnProgress {
    bool done = false;
    bool stays_close = true; // it ends its turn within `SHORT_STEP` of where it began
};

inline constexpr f64 SHORT_STEP = angle_of_metres(0.22);

namespace simulation {

// Metres to the nearest group mate on the robot's way to `aim`; NO_DISTANCE when none is in sight.
// None while the answer depends on an earlier robot that is not done yet.
std::optional<f32> gap_ahead_m(const Robots& robots, u32 unit, DVec3 aim, const ContactGrid& contacts,
                               std::span<const TurnProgress> progress);

} // namespace simulation
} // namespace vantrel
