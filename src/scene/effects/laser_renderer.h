#pragma once

#include "scene/sprites.h"
#include "vocabulary/indices.h"

namespace vantrel {
struct Frame;
} // namespace vantrel

namespace vantrel::lasers {

// The fire of a battle: the beams with their flashes and sparks, and the end of the robots that they destroy.
class LaserRenderer {
public:
    void reset();
    // The scale is that of the robots, in metres per unit of their mesh.
    void update(const Frame& frame, f32 robot_scale);
    // Before the robots, which walk over the burnt ground.
    void draw_ground(gpu::Pass& pass) const;
    void draw(gpu::Pass& pass) const;

    usize beam_count() const { return beams_.items.size(); }
    usize blast_count() const { return blasts_.items.size(); }

private:
    // As in beam.glsl and blast.glsl.
    struct Beam {
        Vec4 muzzle_side, target_seed, scale_glare_strength;
    };
    struct Blast {
        Vec4 ground_age, scale_seed;
    };

    // A beam outlasts its target for a moment: most robots fall too quickly for the eye.
    struct Shot {
        RobotIndex target;
        DVec3 muzzle, hit; // metres from the planet's centre
        f32 side = 0, seed = 0;
        f32 strength = 1;
    };

    struct Loss {
        DVec3 ground; // metres from the planet's centre
        f32 age_s = 0, seed = 0;
    };

    void aim_beams(const Frame& frame, f32 robot_scale);
    void place_beams(const Frame& frame, f32 robot_scale);
    void note_losses(const Frame& frame);
    void place_blasts(const Frame& frame, f32 robot_scale);

    Sprites<Beam> beams_{"scene/effects/beam.glsl"};
    Sprites<Blast> blasts_{"scene/effects/blast.glsl"};
    std::vector<Shot> shots_;
    std::vector<Loss> losses_; // oldest first
    std::vector<u32> seen_alive_;
    u32 burning_ = 0; // the last so many blasts
    bool close_ = false;
};

} // namespace vantrel::lasers
