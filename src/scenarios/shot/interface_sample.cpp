#include "scenarios/shot/interface_sample.h"

#include "app/app.h"
#include "app/hud/overlay.h"
#include "app/world/world.h"
#include "base/env.h"
#include "base/text.h"
#include "ui/banners.h"
#include "ui/hud/samples.h"
#include "ui/pilot/displays.h"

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
    const InfoPanel panel = panel_for(word, *app.world->specs);
    view.panel = &panel;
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

void lay_out_cockpit_sample(MenuBatch& batch) {
    batch.touch_layout = batch.ui_scale >= 1.5f;
    Canvas canvas(batch);
    draw(canvas, CockpitView{.alt_m = 138,
                             .speed_mps = 54,
                             .vspeed_mps = 3,
                             .heading_deg = 78,
                             .fuel_frac = 0.13f,
                             .throttle = 0.62f,
                             .rcs = 0.4f,
                             .pitch = 0.11f,
                             .pad = Bearing{125, 1840},
                             .auto_trim = true,
                             .touch_keys = {1, -1},
                             .camera = 1});
    if (env::is_set("QORV_HOPHELP")) draw(canvas, HopperHelpView{env::number<f32>("QORV_HOPHELPSCROLL").value_or(0)});
}

} // namespace

void lay_out_sample(App& app) {
    const auto word = env::get("QORV_UITEST");
    if (!word && env::get("QORV_UIHINT") == "0") app.ui.bubbles_hidden = app.ui.bars_hidden = true;
    if (app.view.mode != ViewMode::Orbit || word == "game") return;
    app.menu.begin(app.view.viewport.width, app.view.viewport.height);
    if (!word) return;
    app.menu.ui_scale = app.view.ui_scale();
    if (text::ascii_lower(*word) == "hopper") return lay_out_cockpit_sample(app.menu);
    Canvas canvas(app.menu);
    lay_out_overlay_sample(app, canvas, *word);
}

} // namespace vantrel::shot
