#include "simulation/navigation/flow_field.h"

#include <algorithm>
#include <array>
#include <bit>
#include <limits>

namespace vantrel {
namespace {

constexpr f64 SHORTEST_EXTENT_M = 25;
constexpr f64 OBSTACLE_REACH_M = 200;
constexpr f64 BORDER_M = 140;
constexpr i32 MOST_CELLS_PER_SIDE = 400;
constexpr i32 WALL_SIGHT_CELLS = 6;
constexpr i32 WALLS_OF_A_POCKET = 5;
constexpr f64 COST_PER_METRE = 16;
constexpr u32 UNREACHED = std::numeric_limits<u32>::max();
constexpr i32 RESCUE_RINGS = 4;
constexpr usize MOST_TRACE_STEPS = 256;

// The order settles ties: east, west, north, south, then the diagonals.
constexpr std::array<GridCell, 8> NEIGHBOURS{{{0, 1}, {0, -1}, {1, 0}, {-1, 0}, {1, 1}, {-1, 1}, {1, -1}, {-1, -1}}};

GridCell moved(GridCell cell, GridCell by, i32 times = 1) {
    return {cell.row + by.row * times, cell.column + by.column * times};
}

f64 step_length(GridCell step) { return std::sqrt(static_cast<f64>(step.row * step.row + step.column * step.column)); }

f64 square_distance_m(const TangentPlane& plane, DVec3 position) {
    const DVec2 point = plane.coordinates(position);
    return max(std::abs(point.x), std::abs(point.y));
}

std::optional<SquareGrid> lay_grid(DVec3 goal, DVec3 start, std::span<const Obstacle> obstacles, f64 margin_m) {
    const TangentPlane plane = TangentPlane::at(normalize(start + goal));
    const f64 extent = max(margin_m, 0.0) + max(square_distance_m(plane, start), square_distance_m(plane, goal));
    if (!(extent >= SHORTEST_EXTENT_M)) return std::nullopt;

    f64 with_obstacles = extent;
    bool any_obstacle = false;
    for (const Obstacle& obstacle : obstacles) {
        const f64 distance = square_distance_m(plane, obstacle.centre);
        const f64 radius = obstacle.radius * PLANET_RADIUS_M;
        if (distance - radius >= extent + OBSTACLE_REACH_M) continue;
        any_obstacle = true;
        with_obstacles = max(with_obstacles, distance + radius);
    }

    const f64 half = clamp(with_obstacles + BORDER_M, 150.0, 8000.0);
    const f64 cell = min(any_obstacle ? 24.0 : 60.0, max(5.0, extent / 90));
    const i32 cells = max(saturate_cast<i32>(std::ceil(2 * half / cell)), 8);
    if (cells > MOST_CELLS_PER_SIDE)
        return SquareGrid{plane, half, 2 * half / MOST_CELLS_PER_SIDE, MOST_CELLS_PER_SIDE};
    return SquareGrid{plane, half, cell, cells};
}

struct Ground {
    bool blocked = false;
    u8 walls = 0; // one bit for each direction in which a blocked cell is in sight
    u32 cost = UNREACHED;
};

void block(const SquareGrid& grid, GridCell cell, std::vector<Ground>& ground) {
    ground[grid.index_of(cell)].blocked = true;
    for (usize direction = 0; direction < NEIGHBOURS.size(); ++direction) {
        for (i32 steps = 1; steps <= WALL_SIGHT_CELLS; ++steps) {
            const GridCell seer = moved(cell, NEIGHBOURS[direction], steps);
            if (grid.holds(seer)) ground[grid.index_of(seer)].walls |= static_cast<u8>(1U << direction);
        }
    }
}

void mark_obstacle(const SquareGrid& grid, const Obstacle& obstacle, f64 pad, std::vector<Ground>& ground) {
    const f64 reach = obstacle.radius + pad + 0.5 * grid.cell_size / PLANET_RADIUS_M;
    const f64 box_m = reach * PLANET_RADIUS_M + 1;
    const DVec2 centre = grid.plane.coordinates(obstacle.centre);
    for (i32 row = grid.line_of(centre.y - box_m); row <= grid.line_of(centre.y + box_m); ++row) {
        for (i32 column = grid.line_of(centre.x - box_m); column <= grid.line_of(centre.x + box_m); ++column) {
            const GridCell cell{row, column};
            if (ground[grid.index_of(cell)].blocked) continue;
            if (chord_squared(grid.centre_of(cell), obstacle.centre) < reach * reach) block(grid, cell, ground);
        }
    }
}

// What a step costs, by its direction and the number of walls in sight of the cell it enters.
auto step_costs(f64 cell_size) {
    std::array<std::array<u32, NEIGHBOURS.size() + 1>, NEIGHBOURS.size()> costs{};
    for (usize direction = 0; direction < costs.size(); ++direction) {
        for (i32 walls = 0; walls <= 8; ++walls) {
            const f64 pocket = walls >= WALLS_OF_A_POCKET ? walls * cell_size * COST_PER_METRE : 0;
            costs[direction][static_cast<usize>(walls)] =
                saturate_cast<u32>(step_length(NEIGHBOURS[direction]) * cell_size * COST_PER_METRE + pocket);
        }
    }
    return costs;
}

// Dijkstra without a heap: no step costs less than one band, so the cells of the cheapest band are final in any
// order. Costs cannot overflow: the dearest step into each of all cells stays below 2^31.
void spread_costs(const SquareGrid& grid, GridCell goal, std::vector<Ground>& ground) {
    const auto costs = step_costs(grid.cell_size);
    const u32 band_width = costs[0][0];
    std::array<std::vector<GridCell>, 16> bands; // a ring, longer than the dearest step
    usize waiting = 0;
    const auto reach = [&](GridCell cell, u32 cost) {
        ground[grid.index_of(cell)].cost = cost;
        bands[cost / band_width % bands.size()].push_back(cell);
        ++waiting;
    };

    reach(goal, 0);
    for (usize band = 0; waiting > 0; ++band) {
        std::vector<GridCell>& cells = bands[band % bands.size()];
        for (const GridCell cell : cells) {
            const u32 cost = ground[grid.index_of(cell)].cost;
            for (usize direction = 0; direction < NEIGHBOURS.size(); ++direction) {
                const GridCell next = moved(cell, NEIGHBOURS[direction]);
                if (!grid.holds(next)) continue;
                const Ground& there = ground[grid.index_of(next)];
                const u32 next_cost = cost + costs[direction][static_cast<usize>(std::popcount(there.walls))];
                if (!there.blocked && next_cost < there.cost) reach(next, next_cost);
            }
        }
        waiting -= cells.size();
        cells.clear();
    }
}

// A blocked cell beside a free one gets a direction too: walkers cut corners, and must not be sent back for it.
u8 cheapest_direction(const SquareGrid& grid, GridCell cell, const std::vector<Ground>& ground) {
    u32 best_cost = ground[grid.index_of(cell)].cost;
    u8 best = FlowField::NO_DIRECTION;
    for (u8 direction = 0; direction < NEIGHBOURS.size(); ++direction) {
        const GridCell next = moved(cell, NEIGHBOURS[direction]);
        if (!grid.holds(next) || ground[grid.index_of(next)].cost >= best_cost) continue;
        best_cost = ground[grid.index_of(next)].cost;
        best = direction;
    }
    return best;
}

std::optional<GridCell> nearest_cell(const SquareGrid& grid, GridCell around, const auto& is_wanted) {
    for (i32 ring = 1; ring <= RESCUE_RINGS; ++ring) {
        for (i32 row = -ring; row <= ring; ++row) {
            for (i32 column = -ring; column <= ring; column += std::abs(row) == ring ? 1 : 2 * ring) {
                const GridCell cell = moved(around, {row, column});
                if (grid.holds(cell) && is_wanted(grid.index_of(cell))) return cell;
            }
        }
    }
    return std::nullopt;
}

// None for a goal inside an obstacle. One that is merely close to it is reached by way of the nearest free cell.
std::optional<GridCell> cell_leading_to(DVec3 goal, const SquareGrid& grid, std::span<const Obstacle> obstacles,
                                        const std::vector<Ground>& ground) {
    const std::optional<GridCell> cell = grid.cell_of(goal);
    const auto is_free = [&](usize index) { return !ground[index].blocked; };
    if (!cell || is_free(grid.index_of(*cell))) return cell;
    const auto holds_goal = [&](const Obstacle& obstacle) {
        return chord_squared(obstacle.centre, goal) < square(obstacle.radius);
    };
    return std::ranges::any_of(obstacles, holds_goal) ? std::nullopt : nearest_cell(grid, *cell, is_free);
}

} // namespace

std::optional<FlowField> FlowField::build(DVec3 goal, DVec3 start, std::span<const Obstacle> obstacles, f64 pad,
                                          f64 margin_m) {
    const std::optional<SquareGrid> grid = lay_grid(goal, start, obstacles, margin_m);
    if (!grid) return std::nullopt;

    std::vector<Ground> ground(grid->cell_count());
    for (const Obstacle& obstacle : obstacles) mark_obstacle(*grid, obstacle, pad, ground);
    const std::optional<GridCell> last_cell = cell_leading_to(goal, *grid, obstacles, ground);
    if (!last_cell) return std::nullopt;
    spread_costs(*grid, *last_cell, ground);

    FlowField field{*grid, goal, {}};
    field.dirs.reserve(ground.size());
    for (i32 row = 0; row < grid->cells_per_side; ++row) {
        for (i32 column = 0; column < grid->cells_per_side; ++column) {
            field.dirs.push_back(cheapest_direction(*grid, {row, column}, ground));
        }
    }
    return field;
}

std::optional<DVec3> FlowField::direction_at(DVec3 position) const {
    const std::optional<GridCell> cell = grid.cell_of(position);
    if (!cell) return std::nullopt;

    if (const u8 direction = dirs[grid.index_of(*cell)]; direction < NO_DIRECTION) {
        const GridCell step = NEIGHBOURS[direction];
        const DVec3 flow =
            grid.plane.axis_u * static_cast<f64>(step.column) + grid.plane.axis_v * static_cast<f64>(step.row);
        return normalize_or(reject(flow, position), flow);
    }
    const auto flows = [&](usize index) { return dirs[index] != NO_DIRECTION; };
    const std::optional<GridCell> rescue = nearest_cell(grid, *cell, flows);
    if (!rescue) return std::nullopt;
    return tangent_toward(position, grid.centre_of(*rescue));
}

std::vector<DVec3> FlowField::trace_path(DVec3 start) const {
    const f64 step = 0.9 * grid.cell_size / PLANET_RADIUS_M;
    const f64 arrival_sq = square(1.5 * grid.cell_size / PLANET_RADIUS_M);

    std::vector<DVec3> path{normalize(start)};
    while (path.size() <= MOST_TRACE_STEPS && chord_squared(path.back(), goal) >= arrival_sq) {
        const std::optional<DVec3> direction = direction_at(path.back());
        if (!direction) break;
        path.push_back(great_circle_step(path.back(), *direction, step));
    }
    path.push_back(goal);
    return path;
}

} // namespace vantrel
