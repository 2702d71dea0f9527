// QORV_MENUTEST=word opens the screen that one button lives on, clicks the button and checks what it must bring about.
// The word "privacy" walks through the privacy page instead, with a picture of each state.

#include "app/app.h"
#include "app/commands/link_commands.h"
#include "app/display.h"
#include "app/menus/menu_state.h"
#include "base/log.h"
#include "base/text.h"
#include "scenarios/harness/context.h"
#include "ui/addresses.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

using enum UiButton::Code;

[[noreturn]] void judge(Context& s, UiButton button, bool ok, std::string_view details = {}) {
    const std::string line = fmt::format("MENUTEST_RESULT {} => {}{}", to_text(button), ok ? "OK" : "FAIL", details);
    log::info("qorv", "{}", line);
    s.end(ok ? Verdict::Ok : Verdict::Fail, line);
}

Script open_settings(Context& s, menu::SettingsTab tab) {
    s.app.ui.open.settings = true;
    s.app.menu_state->settings_tab = tab;
    co_await frames(1);
}

Script play(Context& s) {
    judge(s, MenuPlay, s.press(MenuPlay) && s.is_playing());
    co_return;
}

Script exit_program(Context& s) {
    judge(s, MenuExit, s.press(MenuExit) && s.app.exit_status);
    co_return;
}

template <UiButton::Code ANSWER>
Script answer_prompt(Context& s) {
    s.app.ui.open.storage_prompt = true;
    co_await frames(1);
    judge(s, ANSWER,
          s.press(ANSWER) && !s.app.ui.open.storage_prompt && s.app.settings.files_access == (ANSWER == FilesAllowYes));
}

Script grant(Context& s) {
    co_await open_settings(s, menu::SettingsTab::General);
    judge(s, SettingsGrantAccess, s.press(SettingsGrantAccess) && s.app.settings.files_access == true);
}

Script inertia(Context& s) {
    co_await open_settings(s, menu::SettingsTab::Controls);
    if (!s.press(SettingsPanInertiaUp)) judge(s, SettingsPanInertiaUp, false);
    const int after_one = s.app.settings.pan_inertia_near, expected = min(after_one + 20, 100);
    s.press(SettingsPanInertiaUp);
    s.press(SettingsPanInertiaUp);
    const int now = s.app.settings.pan_inertia_near;
    const f64 of_camera = s.app.view.camera.pan_inertia_near;
    s.say("MENUTEST инерция: было {}% → стало {}% (камера {:.2f}), ожидалось {}%", max(after_one - 10, 0), now,
          of_camera, expected);
    judge(s, SettingsPanInertiaUp, now == expected && std::abs(of_camera - expected / 100.0) < 1e-9);
}

Script render_scale(Context& s) {
    const auto in_force = [&s] { return s.app.display ? s.app.display->gpu.render_scale : 1.0f; };
    const u8& percent = s.app.settings.render_scale;
    co_await open_settings(s, menu::SettingsTab::General);
    s.press(SettingsTabFrame);
    co_await frames(1);
    for (const UiButton button :
         {SettingsRenderScaleManual, SettingsRenderScaleUp, SettingsRenderScaleUp, SettingsRenderScaleUp})
        s.press(button);
    s.say("MENUTEST разрешение: ручной режим {} %, rscale рендера {:.2f}", percent, in_force());
    const bool was_manual = percent != 0;
    co_await frames(1);
    const bool pressed = s.press(SettingsRenderScaleAuto);
    s.say("MENUTEST разрешение: после «АВТО» настройка {} %, rscale рендера {:.2f}, адаптив false", percent,
          in_force());
    judge(s, SettingsRenderScaleAuto, was_manual && pressed && percent == 0 && std::abs(in_force() - 1) < 1e-6f);
}

Script photograph(Context& s, const char* name) {
    co_await frames(1);
    s.shot(name);
    co_await picture_written();
}

Script privacy(Context& s) {
    const bool& is_open = s.app.ui.open.privacy_page;
    co_await open_settings(s, menu::SettingsTab::General);
    s.say("PRIVACY: вкладка ИНФО нажата={}", s.press(SettingsTabInfo));
    co_await photograph(s, "01_настройки_правовая_информация.png");
    const bool pressed = s.press(SettingsPrivacy), opened = pressed && is_open;
    s.say("PRIVACY: строка нажата={}, окно открыто={}", pressed, opened);
    co_await photograph(s, "02_окно_политики.png");

    const bool copy_pressed = s.press(PrivacyCopy);
    s.drain();
    const std::string clipboard(text::trim(read_clipboard_text().value_or("")));
    const bool copied = copy_pressed && clipboard == addresses::PRIVACY_POLICY;
    s.say("PRIVACY: в буфере обмена «{}»", clipboard);
    co_await photograph(s, "03_адрес_скопирован.png");

    const bool closed = s.press(PrivacyClose) && !is_open;
    judge(s, SettingsPrivacy, opened && copied && closed,
          fmt::format(" (окно открылось {}, адрес скопирован {}, окно закрылось {})", opened, copied, closed));
}

struct Word {
    std::string_view word;
    Script (*script)(Context&);
};

constexpr Word WORDS[] = {
    {"play", play},
    {"exit", exit_program},
    {"files_yes", answer_prompt<FilesAllowYes>},
    {"files_no", answer_prompt<FilesAllowNo>},
    {"grant", grant},
    {"inertia", inertia},
    {"gfx", render_scale},
    {"privacy", privacy},
};

} // namespace

Script menu_test(Context& s) {
    const Word* const chosen = std::ranges::find(WORDS, s.value, &Word::word);
    if (chosen == std::end(WORDS)) co_return;
    co_await frames(2);
    co_await at(Hook::AfterLayout);
    co_await chosen->script(s);
}

} // namespace vantrel::scenario
