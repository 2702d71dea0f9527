#pragma once

#include "gpu/pass.h"

namespace vantrel {
struct Frame;
}

namespace vantrel::lights {

inline constexpr usize LAMP_MAX = 48;

struct Lamp {
    DVec3 dir;
    f64 height_m = 0; // above the sphere
    f32 reach_m = 0;
    f32 strength = 0; // about 1 in full night
    Vec3 colour;
};

// One lamp over each working building near the camera, where it is night.
struct NightLamps {
    void update(const Frame& frame);
    // For all lit shaders that follow.
    void bind(gpu::Pass& pass) const;

    std::vector<Lamp> lamps; // nearest first
    gpu::Buffer block = gpu::make_buffer("lamps-u");
};

} // namespace vantrel::lights
