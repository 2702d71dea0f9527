#include "scene/placed_bodies.h"

namespace vantrel {

void place_bodies(std::vector<PlacedBody>& bodies, const FrameInput& input, std::span<const ShownBuilding> buildings) {
    const Terrain& terrain = *input.snapshot.terrain;
    std::vector<StandingBuilding> standing;
    for (const ShownBuilding& building : buildings)
        if (building.state == BuildingState::Operational)
            standing.push_back({building.kind, building.pos, building.heading});
    bodies = mesh::building_bodies(input.specs, standing, input.camera.focus, input.camera.altitude_m, terrain);
    for (const HopperView& hopper : input.snapshot.hoppers) {
        const HopperStance stance{hopper.pos,    hopper.body_up, hopper.heading,    hopper.ground_m,
                                  hopper.sill_m, hopper.ramp,    hopper.leg_lengths};
        if (auto body = mesh::hopper_body(stance, terrain.height_at(hopper.pos))) bodies.push_back(std::move(*body));
    }
}

} // namespace vantrel
