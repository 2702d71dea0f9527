#include "app/frame/picture.h"

#include "app/app.h"
#include "app/display.h"

namespace vantrel {
namespace {

void lay_out_interface(App& app) {
    Display& display = *app.display;
    app.menu.ui_scale = app.view.ui_scale();
    app.menu.touch_layout = app.view.touch_ui;
    app.menu.begin(display.gpu.width, display.gpu.height);
    display.scene.draw_overlay(app.menu);
    display.menu.upload(app.menu);
}

} // namespace

void update_picture(App& app) {
    World& world = *app.world;
    const BuildMode* build = world.build_mode ? &*world.build_mode : nullptr;
    const FrameInput input{.snapshot = *world.snapshot,
                           .specs = *world.specs,
                           .camera = app.view.camera,
                           .options = app.options,
                           .mars_time_s = mars_time_s(app.switches, world.snapshot->tick),
                           .start_longitude = longitude_of(world.start_point),
                           .time_s = f32(app.clock.now_s),
                           .dt = app.clock.dt,
                           .overlay_side = world.observer ? std::nullopt : std::optional(world.local_side),
                           .ghost = build ? build->ghost : std::nullopt,
                           .site_cells = build ? build->grid.cells : std::span<const SiteCell>{},
                           .drag_box = app.input.drag_box()};
    app.display->scene.update(input, world.motion.poses, app.display->gpu);
    lay_out_interface(app);
}

void draw_picture(App& app) {
    gpu::Pass pass = app.display->scene.draw(app.display->gpu);
    app.display->menu.draw(pass);
}

} // namespace vantrel
