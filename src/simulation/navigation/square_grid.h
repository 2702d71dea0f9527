#pragma once

#include "simulation/navigation/tangent_plane.h"

#include <cmath>
#include <optional>

namespace vantrel {

struct GridCell {
    i32 row = 0;
    i32 column = 0;

    bool operator==(const GridCell&) const = default;
};

// A square of square cells around the centre of a tangent plane. Lengths are metres.
struct SquareGrid {
    TangentPlane plane;
    f64 half_extent = 0;
    f64 cell_size = 1;
    i32 cells_per_side = 1;

    VANTREL_FIELDS(plane, half_extent, cell_size, cells_per_side)

    // The row or column of a coordinate, held inside the grid.
    i32 line_of(f64 coordinate) const {
        return clamp(saturate_cast<i32>((coordinate + half_extent) / cell_size), 0, cells_per_side - 1);
    }

    std::optional<GridCell> cell_of(DVec3 position) const {
        const DVec2 point = plane.coordinates(position);
        if (!(std::abs(point.x) < half_extent && std::abs(point.y) < half_extent)) return std::nullopt;
        return GridCell{line_of(point.y), line_of(point.x)};
    }

    DVec3 centre_of(GridCell cell) const {
        return plane.position(
            {(cell.column + 0.5) * cell_size - half_extent, (cell.row + 0.5) * cell_size - half_extent});
    }

    bool holds(GridCell cell) const {
        return cell.row >= 0 && cell.row < cells_per_side && cell.column >= 0 && cell.column < cells_per_side;
    }

    usize cell_count() const { return index_of({cells_per_side, 0}); }
    usize index_of(GridCell cell) const { return static_cast<usize>(cell.row * cells_per_side + cell.column); }
};

} // namespace vantrel
