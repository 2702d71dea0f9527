#pragma once

#include "gpu/context.h"
#include "scene/frame.h"
#include "scene/profile_sample.h"
#include "scene/switches.h"

#include <memory>

namespace vantrel {

struct Renderers;

// The picture of the world: every renderer, updated and drawn in their order.
class Scene {
public:
    explicit Scene(const SceneSwitches& switches = {});
    ~Scene();

    // Forgets all that was shown of the world before.
    void begin_world(u64 seed);

    void update(const FrameInput& input, RobotPoses& robots, const gpu::GpuContext& context);
    // The shadows, then the world. Gives the pass in which the interface goes on top.
    gpu::Pass draw(const gpu::GpuContext& context);

    // In place of both, behind the menus: the stars alone, slowly turning. It needs no world.
    gpu::Pass draw_menu_sky(const gpu::GpuContext& context, f32 menu_s);

    // False while ground for the present view is still being built.
    bool is_settled() const;

    std::span<const ProfileSample> profile() const { return profile_; }
    const Renderers& renderers() const { return *renderers_; }

private:
    std::unique_ptr<Renderers> renderers_;
    gpu::Buffer block_;
    std::vector<ProfileSample> profile_;
    bool from_ground_ = false;
    bool on_stand_ = false;
};

} // namespace vantrel
