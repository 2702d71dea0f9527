#include "scene/placed_bodies.h"

namespace vantrel {

void place_bodies(std::vector<PlacedBody>& bodies, const SimSnapshot& snapshot, const SpecTable& specs,
                  const OrbitCamera& camera, std::span<const ShownBuilding> buildings) {
    const Terrain& terrain = *snapshot.terrain;
    bodies.clear();
    for (const ShownBuilding& building : buildings) {
        if (building.state != BuildingState::Operational) continue;
        if (!mesh::decks_show(building.pos, camera.focus, camera.altitude_m)) continue;
        bodies.push_back(mesh::building_body(specs, building.kind, building.pose, gate_openings(building)));
    }
    for (const HopperView& hopper : snapshot.hoppers) {
        const HopperStance stance{hopper.pos,    hopper.body_up, hopper.heading,    hopper.ground_m,
                                  hopper.sill_m, hopper.ramp,    hopper.leg_lengths};
        if (auto body = mesh::hopper_body(stance, terrain.height_at(hopper.pos))) bodies.push_back(std::move(*body));
    }
}

f32 pad_floor_m(const SpecTable& specs, Vec3 local) {
    // In the units of its model.
    constexpr f32 DECK = 1, DECK_RADIUS = 11.4f, BASE = 0.56f, BASE_RADIUS = 12, APRON_END = 14.3f, APRON_HALF = 2.6f;
    constexpr f32 SLOPE_RUN = 0.9f;
    const ModelScale scale = objects::model_scale(specs, BuildingKind::LandingPad);
    const Vec2 at = Vec2{std::abs(local.x), std::abs(local.z)} / f32(scale.radial);
    const auto share = [](f32 outside) { return clamp(1 - outside / SLOPE_RUN, 0.0f, 1.0f); };
    const f32 off_apron = max(max(at.x, at.y) - APRON_END, min(at.x, at.y) - APRON_HALF);
    const f32 base = BASE * share(min(length(at) - BASE_RADIUS, off_apron));
    return (base + (DECK - BASE) * share(length(at) - DECK_RADIUS)) * f32(scale.vertical);
}

} // namespace vantrel
