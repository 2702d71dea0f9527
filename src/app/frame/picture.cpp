#include "app/frame/picture.h"

#include "app/app.h"
#include "app/display.h"
#include "app/stand/stand.h"
#include "app/world/world.h"

namespace vantrel {

void update_picture(App& app) {
    app.display->menu.upload(app.menu);
    if (!is_game_running(app)) return;
    World& world = *app.world;
    const BuildMode* build = world.build_mode ? &*world.build_mode : nullptr;
    const u64 sky_tick = is_on_stand(app) ? 0 : world.snapshot->tick; // a world begins at noon
    const FrameInput input{.snapshot = *world.snapshot,
                           .specs = *world.specs,
                           .camera = app.view.camera,
                           .options = app.options,
                           .mars_time_s = mars_time_s(app.switches, sky_tick, world.match.has_value()),
                           .start_longitude = longitude_of(world.start_point),
                           .time_s = app.clock.animation_s(),
                           .dt = app.clock.dt,
                           .overlay_side = world.observer ? std::nullopt : std::optional(world.local_side),
                           .ghost = build ? build->ghost : std::nullopt,
                           .site_cells = build ? build->grid.cells : std::span<const SiteCell>{},
                           .buildings = world.buildings.list,
                           .bodies = world.bodies,
                           .mode = app.view.mode,
                           .bars = !app.ui.bars_hidden,
                           .bubbles = !app.ui.bubbles_hidden && app.view.mode != ViewMode::Intro,
                           .layout = &app.menu.layout};
    app.display->scene.set_shapes(app.stand->shapes, stand_layers(*app.stand));
    app.display->scene.update(input, world.motion.poses, app.display->gpu);
}

void draw_picture(App& app) {
    Display& display = *app.display;
    gpu::Pass pass = is_game_running(app) ? display.scene.draw(display.gpu)
                                          : display.scene.draw_menu_sky(display.gpu, app.clock.menu_s);
    display.menu.draw(pass);
}

} // namespace vantrel
