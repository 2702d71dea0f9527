#pragma once

#include "models/collision_part.h"
#include "scene/things/structure_models.h"

namespace vantrel {
struct Frame;
} // namespace vantrel

namespace vantrel::structures {

// As in structure_kind.glsl.
struct Instance {
    Vec4 origin_progress;
    Vec4 up_scale, forward_scale; // the scales are the vertical and the radial one
    Vec4 kind_side_running_plan;
    std::array<f32, MOST_DOORS> doors{};
};

// The buildings with their halls, the sites with their rings, and the ghost of the one being placed.
class StructureRenderer {
public:
    StructureRenderer();

    void update(const Frame& frame);
    void cast(gpu::Pass& pass) const;
    // What lies on the ground around them: before anything that stands on it.
    void draw_ground(gpu::Pass& pass) const;
    void draw(gpu::Pass& pass) const;
    // The glow of lights and what is not built yet: after everything solid.
    void draw_transparent(gpu::Pass& pass) const;

private:
    // Instances in the order of their kinds.
    struct Batch {
        void upload();

        gpu::List<Instance> list{"structure-instances"};
        std::array<gpu::Range, BUILDING_KIND_COUNT> of_kind;
    };

    void draw_batch(gpu::Pass& pass, const gpu::Pipeline& pipeline, const Batch& batch,
                    gpu::Range StructureModels::Kind::*part) const;

    StructureModels models_;
    Model ring_;
    Batch standing_, plans_;
    // The standing ones again: most are seen from outside, but doors and machines of the outer model reach into the
    // hall, and stand under its lamps for whoever is in there.
    Batch outsides_, entered_, halls_;
    gpu::Pipeline pipeline_, hall_pipeline_, caster_, plan_depth_, plan_pipeline_, ground_pipeline_, ring_pipeline_,
        halo_pipeline_;
};

} // namespace vantrel::structures
