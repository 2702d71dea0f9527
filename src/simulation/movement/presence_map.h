#pragma once

#include "simulation/navigation/square_grid.h"

#include <bitset>

namespace vantrel {

// Where one side has robots, cell by cell: tells at a glance that none of them is near. Its cells repeat like those of
// the contact grid, only far more widely, so it may err toward true.
class PresenceMap {
public:
    static constexpr f64 REACH_M = 30;

    void clear(DVec3 centre) {
        plane_ = TangentPlane::at(centre);
        marked_.reset();
    }

    void mark(DVec3 position) { marked_[index_of(cell_of(position))] = true; }

    // False when nobody marked is within `REACH_M`.
    bool may_be_near(DVec3 position) const {
        const GridCell cell = cell_of(position);
        for (i32 row = cell.row - 1; row <= cell.row + 1; ++row)
            for (i32 column = cell.column - 1; column <= cell.column + 1; ++column)
                if (marked_[index_of({row, column})]) return true;
        return false;
    }

private:
    static constexpr i32 PERIOD = 512;

    static usize index_of(GridCell cell) {
        return static_cast<usize>((cell.row & (PERIOD - 1)) * PERIOD + (cell.column & (PERIOD - 1)));
    }

    // Shifted by more than the planet's size, so that truncation rounds down.
    static i32 line_of(f64 metres) { return saturate_cast<i32>(metres * (1 / REACH_M) + 1e6); }

    GridCell cell_of(DVec3 position) const {
        const DVec2 point = plane_.coordinates(position);
        return {line_of(point.y), line_of(point.x)};
    }

    TangentPlane plane_;
    std::bitset<PERIOD * PERIOD> marked_;
};

} // namespace vantrel
