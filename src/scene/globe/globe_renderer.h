#pragma once

#include "gpu/pass.h"
#include "scene/globe/cap.h"

namespace vantrel {

struct Frame;

// The ground of the whole planet.
class GlobeRenderer {
public:
    GlobeRenderer();

    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const;

    // The ground as it is drawn, in metres above the sphere; none outside the cap.
    std::optional<f64> visible_surface_height(DVec3 direction) const;
    const globe::Cap& cap() const { return cap_; }

private:
    globe::Cap cap_;
    gpu::Texture colour_map_;
    gpu::Sampler map_sampler_;
    gpu::Buffer block_ = gpu::make_buffer("globe-globals");
    gpu::Pipeline pipeline_;
};

} // namespace vantrel
