#pragma once

#include "scene/sprites.h"

namespace vantrel {
struct Frame;
} // namespace vantrel

namespace vantrel::sitemap {

// While a building is being placed: green where it may stand, red where it may not.
class SiteMapRenderer {
public:
    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const { tiles_.draw(pass); }

private:
    // As in site_map.glsl.
    struct Tile {
        Vec4 position_size, suitability;
    };

    Sprites<Tile> tiles_{"scene/overlays/site_map.glsl"};
};

} // namespace vantrel::sitemap
