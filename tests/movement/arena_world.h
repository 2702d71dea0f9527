#pragma once

#include "movement/arena.h"
#include "simulation/movement/obstacle_list.h"

#include <gtest/gtest.h>

namespace vantrel::arena {

// Flat ground on which nobody lives yet.
class World : public testing::Test {
protected:
    RobotIndex add_robot(f64 east_m, f64 north_m, Side side = 0) {
        return test::add_robot(sim, at(east_m, north_m), side);
    }

    std::vector<RobotIndex> add_block(i32 columns, i32 rows, f64 east_m, Side side = 0) {
        std::vector<RobotIndex> block;
        for (i32 k = 0; k < columns * rows; ++k)
            block.push_back(add_robot(east_m + 3 * (k % columns), 3 * (k / columns - rows / 2), side));
        return block;
    }

    void set_obstacles(std::vector<Obstacle> obstacles) {
        sim.start_obstacles = std::move(obstacles);
        simulation::join_obstacles(sim);
        simulation::invalidate_obstacle_caches(sim);
    }

    void send(RobotIndex unit, f64 east_m, f64 north_m) {
        sim.unit_goal[unit] = at(east_m, north_m);
        sim.has_move[unit] = 1;
    }

    void run(u64 ticks) { test::run_ticks(sim, ticks); }

    DVec2 place(RobotIndex unit) const { return place_of(sim.unit_pos[unit]); }

    Simulation sim = test::empty_world();
};

} // namespace vantrel::arena
