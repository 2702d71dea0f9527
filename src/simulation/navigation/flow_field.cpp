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

// The grid's cells inside a blocked border that no step and no look from within leaves, so neither needs a check.
struct Board {
    i32 stride;
    std::vector<Ground> cells;
    std::array<i32, NEIGHBOURS.size()> steps{}; // from a cell's index to those of its neighbours

    explicit Board(i32 cells_per_side)
        : stride(cells_per_side + 2 * WALL_SIGHT_CELLS), cells(static_cast<usize>(stride * stride), {.blocked = true}) {
        for (i32 row = 0; row < cells_per_side; ++row)
            std::fill_n(cells.begin() + index_of({row, 0}), cells_per_side, Ground{});
        for (usize direction = 0; direction < steps.size(); ++direction)
            steps[direction] = NEIGHBOURS[direction].row * stride + NEIGHBOURS[direction].column;
    }

    i32 index_of(GridCell cell) const {
        return (cell.row + WALL_SIGHT_CELLS) * stride + cell.column + WALL_SIGHT_CELLS;
    }
    Ground& at(i32 index) { return cells[static_cast<usize>(index)]; }
    const Ground& at(i32 index) const { return cells[static_cast<usize>(index)]; }
};

void block(Board& board, i32 cell) {
    board.at(cell).blocked = true;
    for (usize direction = 0; direction < NEIGHBOURS.size(); ++direction)
        for (i32 steps = 1; steps <= WALL_SIGHT_CELLS; ++steps)
            board.at(cell + steps * board.steps[direction]).walls |= static_cast<u8>(1U << direction);
}

void mark_obstacle(const SquareGrid& grid, const Obstacle& obstacle, f64 pad, Board& board) {
    const f64 reach = obstacle.radius + pad + 0.5 * grid.cell_size / PLANET_RADIUS_M;
    const f64 box_m = reach * PLANET_RADIUS_M + 1;
    const DVec2 centre = grid.plane.coordinates(obstacle.centre);
    for (i32 row = grid.line_of(centre.y - box_m); row <= grid.line_of(centre.y + box_m); ++row) {
        for (i32 column = grid.line_of(centre.x - box_m); column <= grid.line_of(centre.x + box_m); ++column) {
            const GridCell cell{row, column};
            if (board.at(board.index_of(cell)).blocked) continue;
            if (chord_squared(grid.centre_of(cell), obstacle.centre) < reach * reach)
                block(board, board.index_of(cell));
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
void spread_costs(f64 cell_size, i32 goal, Board& board) {
    const auto costs = step_costs(cell_size);
    const u32 band_width = costs[0][0];
    std::array<std::vector<i32>, 16> bands; // a ring, longer than the dearest step
    usize waiting = 0;
    const auto reach = [&](i32 cell, u32 cost) {
        board.at(cell).cost = cost;
        bands[cost / band_width % bands.size()].push_back(cell);
        ++waiting;
    };

    reach(goal, 0);
    for (usize band = 0; waiting > 0; ++band) {
        std::vector<i32>& cells = bands[band % bands.size()];
        for (const i32 cell : cells) {
            const u32 cost = board.at(cell).cost;
            for (usize direction = 0; direction < NEIGHBOURS.size(); ++direction) {
                const i32 next = cell + board.steps[direction];
                const Ground& there = board.at(next);
                const u32 next_cost = cost + costs[direction][static_cast<usize>(std::popcount(there.walls))];
                if (!there.blocked && next_cost < there.cost) reach(next, next_cost);
            }
        }
        waiting -= cells.size();
        cells.clear();
    }
}

// A blocked cell beside a free one gets a direction too: walkers cut corners, and must not be sent back for it.
u8 cheapest_direction(const Board& board, i32 cell) {
    u32 best_cost = board.at(cell).cost;
    u8 best = FlowField::NO_DIRECTION;
    for (u8 direction = 0; direction < NEIGHBOURS.size(); ++direction) {
        const u32 cost = board.at(cell + board.steps[direction]).cost;
        if (cost >= best_cost) continue;
        best_cost = cost;
        best = direction;
    }
    return best;
}

std::optional<GridCell> nearest_cell(const SquareGrid& grid, GridCell around, const auto& is_wanted) {
    for (i32 ring = 1; ring <= RESCUE_RINGS; ++ring) {
        for (i32 row = -ring; row <= ring; ++row) {
            for (i32 column = -ring; column <= ring; column += std::abs(row) == ring ? 1 : 2 * ring) {
                const GridCell cell{around.row + row, around.column + column};
                if (grid.holds(cell) && is_wanted(cell)) return cell;
            }
        }
    }
    return std::nullopt;
}

// None for a goal inside an obstacle. One that is merely close to it is reached by way of the nearest free cell.
std::optional<GridCell> cell_leading_to(DVec3 goal, const SquareGrid& grid, std::span<const Obstacle> obstacles,
                                        const Board& board) {
    const std::optional<GridCell> cell = grid.cell_of(goal);
    const auto is_free = [&](GridCell place) { return !board.at(board.index_of(place)).blocked; };
    if (!cell || is_free(*cell)) return cell;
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

    Board board(grid->cells_per_side);
    for (const Obstacle& obstacle : obstacles) mark_obstacle(*grid, obstacle, pad, board);
    const std::optional<GridCell> last_cell = cell_leading_to(goal, *grid, obstacles, board);
    if (!last_cell) return std::nullopt;
    spread_costs(grid->cell_size, board.index_of(*last_cell), board);

    FlowField field{*grid, goal, {}};
    field.dirs.reserve(grid->cell_count());
    for (i32 row = 0; row < grid->cells_per_side; ++row)
        for (i32 column = 0; column < grid->cells_per_side; ++column)
            field.dirs.push_back(cheapest_direction(board, board.index_of({row, column})));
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
    const auto flows = [&](GridCell place) { return dirs[grid.index_of(place)] != NO_DIRECTION; };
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
