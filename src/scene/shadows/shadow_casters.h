#pragma once

#include "scene/shadows/blob_shadows.h"

#include <optional>

namespace vantrel {

struct Frame;
struct Renderers;

// Of the last frame. Range is the distance from the camera's focus within which everything in view gets a shadow.
struct ShadowCounts {
    u32 units_in_range = 0, units_shadowed = 0;
    u32 buildings_in_range = 0, buildings_shadowed = 0;
    u32 map_units = 0, map_boxes = 0; // robots, and all other things, in the shadow map
    u32 map_refused = 0;              // robots that had to do with a blob
};

// Sees to it that everything near the camera has a shadow: in the map, or else as a blob.
struct Shadows {
    // A capacity makes both lists shorter than they would be.
    explicit Shadows(std::optional<u32> capacity);

    BlobShadows blobs;
    ShadowCounts counts;
    usize most_mapped_units;
};

// After the robots and the rocks, and before the lamps: it uses those of the frame before.
void update_shadows(Renderers& renderers, const Frame& frame);
// Fills both layers of the shadow map.
void draw_shadow_maps(Renderers& renderers);

} // namespace vantrel
