#pragma once

#include "base/random.h"
#include "scene/sprites.h"

namespace vantrel {
struct Frame;
struct HopperView;
} // namespace vantrel

namespace vantrel::dust {

// The dust that robots raise as they walk and work, and the cloud under a hopper's engines.
class DustRenderer {
public:
    void reset() { puffs_.clear(); }
    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const { sprites_.draw(pass); }

    usize count() const { return puffs_.size(); }

private:
    struct Source;

    struct Puff {
        DVec3 origin; // on the ground, in metres from the planet's centre
        Vec3 drift;   // how far it gets in all
        f32 radius_m = 0, opacity = 0, life_s = 0, seed = 0;
        f32 glow = 0; // of the engines
        f32 age_s = 0;
    };

    // As in dust.glsl.
    struct Sprite {
        Vec4 origin_life, drift_radius, opacity_seed_glow;
    };

    void raise(const Source& source, DVec3 place, f64 ground_m, f32 seconds, f32 strength);
    void raise_behind_robots(const Frame& frame);
    void raise_under(const HopperView& hopper, const Frame& frame);

    Sprites<Sprite> sprites_{"scene/effects/dust.glsl"};
    std::vector<Puff> puffs_;
    Pcg rng_ = world_rng(1);
    usize turn_ = 0;
};

} // namespace vantrel::dust
