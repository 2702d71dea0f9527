// QORV_I18NTEST=ru, en or auto chooses that language in the settings and plays the bus game in it, with pictures for a
// person to compare. "switch" plays in English and then changes to Russian in the middle of the game. A frame in the
// wrong language, or with a text that the tables lack, fails the run.

#include "app/app.h"
#include "base/text.h"
#include "scenarios/interface/bus_game.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

using enum UiButton::Code;

constexpr f64 LONGEST_WAIT_S = 10;

struct Mode {
    std::string_view word, long_word, name;
    UiButton first_choice;
    Language language;
    bool switches = false;
};

constexpr Mode MODES[] = {{"ru", "russian", "Ru", SettingsLanguageRussian, Language::Russian},
                          {"en", "english", "En", SettingsLanguageEnglish, Language::English},
                          {"switch", "switch", "Switch", SettingsLanguageEnglish, Language::English, true},
                          {"auto", "auto", "Auto", SettingsLanguageAuto, Language::Auto}};

struct Gate {
    void shoot(std::string_view file_name) {
        s.say("I18NTEST: кадр {} OK", s.shot(file_name));
        ++shots;
    }

    bool lists(std::initializer_list<UiButton> buttons) {
        const std::vector<UiElement> listed = s.ui_list();
        return std::ranges::all_of(buttons,
                                   [&](UiButton b) { return std::ranges::count(listed, to_text(b), &UiElement::id); });
    }

    void check_frame() {
        for (const PlacedText& text : s.app.menu.texts)
            if (text.label.masked) s.fail("текст без перевода: {}", text.label.text);
        const Language wanted = s.app.switches.language == Language::Auto ? pressed : s.app.switches.language;
        if (wanted != Language::Auto && s.app.menu.english != (wanted == Language::English))
            s.fail("кадр не на выбранном языке");
    }

    Context& s;
    Language pressed = Language::Auto; // what the button stands for, not what the settings made of it
    u32 shots = 0;
};

// Returns when the next screen has been laid out.
Script press(Context& s, UiButton button, std::string_view deed) {
    co_await until([&] { return s.press(button); }, LONGEST_WAIT_S, [&] { return "нет кнопки " + to_text(button); });
    s.say("I18NTEST: {}", fmt::format(fmt::runtime(deed), to_text(button)));
    co_await frames(1);
}

Script choose(Gate& gate, UiButton button, Language language, std::string_view deed) {
    gate.pressed = Language::Auto; // until the next screen, either may show
    co_await press(gate.s, button, deed);
    gate.pressed = language;
}

Script photograph(Gate& gate, const char* file_name) {
    gate.shoot(file_name);
    co_await picture_written();
}

Script switch_to_russian(Gate& gate) {
    Context& s = gate.s;
    s.say("I18NTEST: BUS-партия завершена, начинаю переключение языка без перезапуска");
    co_await press(s, MenuSettings, "игровые настройки открыты через UiPress({})");
    co_await press(s, SettingsTabLanguage, "вкладка языка для switch открыта через BUS");
    co_await choose(gate, SettingsLanguageRussian, Language::Russian, "язык переключён на русский через UiPress");
    co_await photograph(gate, "05_switch_settings_ru.png");
    co_await press(s, SettingsBack, "после switch настройки закрыты через BUS");
    co_await press(s, GameResume, "игра продолжена после switch через UiPress({})");
    co_await photograph(gate, "06_switch_hud_ru.png");
    co_await open_menu_by_bus(s);
}

} // namespace

Script language_gate(Context& s) {
    const std::string word = text::ascii_lower(text::trim(s.value));
    const Mode* const mode =
        std::ranges::find_if(MODES, [&](const Mode& m) { return word == m.word || word == m.long_word; });
    if (mode == std::end(MODES)) {
        s.report(Verdict::Fail, "I18NTEST_RESULT FAIL: неизвестный режим " + word);
        co_return;
    }
    s.folder += "/" + std::string(mode->name);
    Gate gate{s};
    const auto watch = s.watch([&] { gate.check_frame(); }, Hook::AfterLayout);

    co_await frames(2);
    if (s.app.ui.open.storage_prompt) co_await press(s, FilesAllowNo, "вопрос о файлах закрыт через UiPress({})");
    co_await press(s, MenuSettings, "настройки открыты через UiPress({})");
    const bool tab_seen = gate.lists({SettingsTabLanguage});
    s.say("I18NTEST: Query::UiList вкладка языка: {} (требуется SettingsTabLanguage)", tab_seen ? "OK" : "ожидание");
    co_await press(s, SettingsTabLanguage, "вкладка языка открыта через UiPress({})");
    const bool buttons_seen = gate.lists({SettingsLanguageAuto, SettingsLanguageRussian, SettingsLanguageEnglish});
    s.say("I18NTEST: Query::UiList кнопки языка: {} (требуются SettingsLanguageAuto, SettingsLanguageRussian, "
          "SettingsLanguageEnglish)",
          buttons_seen ? "OK" : "ожидание");
    co_await choose(gate, mode->first_choice, mode->language, "начальный язык выбран через UiPress({})");
    co_await photograph(gate, "01_settings.png");
    co_await press(s, SettingsBack, "из настроек вышли через UiPress({})");
    co_await press(s, MenuPlay, "партия запущена через UiPress({})");

    const BusGame game{.extra_shot = [&](std::string_view file_name) { gate.shoot(file_name); }};
    co_await play_bus_game(s, game);
    if (mode->switches) co_await switch_to_russian(gate);

    const u32 least_shots = mode->switches ? 8 : 6;
    const bool ok = exit_by_bus(s) && gate.shots >= least_shots && tab_seen && buttons_seen;
    s.end(ok ? Verdict::Ok : Verdict::Fail,
          fmt::format("I18NTEST_RESULT {}: режим={}, кадров={} (минимум {}), UiListLanguageTab={}, "
                      "UiListLanguageButtons={}, BUS_ONLY=1",
                      ok ? "OK" : "FAIL", mode->name, gate.shots, least_shots, tab_seen, buttons_seen));
}

} // namespace vantrel::scenario
