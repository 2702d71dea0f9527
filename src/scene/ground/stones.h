#pragma once

#include "base/vec.h"
#include "gpu/pass.h"

#include <array>

namespace vantrel {

struct Frame;
class GlobeRenderer;

// Laid out as the GPU reads it.
struct RockInstance {
    Vec3 position;
    f32 scale = 0;
    Vec3 up;
    f32 spin = 0;
    Vec3 tint;
    f32 alpha = 1;
};
static_assert(sizeof(RockInstance) == 48);

// What a stone is made of, as the alpha of its RockInstance.
enum class StoneKind : u8 { Sand, Basalt, Ore, Ice, Slab };

// The stones of one frame. No two look alike: the shader chisels each from the same lump, by its spin.
class Stones {
public:
    Stones();

    void clear();
    // Its position is relative to the eye. Passes over what is too small or too far aside to matter to the picture.
    void add(const RockInstance& stone, const Frame& frame);
    void upload();

    void draw(gpu::Pass& pass, const GlobeRenderer& globe) const;
    void draw_casters(gpu::Pass& pass) const;

private:
    struct Detail {
        gpu::Buffer vertices, indices;
        gpu::List<RockInstance> stones{"stones"};
    };

    void draw_with(gpu::Pass& pass, const gpu::Pipeline& pipeline) const;

    std::array<Detail, 3> details_; // coarsest first
    gpu::Pipeline pipeline_, caster_pipeline_;
};

// How many pixels a metre takes at a place relative to the eye.
f32 pixels_per_metre(const Frame& frame, Vec3 position);

} // namespace vantrel
