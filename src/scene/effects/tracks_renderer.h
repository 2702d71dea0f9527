#pragma once

#include "scene/sprites.h"

namespace vantrel {
struct Frame;
} // namespace vantrel

namespace vantrel::tracks {

// The footprints that robots leave while the camera is low enough to see them. They fade within a minute.
class TracksRenderer {
public:
    void reset();
    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const { sprites_.draw(pass); }

    usize count() const { return strides_.size(); }

private:
    // Four prints.
    struct Stride {
        DVec3 middle; // metres from the planet's centre
        Vec3 half_way;
        f32 age_s = 0;
    };

    // As in tracks.glsl.
    struct Sprite {
        Vec4 middle_depth, half_way;
    };

    void follow_robots(const Frame& frame);
    void place_strides(const Frame& frame, f32 clarity);

    Sprites<Sprite> sprites_{"scene/effects/tracks.glsl"};
    std::vector<Stride> strides_;  // oldest first
    std::vector<DVec3> last_step_; // by robot, in metres from the planet's centre
};

} // namespace vantrel::tracks
