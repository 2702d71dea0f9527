#pragma once

#include "simulation/navigation/buckets.h"

#include <span>
#include <vector>

namespace vantrel {

// Finds the robots within touching distance of a point at a cost that depends on the crowd's density alone.
// Its small cells repeat like wallpaper over one projection of the planet: a query can meet robots that are
// far away, but never misses one within `REACH_M`.
class ContactGrid {
public:
    static constexpr f64 REACH_M = 2.6;

    // Any `centre` is correct; one among the robots keeps the projection from crowding them. In a part of a crowd those
    // near a point are met in the same order as in the whole, if both are sorted into cells for as many robots.
    void rebuild(DVec3 centre, std::span<const u32> robots, std::span<const DVec3> positions, usize cells_for);

    // Neighbours in space are mostly neighbours in this list.
    std::span<const u32> robots() const { return buckets_.robots(); }

    // Visits stretches of `robots()` that together hold everyone near `position`.
    template <class Visit>
    void around(DVec3 position, Visit&& visit) const {
        const GridCell cell = cell_of(position);
        for (i32 step = -1; step <= 1; ++step) {
            const i32 row = (cell.row + step) & last_;
            visit(buckets_.stretch(row, cell.column - 1, cell.column + 1));
            if (cell.column == 0) visit(buckets_.stretch(row, last_, last_));
            if (cell.column == last_) visit(buckets_.stretch(row, 0, 0));
        }
    }

    // How many robots share the cell of `position`.
    usize count_at(DVec3 position) const {
        const GridCell cell = cell_of(position);
        return buckets_.robots(buckets_.stretch(cell.row, cell.column, cell.column)).size();
    }

private:
    static constexpr i32 LONGEST_PERIOD = 512;

    // Shifted by more than the planet's size, so that truncation rounds down, and by half a period.
    i32 line_of(f64 metres) const {
        return saturate_cast<i32>(metres * (1 / REACH_M) + LONGEST_PERIOD * 8192.5) & last_;
    }

    GridCell cell_of(DVec3 position) const {
        const DVec2 point = plane_.coordinates(position);
        return {line_of(point.y), line_of(point.x)};
    }

    i32 last_ = 0; // row or column of one period, whose length is a power of two
    TangentPlane plane_;
    Buckets buckets_;
    std::vector<PlacedRobot> placed_;
};

} // namespace vantrel
