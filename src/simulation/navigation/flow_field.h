#pragma once

#include "simulation/navigation/obstacle.h"
#include "simulation/navigation/square_grid.h"

#include <optional>
#include <span>
#include <vector>

namespace vantrel {

// For every cell of a grid around a start and a goal, the way to the goal around the obstacles.
struct FlowField {
    static constexpr u8 NO_DIRECTION = 8; // the goal's cell, or one with no way to it
    static constexpr f64 MARGIN_M = 40;   // room for one robot to go round what lies at either end

    SquareGrid grid;
    DVec3 goal{0, 0, 1};
    std::vector<u8> dirs; // per cell, which of its eight neighbours comes next

    VANTREL_FIELDS(grid, goal, dirs)

    // None for a very short way and for a goal that is blocked or out of reach.
    // `pad` is an angle added to every obstacle's radius; `margin_m` widens the grid.
    static std::optional<FlowField> build(DVec3 goal, DVec3 start, std::span<const Obstacle> obstacles, f64 pad,
                                          f64 margin_m);

    // The unit tangent to follow. In a cell without a direction it leads to the nearest one that has one.
    std::optional<DVec3> direction_at(DVec3 position) const;

    // A polyline from `start` that always ends at the goal.
    std::vector<DVec3> trace_path(DVec3 start) const;
};

} // namespace vantrel
