#pragma once

#include "gpu/pass.h"
#include "planet/pack/bakes.h"

namespace vantrel::globe {

// As in pack.glsl.
struct PackBlock {
    Vec4 window;   // its north-west corner on the planet's maps, and the inverses of its spans
    Vec4 eye_cell; // of the micro-relief: the whole numbers, then the fractions
    f32 window_weight = 0, micro_weight = 0;
    f32 window_level = 0, micro_level = 0; // more than the level of the colour map
};

// What a planet map pack adds to the look of the ground. A world without one holds no texture here.
class PackMaps {
public:
    void set_colours(RgbaImage map);
    void upload_micro_atlas(const MipChain& patches);
    void set_window(const DetailWindowImage& image);

    // In place of the built-in colour map.
    const std::optional<gpu::Texture>& colours() const { return colours_; }
    PackBlock block(DVec3 eye, f64 altitude_m, u32 colour_rows) const;
    // Textures 5 and 6.
    void bind(gpu::Pass& pass) const;

    bool needs_shader = false; // from the start of a world on a pack, so that none is built when the colours come

private:
    std::optional<gpu::Texture> colours_, window_, micro_atlas_;
    WindowPlacement placement_;
    gpu::Sampler sampler_ = gpu::make_sampler();
};

} // namespace vantrel::globe
