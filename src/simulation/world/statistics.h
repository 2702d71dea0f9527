#pragma once

#include "base/types.h"

#include <array>

// Measurements. They never influence the world.
namespace vantrel {

struct TickCounters {
    u64 moving_units = 0;
    u64 route_checks = 0;
    u64 route_obstacle_tests = 0;
    u64 steer_obstacle_tests = 0;
    u64 pushout_obstacle_tests = 0;
    u64 separation_neighbours = 0;
    u64 swap_count = 0;
    u64 queue_wait_ticks = 0;

    void operator+=(const TickCounters& more) {
        moving_units += more.moving_units;
        route_checks += more.route_checks;
        route_obstacle_tests += more.route_obstacle_tests;
        steer_obstacle_tests += more.steer_obstacle_tests;
        pushout_obstacle_tests += more.pushout_obstacle_tests;
        separation_neighbours += more.separation_neighbours;
        swap_count += more.swap_count;
        queue_wait_ticks += more.queue_wait_ticks;
    }
};

struct TickTiming {
    f32 ticks_per_second = 0;
    f32 tick_ms = 0;
    f32 tick_ms_peak = 0; // within the current second
    f32 snapshot_ms = 0;
    f32 ai_ms = 0;
    f32 ai_screen_ms = 0;
    f32 ai_pulse_ms = 0;
    std::array<f32, 4> phase_ms{}; // economy, walker upkeep, the robot loop, separation and gait
    f32 rest_ms = 0;
};

} // namespace vantrel
