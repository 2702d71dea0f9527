#pragma once

#include "gpu/context.h"
#include "scene/frame.h"
#include "scene/profile_sample.h"
#include "scene/switches.h"

#include <memory>

namespace vantrel {

struct Renderers;
struct StandLayers;
namespace sky {
struct SkyRenderer;
}
namespace globe {
class PackMaps;
}

// As in scene.glsl.
struct SceneBlock {
    Mat4 view_proj;
    Vec4 sun_dir_time, vertical_altitude, right_tan_x, up_tan_y, forward_atmosphere, eye, viewport;
};

// The picture of the world: every renderer, updated and drawn in their order.
class Scene {
public:
    explicit Scene(const SceneSwitches& switches = {});
    ~Scene();

    // In every frame, after its picture is shown: builds a little of what the next pictures may need, so that no world
    // waits for all of its shaders and textures. `next_ground` is that of the next world, if it is known.
    void prepare(const SceneOptions& options, const Terrain* next_ground = nullptr);

    // Forgets all that was shown of the world before.
    void begin_world(u64 seed);
    // Empty at the beginning of each world.
    globe::PackMaps& pack_maps();

    // What is outlined from the next update on.
    void set_shapes(const ShapesSwitches& solids, const StandLayers& stand);

    void update(const FrameInput& input, RobotPoses& robots, const gpu::GpuContext& context);
    // The shadows, then the world. Gives the pass in which the interface goes on top.
    gpu::Pass draw(const gpu::GpuContext& context);

    // In place of both, behind the menus: the stars alone, slowly turning. It needs no world.
    gpu::Pass draw_menu_sky(const gpu::GpuContext& context, f32 menu_s);

    // False while ground for the present view is still being built.
    bool is_settled() const;

    std::span<const ProfileSample> profile() const { return profile_; }
    // Only once they are built.
    const Renderers& renderers() const { return *renderers_; }

private:
    void build_renderers();

    SceneSwitches switches_;
    std::unique_ptr<sky::SkyRenderer> menu_sky_;
    std::unique_ptr<Renderers> renderers_;
    SceneBlock block_;
    gpu::Buffer block_buffer_;
    std::vector<ProfileSample> profile_;
    bool from_ground_ = false;
    bool on_stand_ = false;
};

} // namespace vantrel
