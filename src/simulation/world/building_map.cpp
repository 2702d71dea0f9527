#include "simulation/world/building_map.h"

namespace vantrel {

void BuildingMap::rebuild(std::span<const Building> buildings) {
    entries_.clear();
    if (!buildings.empty()) east_axis_ = tangent_basis(buildings.front().normal).first;
    for (usize index = 0; index < buildings.size(); ++index)
        entries_.push_back({dot(buildings[index].normal, east_axis_), buildings[index].normal, index});
    std::ranges::sort(entries_, {}, &Entry::east);
}

} // namespace vantrel
