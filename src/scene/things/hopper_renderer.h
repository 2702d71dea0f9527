#pragma once

#include "scene/things/model.h"

namespace vantrel {
struct Frame;
}

namespace vantrel::hoppers {

// As in hopper_pose.glsl.
struct Instance {
    Vec4 origin_side, up_throttle, forward_wreck;
    Vec4 legs_ramp_sill_altitude;
    std::array<f32, 8> leg_lengths{}; // six, and two to fill up
    Vec4 ground_normal_cut;
};

class HopperRenderer {
public:
    HopperRenderer();

    void reset() { facings_.clear(); }
    void update(const Frame& frame);
    void cast(gpu::Pass& pass) const;
    // The scorched ground under wrecks: before anything that stands on it.
    void draw_ground(gpu::Pass& pass) const;
    void draw(gpu::Pass& pass) const;
    // After everything solid.
    void draw_flames(gpu::Pass& pass) const;

private:
    gpu::List<Instance> instances_{"hoppers"};
    gpu::Range wrecks_;          // the last of them
    std::vector<DVec3> facings_; // by hopper, as last drawn
    Model hull_, flames_;
    gpu::Pipeline pipeline_, wreck_pipeline_, caster_, flame_pipeline_, scorch_pipeline_;
};

} // namespace vantrel::hoppers
