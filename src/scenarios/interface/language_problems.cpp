// QORV_I18NPROBLEMTEST photographs, in English, the texts that most easily stay Russian: the notice of a card that
// cannot be paid for, and the cards of the three kinds of deposit. A person reads the pictures. Whatever goes wrong,
// the run ends by way of the menu.
#include "app/app.h"
#include "scenarios/harness/steps.h"

namespace vantrel::scenario {
namespace {

constexpr u32 PICTURES = 4;
constexpr f64 PAUSE_S = 0.15;

Task<bool> expect(Context& s, Condition holds, f64 limit_s, const char* failure) {
    const bool held = co_await comes_true(std::move(holds), limit_s);
    if (!held) s.say("I18NPROBLEMTEST FAIL: {}", failure);
    co_return held;
}

Script press(Context& s, UiButton button, const char* line) {
    s.push(cmd::UiPress{button});
    s.say("I18NPROBLEMTEST {}", line);
    co_await seconds(PAUSE_S);
}

Script take_picture(Context& s, const char* name) {
    if (const auto complaint = make_folder(s)) {
        s.say("I18NPROBLEMTEST FAIL: не создана папка кадров {}: {}", s.folder, *complaint);
        co_return;
    }
    const std::string path = s.shot(name);
    co_await frames(1);
    const bool written = s.app.lost_picture != path;
    s.say("I18NPROBLEMTEST: кадр {} {}", path, written ? "OK" : "FAIL");
    s.shots += written;
}

// These steps tell whether the story can go on.
Task<bool> choose_english(Context& s) {
    const auto settings_open = [&] { return s.app.ui.open.settings; };
    co_await frames(3);
    co_await press(s, UiButton::MenuSettings, "1: настройки открыты через UiPress(MenuSettings)");
    const bool opened = co_await expect(s, settings_open, 5, "настройки не открылись");
    if (!opened) co_return false;
    co_await press(s, UiButton::SettingsTabLanguage, "2: вкладка языка открыта через BUS");
    co_await press(s, UiButton::SettingsLanguageEnglish, "3: EN выбран через UiPress(SettingsLanguageEnglish)");
    co_await press(s, UiButton::SettingsBack, "4: возврат из настроек через BUS");
    const bool closed = co_await expect(
        s, [&] { return !settings_open(); }, 5, "язык не удалось закрыть настройками");
    co_return closed;
}

Task<bool> show_shortage(Context& s) {
    co_await press(s, UiButton::MenuPlay, "5: новая партия запущена через UiPress(MenuPlay)");
    const bool playing = co_await expect(
        s, [&] { return s.is_playing() && s.app.view.mode != ViewMode::Intro; }, 75,
        "интро не передало управление за 75 с");
    if (!playing) co_return false;
    s.say("I18NPROBLEMTEST 6: управление передано игроку после интро");
    co_await press(s, UiButton::BuildPanelToggle, "7: каталог строительства открыт через BUS");
    const bool listed = co_await expect(
        s, [&] { return s.is_on_screen(UiButton::BuildLandingPad); }, 6, "BuildLandingPad не найден в Query::UiList");
    if (!listed) co_return false;
    co_await press(s, UiButton::BuildLandingPad, "8: нажата недоступная карточка BUILD LANDING PAD");
    co_await seconds(0.8 - PAUSE_S);
    co_await take_picture(s, "01_insufficient_resources.png");
    co_return true;
}

void lay_deposits(Context& s) {
    const DVec3 middle = s.camera_focus();
    s.push(cmd::SetDeposits{{{middle, 22, DepositKind::Regolith, 419, 419, {70001, 70002}},
                             {point_beside(middle, 74, 0), 18, DepositKind::Ore, 321, 177, {70003, 70004}},
                             {point_beside(middle, 0, 74), 20, DepositKind::Ice, 250, 80, {70005, 70006}}}});
    s.say("I18NPROBLEMTEST 10: три залежи заданы через Command::SetDeposits");
}

Task<bool> show_deposits(Context& s) {
    static constexpr const char* NAMES[] = {"02_regolith_deposit.png", "03_ore_vein.png", "04_ice_deposit.png"};
    s.push(cmd::CameraSetAltitude{110});
    s.say("I18NPROBLEMTEST 9: камера стабилизирует поле залежей через CameraSetAltitude");
    co_await seconds(2);
    const bool steady = co_await expect(
        s, [&] { return is_camera_at(s, 110, 2); }, 6, "камера не стабилизировала поле залежей");
    if (!steady) co_return false;
    lay_deposits(s);
    co_await seconds(2);
    const bool kept = co_await expect(
        s, [&] { return s.snapshot().deposits.size() == std::size(NAMES); }, 5, "адреса залежей не сохранены");
    for (usize deposit = 0; kept && deposit < std::size(NAMES); ++deposit) {
        s.push(cmd::ClearSelection{});
        s.push(cmd::SelectDeposit{deposit});
        s.say("I18NPROBLEMTEST {}: залежь #{} выбрана через BUS без смены поля", deposit + 11, deposit);
        co_await seconds(1.15);
        co_await take_picture(s, NAMES[deposit]);
        co_await seconds(0.5);
    }
    co_return kept;
}

} // namespace

Script language_problems(Context& s) {
    bool ok = co_await choose_english(s);
    if (ok) ok = co_await show_shortage(s);
    if (ok) ok = co_await show_deposits(s);
    if (s.is_playing()) {
        s.push(cmd::UiPress{UiButton::MenuOpen});
        s.say("I18NPROBLEMTEST: игровое меню открыто через BUS");
        co_await seconds(PAUSE_S);
    }
    s.push(cmd::UiPress{UiButton::MenuExit});
    s.drain();
    const std::string story =
        fmt::format("EN → нехватка ресурсов → реголит/руда/лёд → выход; кадров={}; BUS_ONLY=1", s.shots);
    if (ok && s.app.exit_status && s.shots == PICTURES) s.pass("{}", story);
    s.fail("{}", story);
}

} // namespace vantrel::scenario
