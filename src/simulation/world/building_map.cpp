#include "simulation/world/building_map.h"

#include <algorithm>

namespace vantrel {

void BuildingMap::rebuild(std::span<const Building> buildings) {
    entries_.clear();
    if (!buildings.empty()) east_axis_ = tangent_basis(buildings.front().normal).first;
    for (usize index = 0; index < buildings.size(); ++index)
        entries_.push_back({dot(buildings[index].normal, east_axis_), buildings[index].normal, index});
    std::ranges::sort(entries_, {}, &Entry::east);
}

std::span<const BuildingMap::Entry> BuildingMap::strip(DVec3 point, f64 reach_m) const {
    const f64 east = dot(point, east_axis_);
    const f64 reach = angle_of_metres(reach_m);
    const auto first = std::ranges::lower_bound(entries_, east - reach, {}, &Entry::east);
    return {first, std::find_if(first, entries_.end(), [&](const Entry& entry) { return entry.east > east + reach; })};
}

} // namespace vantrel
