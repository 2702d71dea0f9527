#include "simulation/snapshot/search.h"

#include "base/sphere.h"

namespace vantrel {

BuildingIndex nearest_building(const SimSnapshot& snapshot, DVec3 place, f64 reach_m, std::optional<Side> side) {
    BuildingIndex nearest;
    f64 least = angle_of_metres(reach_m);
    for (usize i = 0; i < snapshot.buildings.size(); ++i) {
        const BuildingView& building = snapshot.buildings[i];
        if ((side && building.side != *side) || !(chord(place, building.pos) < least)) continue;
        least = chord(place, building.pos);
        nearest = i;
    }
    return nearest;
}

} // namespace vantrel
