#include "scene/things/obstacle_renderer.h"

#include "scene/frame.h"
#include "scene/shadows/shadow_maps.h"

namespace vantrel::obstacles {

constexpr std::string_view SHADER = "scene/things/obstacle.glsl";

ObstacleRenderer::ObstacleRenderer()
    : model_("obstacle", mesh::obstacle_cylinder()), pipeline_(gpu::make_pipeline(model_pipeline<Vec4>(SHADER))),
      caster_(make_caster_pipeline(model_pipeline<Vec4>(SHADER))) {}

void ObstacleRenderer::update(const Frame& frame) {
    instances_.items.clear();
    for (const Obstacle& obstacle : frame.snapshot.start_obstacles) {
        const Vec3 foot = from_eye(frame.view, obstacle.centre, frame.terrain.height_at(obstacle.centre));
        instances_.items.push_back(with_w(foot, f32(obstacle.radius * PLANET_RADIUS_M)));
    }
    instances_.upload();
}

} // namespace vantrel::obstacles
