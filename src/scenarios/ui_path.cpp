// QORV_UIPATH=MenuSettings,SettingsBack presses these elements one after another, one in QORV_UIPATH_EVERY seconds.
// Each step says where the program is and takes a picture first. The program goes on afterwards.

#include "app/app.h"
#include "app/stand/stand.h"
#include "base/env.h"
#include "scenarios/harness/context.h"

#include <fmt/ranges.h>

namespace vantrel::scenario {
namespace {

constexpr usize STEPS_AFTER_ROUTE = 3;

std::string_view screen_name(const OpenScreens& open) {
    return open.modes ? "экран РЕЖИМЫ" : open.settings ? "экран НАСТРОЙКИ" : open.save_load ? "экран СЛОТОВ" : "-";
}

std::string describe(const Context& s) {
    const ViewMode mode = s.app.view.mode;
    return fmt::format("фаза {}, {}, ОСМОТР: {}, вступление: {}, кабина: {}", s.is_playing() ? "ИГРА" : "МЕНЮ",
                       screen_name(s.app.ui.open),
                       s.app.stand->open ? key_of(s.app.stand->open->exhibit.subject) : "нет",
                       mode == ViewMode::Intro ? "ИДЁТ" : "нет", mode == ViewMode::Cockpit ? "да" : "нет");
}

bool press_as_player(Context& s, usize step, std::string_view name) {
    const UiButton button = find_button(name);
    if (button == UiButton::None || !s.is_on_screen(button)) {
        s.say("UIPATH ШАГ {}: ОРГАНА «{}» НЕТ НА ЭКРАНЕ — путь оборван", step, name);
        return false;
    }
    s.say("UIPATH ШАГ {}: жму {} (кнопка есть на экране)", step, name);
    s.push(cmd::UiPress{button});
    return true;
}

void judge(Context& s, const std::vector<std::string_view>& missing) {
    const std::string outcome = missing.empty() ? fmt::format("OK — путь пройден целиком, итог: {}", describe(s))
                                                : fmt::format("НЕ ПРОЙДЕН — {}", fmt::join(missing, ", "));
    s.report(missing.empty() ? Verdict::Ok : Verdict::Fail, fmt::format("UIPATH_RESULT: {}", outcome));
}

} // namespace

Script ui_path(Context& s) {
    s.origin = {CommandOrigin::Pc};
    const f64 pace_s = max(env::number<f64>("QORV_UIPATH_EVERY").value_or(8), 1.0);
    const std::vector<std::string_view> route = text::split(s.value, ',');
    std::vector<std::string_view> missing;

    // From here a press waits for the next frame's drain, so the picture shows the screen before it.
    co_await at(Hook::AfterLayout);
    for (usize step = 1; step <= route.size() + STEPS_AFTER_ROUTE; ++step) {
        co_await until([&] { return s.since_start_s() >= f64(step) * pace_s; });
        s.say("UIPATH ШАГ {}: {}", step, describe(s));
        s.shot(fmt::format("{:02}.png", step));
        if (step <= route.size() && !press_as_player(s, step, route[step - 1])) missing.push_back(route[step - 1]);
        if (step == route.size() + 1) judge(s, missing);
        co_await picture_written();
    }
}

} // namespace vantrel::scenario
