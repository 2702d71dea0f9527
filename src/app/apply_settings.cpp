#include "app/apply_settings.h"

#include "app/app.h"
#include "app/display.h"
#include "base/log.h"
#include "platform/platform.h"
#include "ui/language.h"

namespace vantrel {

void apply_settings(App& app, const Settings& settings) {
    app.settings = settings;
    const std::string choice = apply_language(app);
    log::info("qorv", "Язык интерфейса: preference={}", choice);
    apply_simple_settings(app);
    apply_render_scale(app);
}

std::string apply_language(App& app) {
    constexpr const char* SETTING_NAMES[] = {"Auto", "Russian", "English"};
    const std::optional<std::string> locale = platform::system_locale();
    app.options.english =
        i18n::resolve_language(app.switches.language, app.settings.language, locale) == Language::English;
    return fmt::format("{}, resolved={}, system={}", SETTING_NAMES[usize(app.settings.language)],
                       app.options.english ? "en" : "ru", locale ? "Some(\"" + *locale + "\")" : "None");
}

void apply_render_scale(App& app) {
    if (!app.display) return;
    gpu::GpuContext& context = app.display->gpu;
    if (app.switches.render_scale)
        return log::info("qorv", "РАЗРЕШЕНИЕ СЦЕНЫ: оверрайд QORV_RSCALE = {:.2f}", context.render_scale);
    const u8 percent = app.settings.render_scale;
    gpu::set_render_scale(context, percent == 0 ? 1 : f32(percent) / 100);
    if (percent != 0) log::info("qorv", "РАЗРЕШЕНИЕ СЦЕНЫ: {} %", percent);
}

void apply_simple_settings(App& app) {
    const Settings& settings = app.settings;
    app.options.shadow_mode = app.switches.shadow_mode.value_or(settings.shadows);
    app.options.bump_detail = settings.bump_detail;
    app.view.camera.pan_inertia_near = settings.pan_inertia_near / 100.0;
    app.input.long_press_s = settings.longpress_ms / 1000.0;
    if (app.display) app.display->window->set_vsync(settings.vsync || app.switches.vsync);
}

} // namespace vantrel
