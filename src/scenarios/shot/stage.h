#pragma once

#include "scene/camera/orbit_camera.h"
#include "simulation/world/simulation.h"

namespace vantrel::shot {

// The world that a capture arranges, on the main thread and past the bus, and the camera that will see it.
struct Stage {
    const Terrain& terrain() const { return *sim.terrain; }

    // Not bound by how low a player may go.
    void hover_at(f64 altitude_m);
    // QORV_ALT, if it is set.
    void hover_by_default_at(f64 altitude_m);
    void run_ticks(u32 count);

    // In metres from the planet's centre.
    DVec3 above_ground(DVec3 place, f64 height_m) const;

    Simulation& sim;
    OrbitCamera& camera;
    u32 live_ticks = 0; // still to be played before the camera, for what only the picture remembers: fire, dust, tracks
};

// 0 is north, 90 east.
DVec3 bearing_at(DVec3 place, f64 degrees);

struct Spot {
    DVec3 place;
    f64 score = 0;
};

// Of a square grid around the centre, the first point with the lowest `score(place, cells from the centre)`.
template <class Score>
Spot best_spot(DVec3 centre, int half_cells, f64 cell_m, const Score& score) {
    Spot best{centre, std::numeric_limits<f64>::max()};
    for (int i = -half_cells; i <= half_cells; ++i) {
        for (int j = -half_cells; j <= half_cells; ++j) {
            const DVec3 place = point_beside(centre, i * cell_m, j * cell_m);
            if (const f64 value = score(place, std::sqrt(i * i + j * j)); value < best.score) best = {place, value};
        }
    }
    return best;
}

} // namespace vantrel::shot
