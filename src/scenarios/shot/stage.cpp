#include "scenarios/shot/stage.h"

#include "base/env.h"
#include "simulation/step.h"

namespace vantrel::shot {

void Stage::hover_at(f64 altitude_m) {
    camera.altitude_m = camera.target_altitude_m = clamp(altitude_m, 1.0, OrbitCamera::MAX_ALTITUDE_M);
}

void Stage::hover_by_default_at(f64 altitude_m) { hover_at(env::number<f64>("QORV_ALT").value_or(altitude_m)); }

void Stage::run_ticks(u32 count) {
    for (u32 i = 0; i < count; ++i) simulation::step(sim);
}

DVec3 Stage::above_ground(DVec3 place, f64 height_m) const {
    return place * (PLANET_RADIUS_M + terrain().height_at(place) + height_m);
}

DVec3 bearing_at(DVec3 place, f64 degrees) {
    const auto [east, north] = tangent_basis(place);
    return east * std::sin(radians(degrees)) + north * std::cos(radians(degrees));
}

} // namespace vantrel::shot
