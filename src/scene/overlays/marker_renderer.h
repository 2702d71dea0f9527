#pragma once

#include "scene/overlays/rally_routes.h"
#include "scene/overlays/strokes.h"
#include "scene/profile_sample.h"

namespace vantrel::markers {

// The player's plans on the ground: where robots march and gather, hoppers fly, new robots meet, and one may build.
class MarkerRenderer {
public:
    void reset(u64 rock_seed) { rally_ = RallyRoutes(rock_seed); }
    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const;

    std::span<const ProfileSample> profile() const { return profile_; }
    std::span<const Stroke> strokes() const { return strokes_.items; }

private:
    // As in goal.glsl.
    struct Goal {
        Vec4 position_flag, colour;
    };

    void add_zones(const Frame& frame, GroundLines& lines);
    void add_paths(const Frame& frame, GroundLines& lines);
    void add_rally_routes(const Frame& frame, GroundLines& lines);
    void add_goal(const Frame& frame, DVec3 place, const Pen& pen, bool flag = false);

    Sprites<Stroke> strokes_{"scene/overlays/stroke.glsl"};
    Sprites<Goal> goals_{"scene/overlays/goal.glsl"};
    RallyRoutes rally_;
    std::vector<DVec3> bases_, arc_;
    std::vector<ProfileSample> profile_;
};

} // namespace vantrel::markers
