#include "app/apply_settings.h"

#include "app/app.h"
#include "app/display.h"
#include "base/log.h"
#include "platform/platform.h"
#include "ui/language.h"

namespace vantrel {
namespace {

bool speaks_english(Language forced, Language setting) {
    constexpr const char* SETTING_NAMES[] = {"Auto", "Russian", "English"};
    const std::optional<std::string> locale = platform::system_locale();
    const bool english = i18n::resolve_language(forced, setting, locale) == Language::English;
    log::info("qorv", "Язык интерфейса: preference={}, resolved={}, system={}", SETTING_NAMES[usize(setting)],
              english ? "en" : "ru", locale ? "Some(\"" + *locale + "\")" : "None");
    return english;
}

void apply_render_scale(gpu::GpuContext& context, const Switches& switches, u8 percent) {
    if (switches.render_scale)
        return log::info("qorv", "РАЗРЕШЕНИЕ СЦЕНЫ: оверрайд QORV_RSCALE = {:.2f}", context.render_scale);
    gpu::set_render_scale(context, percent == 0 ? 1 : f32(percent) / 100);
    if (percent != 0) log::info("qorv", "РАЗРЕШЕНИЕ СЦЕНЫ: {} %", percent);
}

} // namespace

void apply_settings(App& app, const Settings& settings) {
    app.settings = settings;
    app.options.english = speaks_english(app.switches.language, settings.language);
    app.options.shadow_mode = app.switches.shadow_mode.value_or(settings.shadows);
    app.options.bump_detail = settings.bump_detail;
    app.view.camera.pan_inertia_near = settings.pan_inertia_near / 100.0;
    app.input.long_press_s = settings.longpress_ms / 1000.0;
    if (!app.display) return;
    app.display->window->set_vsync(settings.vsync || app.switches.vsync);
    apply_render_scale(app.display->gpu, app.switches, settings.render_scale);
}

} // namespace vantrel
