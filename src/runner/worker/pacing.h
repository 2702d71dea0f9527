#pragma once

#include "base/types.h"

#include <chrono>

// When the worker steps, as pure functions of time.
namespace vantrel::sim_thread {

using Clock = std::chrono::steady_clock;

inline constexpr u64 NO_HORIZON = UINT64_MAX;

// The whole ticks in a stretch of time; none in a negative one.
u64 ticks_in(Clock::duration time);

// The tick that a world in a network match aims for: a little behind the match clock, so that the commands of both
// players arrive in time, and never past the horizon.
u64 lock_step_target(Clock::duration since_match_start, u64 horizon);

// The least time between two steps of a world that is `lag` ticks behind its target.
std::chrono::nanoseconds lock_step_pace(u64 lag);

} // namespace vantrel::sim_thread
