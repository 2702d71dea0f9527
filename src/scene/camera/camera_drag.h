#pragma once

#include "scene/camera/orbit_camera.h"

#include <vector>

namespace vantrel {

// One pan: the ground that was grabbed stays under the pointer, and a fast release flings the camera on.
// Times are seconds of any steady clock.
struct CameraDrag {
    struct Sample {
        f64 time_s = 0;
        DVec3 focus;
    };

    std::optional<DVec3> grab;
    std::vector<Sample> samples;
    bool print_long_steps = false;

    void begin(OrbitCamera& camera, f32 aspect, DVec2 ndc, const Terrain& terrain, f64 now_s);
    void drag(OrbitCamera& camera, f32 aspect, DVec2 ndc, const Terrain& terrain, f64 now_s);
    void end(OrbitCamera& camera, f64 now_s);
};

} // namespace vantrel
