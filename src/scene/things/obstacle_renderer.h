#pragma once

#include "scene/things/model.h"

namespace vantrel {
struct Frame;
}

namespace vantrel::obstacles {

// The bare obstacles that a world may start with; all others belong to something that is drawn anyway.
class ObstacleRenderer {
public:
    ObstacleRenderer();

    void update(const Frame& frame);
    void cast(gpu::Pass& pass) const { model_.draw(pass, caster_, instances_.buffer); }
    void draw(gpu::Pass& pass) const { model_.draw(pass, pipeline_, instances_.buffer); }

private:
    gpu::List<Vec4> instances_{"obstacles"}; // position and radius
    Model model_;
    gpu::Pipeline pipeline_, caster_;
};

} // namespace vantrel::obstacles
