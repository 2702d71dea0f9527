#pragma once

#include "gpu/pass.h"
#include "scene/camera/view.h"
#include "scene/switches.h"

namespace vantrel {

struct Frame;

namespace globe {
class Cap;
}

inline constexpr u32 SHADOW_MAP_SIDE = 2048;

// The box of the world that one layer of the shadow map sees, looking along the sunlight.
struct Cascade {
    DVec3 centre; // metres from the planet's centre
    DVec3 sun{0, 0, 1};
    f32 extent_m = 1, depth_m = 1;

    f32 texel_m() const { return extent_m / SHADOW_MAP_SIDE; }
};

// The wanted box, moved by less than a texel onto the grid of the one before, so that shadow edges do not crawl.
Cascade snapped(Cascade wanted, const Cascade& before);

// From positions relative to the eye to x and y in -1..1 and depth in 0..1.
Mat4 light_matrix(const Cascade& cascade, DVec3 eye);

// The sun's shadows in two layers of depth: the things in the picture, and the mountains around it.
class ShadowMaps {
public:
    explicit ShadowMaps(const SceneSwitches& switches);

    void update(const Frame& frame, const globe::Cap& cap, f64 focus_height_m);
    // The pass in which the things draw themselves as casters; none while that layer is off.
    std::optional<gpu::Pass> begin_object_pass() const;
    // Draws only when the layer has gone stale.
    void draw_relief(const globe::Cap& cap);
    // For all lit shaders that follow.
    void bind(gpu::Pass& pass) const;

    // Whether a point, relative to the eye, lies well inside the layer of the things.
    bool covers(Vec3 position) const;
    Vec3 mapped(Vec3 position) const { return xyz(object_matrix_ * with_w(position, 1)); }
    // Prints what both layers hold; waits for the GPU.
    void dump() const;

    bool objects_on = false, relief_on = false;
    f64 sin_sun = 0; // at the camera's focus
    Cascade objects, relief;

private:
    void fit_relief(const Frame& frame, const globe::Cap& cap, DVec3 anchor);
    void upload(const Frame& frame, const globe::Cap& cap);

    std::optional<f32> forced_extent_m_;
    bool show_map_;
    Mat4 object_matrix_;
    bool relief_stale_ = true;
    u32 relief_age_ = 0; // frames
    DVec3 relief_cap_origin_;

    gpu::Texture map_;
    gpu::Target object_layer_, relief_layer_;
    gpu::Sampler sampler_ = gpu::make_sampler({.compare_depth = true});
    gpu::Buffer block_ = gpu::make_buffer("shadow-u");
    gpu::Pipeline relief_pipeline_;
};

// The same pipeline for drawing into the shadow map: CASTER is defined in its shader.
gpu::Pipeline make_caster_pipeline(gpu::PipelineDesc desc);

} // namespace vantrel
