#include "scene/placed_bodies.h"

#include "scene/things/structure_renderer.h"

namespace vantrel {

void place_bodies(std::vector<PlacedBody>& bodies, const FrameInput& input, std::span<const ShownBuilding> buildings) {
    const Terrain& terrain = *input.snapshot.terrain;
    bodies.clear();
    for (const ShownBuilding& building : buildings) {
        if (building.state != BuildingState::Operational) continue;
        if (!mesh::decks_show(building.pos, input.camera.focus, input.camera.altitude_m)) continue;
        const StandingBuilding standing{building.kind, building.pos, building.heading,
                                        structures::gate_openings(building)};
        bodies.push_back(mesh::building_body(input.specs, standing, terrain));
    }
    for (const HopperView& hopper : input.snapshot.hoppers) {
        const HopperStance stance{hopper.pos,    hopper.body_up, hopper.heading,    hopper.ground_m,
                                  hopper.sill_m, hopper.ramp,    hopper.leg_lengths};
        if (auto body = mesh::hopper_body(stance, terrain.height_at(hopper.pos))) bodies.push_back(std::move(*body));
    }
}

} // namespace vantrel
