#pragma once

#include "models/objects.h"
#include "scene/shown_building.h"

namespace vantrel {

// A complete RoboFactory that has a rally point.
struct RallyMarker {
    DVec3 door, rally;

    friend bool operator==(const RallyMarker&, const RallyMarker&) = default;
};

void factory_rally_markers(std::span<const ShownBuilding> buildings, const SpecTable& specs, Side side,
                           std::vector<RallyMarker>& out);

std::vector<Obstacle> building_obstacles(std::span<const ShownBuilding> buildings, const SpecTable& specs);

// From the first place to the second around the given obstacles and the world's rocks; straight where no way is found.
std::vector<DVec3> plan_rally_route(std::vector<Obstacle> obstacles, u64 rock_seed, std::span<const Clearing> clearings,
                                    DVec3 from, DVec3 to);

// The ways that a side's new robots will walk.
class RallyRoutes {
public:
    explicit RallyRoutes(u64 rock_seed = 0) : rock_seed_(rock_seed) {}

    // Plans only when a rally point or the number of buildings has changed, and tells whether it did.
    bool refresh(std::span<const ShownBuilding> buildings, const SpecTable& specs, std::optional<Side> side);

    std::span<const std::vector<DVec3>> routes() const { return routes_; }

private:
    u64 rock_seed_;
    usize building_count_ = 0;
    std::vector<RallyMarker> markers_, latest_;
    std::vector<std::vector<DVec3>> routes_;
};

} // namespace vantrel
