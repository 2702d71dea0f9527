#pragma once

#include "simulation/world/building.h"

#include <algorithm>
#include <span>
#include <vector>

namespace vantrel {

// Finds the buildings near a point without looking at all of them: they are kept sorted from west to east.
class BuildingMap {
public:
    void rebuild(std::span<const Building> buildings);

    // The lowest index that passes the test among the buildings within `reach_m` of the point.
    template <class Test>
    BuildingIndex first_near(DVec3 point, f64 reach_m, const Test& passes) const {
        BuildingIndex first;
        const f64 east = dot(point, east_axis_);
        const f64 reach = angle_of_metres(reach_m);
        auto entry = std::ranges::lower_bound(entries_, east - reach, {}, &Entry::east);
        for (; entry != entries_.end() && entry->east <= east + reach; ++entry)
            if (is_within(entry->place, point, reach_m) && (!first || entry->index < first) && passes(entry->index))
                first = entry->index;
        return first;
    }

private:
    struct Entry {
        f64 east = 0;
        DVec3 place;
        BuildingIndex index;
    };

    DVec3 east_axis_{1, 0, 0};
    std::vector<Entry> entries_;
};

} // namespace vantrel
