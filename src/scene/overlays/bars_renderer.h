#pragma once

#include "scene/sprites.h"

namespace vantrel {
struct Frame;
} // namespace vantrel

namespace vantrel::bars {

// Over each working building, how full it is or how far along with what it makes.
class BarsRenderer {
public:
    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const { bars_.draw(pass); }

    usize count() const { return bars_.items.size(); }

private:
    // As in bar.glsl; in pixels.
    struct Bar {
        Vec4 centre_half_size, colour_fill, opacity_depth;
    };

    Sprites<Bar> bars_{"scene/overlays/bar.glsl"};
};

} // namespace vantrel::bars
