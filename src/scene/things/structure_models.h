#pragma once

#include "models/building_kind.h"
#include "scene/things/model.h"

namespace vantrel::structures {

inline constexpr usize MOST_DOORS = 8;

// What the building shaders need of all kinds, made once from their meshes.
struct StructureModels {
    // As in structure_kind.glsl; lengths are model units.
    struct Shape {
        Vec4 radius_height_lift_rim;
        Vec4 hall; // half width, ceiling, half depth; 0 without a closed one
        std::array<Vec4, MOST_DOORS> doorway_low, doorway_high; // the hull is left out here while a door is open
    };

    struct Kind {
        gpu::Range outside, hall, halos; // of the indices; the hall is the part that only shows from within
    };

    StructureModels();
    void bind(gpu::Pass& pass) const;

    std::array<Kind, BUILDING_KIND_COUNT> kinds;
    std::optional<Model> model;
    gpu::Buffer shapes = gpu::make_buffer("structure-shapes");
    gpu::Texture cover; // one kind above the other
    gpu::Sampler sampler = gpu::make_sampler();
};

} // namespace vantrel::structures
