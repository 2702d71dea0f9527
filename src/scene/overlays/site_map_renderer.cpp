#include "scene/overlays/site_map_renderer.h"

#include "scene/frame.h"

namespace vantrel::sitemap {

void SiteMapRenderer::update(const Frame& frame) {
    tiles_.items.clear();
    for (const SiteCell& cell : frame.site_cells) {
        const Vec3 position = from_eye(frame.view, cell.pos, cell.ground_m);
        if (may_see(frame.view, position, cell.size_m))
            tiles_.items.push_back({with_w(position, cell.size_m), {cell.suitability}});
    }
    tiles_.upload();
}

} // namespace vantrel::sitemap
