#include "simulation/world/headquarters.h"

#include "simulation/world/buildings.h"

#include <algorithm>

namespace vantrel::simulation {

void collect_operational_hqs(std::span<const Building> buildings, Side side, std::vector<HqSite>& hqs) {
    hqs.clear();
    for (const Building& building : buildings)
        if (is_operational(building, side, BuildingKind::MainBase)) hqs.push_back({building.colony, building.normal});
}

const HqSite* nearest_hq(std::span<const HqSite> hqs, DVec3 point) {
    if (hqs.empty()) return nullptr;
    return &*std::ranges::min_element(hqs, {}, [&](const HqSite& hq) { return chord_squared(hq.position, point); });
}

const HqSite* home_hq(std::span<const HqSite> hqs, ColonyId colony, DVec3 position) {
    const auto own = std::ranges::find(hqs, colony, &HqSite::colony);
    return colony != 0 && own != hqs.end() ? &*own : nearest_hq(hqs, position);
}

bool deposit_serves_hq(std::span<const HqSite> hqs, DVec3 deposit, const HqSite* hq) {
    return !hq || (is_within(deposit, hq->position, COLONY_RANGE_M) && nearest_hq(hqs, deposit) == hq);
}

} // namespace vantrel::simulation
