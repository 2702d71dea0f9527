#include "scenarios/shot/interface_sample.h"

#include "app/app.h"
#include "app/hud/overlay.h"
#include "app/world/world.h"
#include "base/env.h"
#include "ui/banners.h"
#include "ui/hud/samples.h"

namespace vantrel::shot {
namespace {

using namespace menu;

InfoPanel panel_for(std::string_view word, const SpecTable& specs) {
    if (word == "bars") return sample_electrolyzer_panel();
    if (word == "factory") return sample_factory_panel(objects::spec(specs, BuildingKind::RoboFactory));
    return sample_workshop_panel();
}

void lay_out_overlay_sample(const App& app, Canvas& canvas, std::string_view word) {
    GameOverlayView view = sample_overlay(canvas);
    view.hud_open = !env::is_set("QORV_HUDCOLLAPSED");
    view.build_panel_open = word == "build";
    view.panel = panel_for(word, *app.world->specs);
    const GroundMarks marks = hud::ground_marks(*app.world, app.view);
    view.marks.headquarters = marks.headquarters;
    view.marks.routes = marks.routes;
    draw_game_overlay(canvas, view);
    if (view.hud_open) {
        HudOverlay digits = hud::hud_digits(app);
        digits.rate_now = digits.rate_average = 1 / app.clock.dt;
        draw_debug_stats(canvas, *app.world->snapshot);
        draw(canvas, digits);
    }
    if (env::get("QORV_UIHINT") != "0") draw(canvas, BannerView{"СЛИШКОМ КРУТО", Tone::Alert, view.build_panel_open});
}

} // namespace

void lay_out_sample(App& app) {
    if (app.view.mode != ViewMode::Orbit) return;
    app.menu.begin(app.view.viewport.width, app.view.viewport.height);
    const auto word = env::get("QORV_UITEST");
    if (!word) return;
    app.menu.ui_scale = app.view.ui_scale();
    Canvas canvas(app.menu);
    lay_out_overlay_sample(app, canvas, *word);
}

} // namespace vantrel::shot
