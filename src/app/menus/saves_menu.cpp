#include "app/menus/saves_menu.h"

#include "app/commands/link_commands.h"
#include "app/display.h"
#include "app/menus/menu_state.h"
#include "app/sound.h"
#include "app/world/life_cycle.h"
#include "base/env.h"
#include "base/files.h"
#include "base/log.h"
#include "links/http.h"
#include "platform/platform.h"
#include "runner/worker/sim_thread.h"
#include "savegame/slots.h"
#include "ui/characters.h"

#include <algorithm>

namespace vantrel::menus {
namespace {

constexpr u32 LONGEST_NAME = 28, LONGEST_ADDRESS = 200;
constexpr usize LONGEST_PASTE_BYTES = 8192;
constexpr f32 SAVED_NOTICE_S = 3.5f, BAD_SLOT_NOTICE_S = 2.5f, FAILURE_NOTICE_S = 6;

template <class T>
bool has_ended(const std::future<T>& work) {
    return work.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

// A name that the game gave is shown in the game's language and by the player's clock, though the file keeps UTC.
// One that was typed stays as it is.
menu::SlotCard card_of(const SaveHeader& save) {
    constexpr std::string_view AUTOSAVE = "АВТО ";
    const std::string_view name = save.name, prefix = name.starts_with(AUTOSAVE) ? AUTOSAVE : "";
    const std::string_view given = name.substr(prefix.size());
    const usize numbers = min(given.find_first_not_of("0123456789.:- "), given.size());
    const u64 saved_at = save.saved_at + u64(platform::clock_offset_s(i64(save.saved_at)));
    std::string played = savegame::slot_label(save.tick, saved_at);
    if (numbers > 0 && given.substr(numbers) == "МИН") return {menu::SlotCard::Save, std::string(prefix) + played};
    return {menu::SlotCard::Save, verbatim(name), std::move(played)};
}

void read_slots(MenuState& state) {
    std::string folder = savegame::saves_dir_label();
    std::ranges::replace(folder, '\\', '/');
    state.folder_line = "СОХРАНЕНИЯ: " + verbatim(folder);
    state.slots.clear();
    for (const auto& header : savegame::list_slots()) {
        if (header)
            state.slots.push_back(card_of(*header));
        else
            state.slots.push_back(
                {savegame::find_slot_file(state.slots.size()) ? menu::SlotCard::Unreadable : menu::SlotCard::Empty});
    }
}

void report(MenuState& state, std::string line, bool failed) {
    log::info("qorv", "{}", i18n::tr(false, line).text);
    state.transfer_status = {std::move(line), failed};
}

void save_into(App& app, u64 slot) {
    SimThread* const worker = app.world && !app.world->match ? app.world->host.worker() : nullptr;
    if (!worker) return;
    MenuState& state = *app.menu_state;
    const std::string_view typed = text::trim(state.typed_name);
    const OrbitCamera& camera = app.view.camera;
    SaveRequest request{slot, typed.empty() ? savegame::slot_label(worker->snapshot()->tick) : std::string(typed),
                        camera.focus, camera.altitude_m};
    state.pending_saves.push_back({slot, worker->request_save(std::move(request))});
    close_slots(app, {});
}

Notice notice_of_write(std::optional<u64> slot, const SaveOutcome& saved) {
    if (!saved) return {"СОХРАНЕНИЕ НЕ УДАЛОСЬ: " + reason_of(saved.error()), FAILURE_NOTICE_S};
    if (slot == savegame::AUTOSAVE_SLOT) return notice_of_autosave(*saved);
    return {slot ? fmt::format("ИГРА СОХРАНЕНА В СЛОТ {}", *slot + 1) : "ПРЕЖНЯЯ ИГРА ОТЛОЖЕНА: ЕЁ ВЕРНЁТ ИМПОРТ ФАЙЛА",
            SAVED_NOTICE_S, true};
}

void load_from(App& app, u64 slot) {
    // A write that is still under way would be overtaken.
    for (const PendingSave& pending : app.menu_state->pending_saves)
        if (pending.slot == slot && !app.stepped) pending.outcome.wait();
    auto save = savegame::load_slot(slot);
    if (!save) {
        log::warn("qorv", "слот {}: {}", slot, to_string(save.error()));
        return tell_of_bad_slot(app, slot);
    }
    // Whoever goes back to the autosave finds it as it was, however often.
    const auto place = slot == savegame::AUTOSAVE_SLOT ? std::nullopt : std::optional(savegame::AUTOSAVE_SLOT);
    if (auto outcome = save_before_leaving(app, place)) {
        if (app.stepped) app.world->host.advance_to(app.clock.now_s); // it has no thread that would write
        const SaveOutcome saved = outcome->get();
        // Nobody's game is thrown away for another unsaved. "Exit to main menu" still leads out of it.
        if (!saved) return void(app.notice = notice_of_write(place, saved));
        add_news(app.news, notice_of_write(place, saved));
    }
    if (app.world) unload_world(app);
    close_slots(app, {});
    WorldSetup setup = next_world_setup(app);
    simulation::resume_from(setup, std::move(*save));
    start_game(app, setup);
}

struct ImportWords {
    std::string_view done, failed;
};
constexpr ImportWords FROM_FILE{"ИМПОРТ", "ИМПОРТ НЕ УДАЛСЯ"}, FROM_LINK{"ЗАГРУЖЕНО", "ССЫЛКА НЕ ОТКРЫЛАСЬ"};

void import_save(MenuState& state, const ImportWords& words, const auto& write) {
    const u64 slot = savegame::slot_for_import();
    const SaveOutcome written = write(slot);
    read_slots(state);
    if (written)
        report(state,
               fmt::format("{}: «{}» → СЛОТ {}{}", words.done, state.slots[slot].name, slot + 1,
                           written->kept_another ? OTHER_GAME_KEPT : ""),
               false);
    else
        report(state, fmt::format("{}: {}", words.failed, reason_of(written.error())), true);
}

Result<std::string> fetch_save(const std::string& address, std::stop_token stop) {
    if (!http::address_allowed(address))
        return Error{"разрешены HTTPS-ссылки; HTTP — только localhost/127.0.0.1/[::1]"};
    auto reply = http::fetch({.url = address, .max_bytes = savegame::MAX_IMPORT_BYTES}, stop);
    if (!reply) return Error{"сеть: " + to_string(reply.error())};
    if (!reply->ok()) return Error{fmt::format("сеть: HTTP {}", reply->status)};
    if (reply->too_large) return Error{savegame::TOO_LARGE_TO_IMPORT};
    return std::move(reply->body);
}

void take_download(MenuState& state) {
    const Result<std::string> body = state.download->body.get();
    state.download.reset();
    import_save(state, FROM_LINK, [&](u64 slot) -> SaveOutcome {
        if (!body) return body.error();
        return savegame::import_bytes(slot, {reinterpret_cast<const u8*>(body->data()), body->size()});
    });
}

void show_start_places(ImportBrowser& browser) {
    const auto profile = env::get("USERPROFILE");
    browser = {.entries = savegame::browse_roots(profile ? profile : env::get("HOME"))};
}

void show_folder(ImportBrowser& browser, std::filesystem::path folder) {
    browser = {folder, savegame::list_dir(folder)};
}

// Of the scripts that have letters at all, by their blocks: the font tells no finer.
bool may_name_a_save(char32_t c) {
    if (c < 0x80) return std::isalnum(int(c)) || c == '-' || c == '.' || c == '_' || c == ' ';
    return (c >= 0xc0 && c < 0x2000 && c != U'×' && c != U'÷') || (c >= 0x3040 && c < 0xd800);
}

bool may_be_in_address(char32_t c) { return c > ' ' && (c < 0x7f || c > 0x9f); }

void append(std::string& field, std::string_view typed, u32 longest, bool (*allowed)(char32_t)) {
    while (!typed.empty() && count_characters(field) < longest) {
        const std::string_view before = typed;
        if (allowed(take_character(typed))) field += before.substr(0, before.size() - typed.size());
    }
}

void take_back(std::string& field, const event::Key& key) {
    if (key.code != KeyCode::Backspace) return;
    while (!field.empty() && (u8(field.back()) & 0xc0) == 0x80) field.pop_back();
    if (!field.empty()) field.pop_back();
}

} // namespace

void open_slots(App& app, UiButton button) {
    app.ui.open.save_load = button == UiButton::SaveMenuOpen ? SaveLoadMode::Save : SaveLoadMode::Load;
    app.menu_state->typed_name.clear();
    read_slots(*app.menu_state);
}

void close_slots(App& app, UiButton) {
    app.ui.open.save_load.reset();
    app.menu_state->transfer_status = {};
    app.menu_state->download.reset();
}

void use_slot(App& app, UiButton slot) {
    if (slot.index >= savegame::SLOT_COUNT) return;
    if (app.ui.open.save_load == SaveLoadMode::Save)
        save_into(app, slot.index);
    else if (app.ui.open.save_load == SaveLoadMode::Load)
        load_from(app, slot.index);
}

void export_slots(App& app, UiButton) {
    MenuState& state = *app.menu_state;
    const auto exported = savegame::export_all();
    if (!exported) return report(state, "ЭКСПОРТ НЕ УДАЛСЯ: " + reason_of(exported.error()), true);
    if (exported->missing > 0)
        return report(state,
                      fmt::format("ЭКСПОРТ: {} ФАЙЛ(ОВ), НЕ ВЫШЛО {}: {}", exported->count, exported->missing,
                                  reason_of(exported->why_missing)),
                      true);
    report(state, fmt::format("ЭКСПОРТ: {} ФАЙЛ(ОВ) → {}", exported->count, verbatim(files::to_utf8(exported->folder))),
           false);
}

void open_browser(App& app, UiButton) {
    app.menu_state->transfer_status = {};
    app.ui.open.import_browser = true;
    show_start_places(app.menu_state->browser);
}

void choose_entry(App& app, UiButton item) {
    ImportBrowser& browser = app.menu_state->browser;
    const usize pages = menu::browser_pages(browser.entries.size());
    if (item.index >= menu::BROWSER_PAGE) {
        if (pages > 0 && item.index <= menu::NEXT_PAGE_ITEM)
            browser.page = (browser.page + (item.index == menu::NEXT_PAGE_ITEM ? 1 : pages - 1)) % pages;
        return;
    }
    const usize index = browser.page * menu::BROWSER_PAGE + item.index;
    if (index >= browser.entries.size()) return;
    const savegame::BrowseEntry& entry = browser.entries[index];
    if (entry.is_dir) return show_folder(browser, entry.path);
    import_save(*app.menu_state, FROM_FILE, [&](u64 slot) { return savegame::import_file(slot, entry.path); });
    cancel_import(app, {});
}

void browse_up(App& app, UiButton) {
    ImportBrowser& browser = app.menu_state->browser;
    app.ui.open.import_browser = true;
    if (browser.folder.has_relative_path())
        show_folder(browser, browser.folder.parent_path());
    else
        show_start_places(browser);
}

void cancel_import(App& app, UiButton) {
    app.ui.open.import_browser = app.ui.open.url_import = false;
    app.menu_state->browser = {};
}

void open_url_entry(App& app, UiButton) {
    app.ui.open.url_import = true;
    app.menu_state->typed_address.clear();
    app.menu_state->transfer_status = {};
    app.menu_state->download.reset();
}

void paste_url(App& app, UiButton) {
    const auto pasted = read_clipboard_text();
    if (pasted && pasted->size() <= LONGEST_PASTE_BYTES) app.menu_state->typed_address = text::trim(*pasted);
}

void confirm_url(App& app, UiButton) {
    MenuState& state = *app.menu_state;
    app.ui.open.url_import = false;
    std::packaged_task<Result<std::string>(std::stop_token)> work(
        [address = std::string(text::trim(state.typed_address))](std::stop_token stop) {
            return fetch_save(address, stop);
        });
    state.download = Download{work.get_future(), std::jthread(std::move(work))};
    state.transfer_status = {"СКАЧИВАЮ ФАЙЛ…"};
}

void take_outcomes(App& app) {
    MenuState& state = *app.menu_state;
    std::vector<PendingSave>& saves = state.pending_saves;
    for (; !saves.empty() && has_ended(saves.front().outcome); saves.erase(saves.begin())) {
        add_news(app.news, notice_of_write(saves.front().slot, saves.front().outcome.get()));
        if (app.ui.open.save_load) read_slots(state);
    }
    if (state.download && has_ended(state.download->body)) take_download(state);
}

void tell_of_lost_saves(App& app) {
    for (PendingSave& pending : app.menu_state->pending_saves) {
        const SaveOutcome saved = pending.outcome.get();
        if (saved) continue;
        const std::string text =
            i18n::tr(app.options.english, "СОХРАНЕНИЕ НЕ УДАЛОСЬ: " + reason_of(saved.error())).text;
        log::print("{}", text);
        app.sound.reset();
        app.display.reset(); // or the box would stand unpainted before a frozen picture
        platform::show_if_unseen(text);
    }
}

void tell_of_bad_slot(App& app, u64 slot) {
    app.notice.show(fmt::format("СЛОТ {} ПУСТ ИЛИ ПОВРЕЖДЁН", slot + 1), BAD_SLOT_NOTICE_S);
}

void edit_save_name(std::string& name, const event::Text& text) {
    append(name, i18n::upper_case(text.typed), LONGEST_NAME, may_name_a_save);
}

void edit_address(std::string& address, const event::Text& text) {
    append(address, text.typed, LONGEST_ADDRESS, may_be_in_address);
}

void edit_save_name(std::string& name, const event::Key& key) { take_back(name, key); }
void edit_address(std::string& address, const event::Key& key) { take_back(address, key); }

} // namespace vantrel::menus
