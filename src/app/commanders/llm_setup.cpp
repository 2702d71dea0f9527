#include "app/commanders/llm_setup.h"

#include "app/commanders/commanders.h"
#include "app/commands/link_commands.h"
#include "app/world/life_cycle.h"
#include "base/log.h"
#include "base/text.h"
#include "ui/canvas.h"

namespace vantrel {
namespace {

using enum UiButton::Code;

constexpr usize SHORTEST_KEY_WITH_ENDS = 20;
constexpr usize MOST_TYPED[] = {200, 120, 24}; // by field

const std::string& shown_text(const LlmSetup& setup, LlmField field) {
    if (setup.draft && field == setup.focus) return *setup.draft;
    return field == LlmField::Key ? setup.key : field == LlmField::Url ? setup.url : setup.search;
}

std::vector<const links::ModelInfo*> listed_models(const LlmSetup& setup) {
    const links::ModelList* models = setup.catalogue ? setup.catalogue->outcome() : nullptr;
    if (!models || !*models) return {};
    return links::filter_model_catalogue(**models, setup.search, setup.free_only);
}

void go_to_top_of_list(LlmSetup& setup) {
    setup.page = 0;
    setup.row.reset();
}

void enter_llm_url(OutsideCommanders& commanders, bool force) {
    LlmSetup& setup = commanders.setup;
    const std::string url = links::plain_base_url(setup.url);
    if (url.empty()) return void(setup.status = "ВВЕДИ URL ПРОВАЙДЕРА");
    if (!force && setup.catalogue && url == setup.catalogue_url) return;
    setup.catalogue_url = url;
    setup.catalogue = std::make_unique<links::ModelCatalog>(links::Provider{url, setup.key});
    if (commanders.patient) setup.catalogue->wait();
    go_to_top_of_list(setup);
}

void set_field(OutsideCommanders& commanders, LlmField field, std::string typed) {
    LlmSetup& setup = commanders.setup;
    if (field == setup.focus) setup.draft.reset();
    typed = std::string(text::trim(typed));
    if (field == LlmField::Search) {
        setup.search = text::ascii_lower(typed);
        return go_to_top_of_list(setup);
    }
    if (field == LlmField::Key && !http::bearer_allowed(typed))
        return void(setup.status = "В КЛЮЧЕ ЕСТЬ УПРАВЛЯЮЩИЙ СИМВОЛ");
    (field == LlmField::Key ? setup.key : setup.url) = std::move(typed);
    enter_llm_url(commanders, true);
}

// False when nothing had been typed.
bool commit_draft(OutsideCommanders& commanders) {
    LlmSetup& setup = commanders.setup;
    if (!setup.draft) return false;
    set_field(commanders, setup.focus, *setup.draft);
    return true;
}

void edit(OutsideCommanders& commanders, std::string edited) {
    LlmSetup& setup = commanders.setup;
    if (edited == shown_text(setup, setup.focus)) return;
    setup.draft = std::move(edited);
    if (setup.focus == LlmField::Search) commit_draft(commanders);
}

void open_setup(App& app, GameMode mode) {
    LlmSetup& setup = app.commanders->setup;
    app.ui.open.llm_setup = true;
    setup.mode = mode;
    setup.first_pick.reset();
    setup.status = {};
    enter_llm_url(*app.commanders, false);
}

void focus_on(OutsideCommanders& commanders, LlmField field) {
    if (field != commanders.setup.focus) commit_draft(commanders);
    commanders.setup.focus = field;
}

void paste(OutsideCommanders& commanders) {
    constexpr std::string_view PASTED[] = {"КЛЮЧ ВСТАВЛЕН", "URL ВСТАВЛЕН", ""};
    LlmSetup& setup = commanders.setup;
    const auto clipboard = read_clipboard_text();
    setup.status = clipboard ? PASTED[usize(setup.focus)] : "БУФЕР ПУСТ ИЛИ НЕДОСТУПЕН";
    if (clipboard) set_field(commanders, setup.focus, *clipboard);
}

void start_with_models(App& app, links::ModelChoice choice) {
    LlmSetup& setup = app.commanders->setup;
    app.mode = setup.mode;
    if (!start_game(app, next_world_setup(app))) return void(app.mode = app.switches.mode);
    focus_camera_on_side(app, 0);

    const auto seat = [&](Side side, links::ModelChoice chosen) {
        if (setup.mode == GameMode::LlmVsLlm)
            log::info("qorv", "РЕЖИМ LLM-vs-LLM: сторона {} — {}", side, chosen.model.id);
        else
            log::info("qorv", "РЕЖИМ LLM: модель {} играет стороной {}", chosen.model.id, side);
        links::Patience patience;
        if (app.commanders->patient) patience.first_pause = {};
        app.commanders->models[side] = std::make_unique<links::LlmLink>(side, std::move(chosen), patience);
        if (side == 0) make_observer(app);
    };
    if (setup.first_pick) seat(0, *std::exchange(setup.first_pick, std::nullopt));
    seat(setup.mode == GameMode::LlmVsAi ? 0 : 1, std::move(choice));
}

void start_llm_mode(App& app) {
    LlmSetup& setup = app.commanders->setup;
    if (!app.ui.open.llm_setup) return;
    // A typed key is taken without a new catalogue, which would cost the player the row just chosen.
    if (setup.draft && setup.focus == LlmField::Key && setup.row) setup.key = *std::exchange(setup.draft, std::nullopt);
    commit_draft(*app.commanders);

    if (app.world) return void(setup.status = "МИР УЖЕ ЗАГРУЖЕН - ПЕРЕЗАПУСТИ ИГРУ");
    if (setup.key.empty()) return void(setup.status = "ВСТАВЬ API-КЛЮЧ");
    const auto models = listed_models(setup);
    if (!setup.row || *setup.row >= models.size()) return void(setup.status = "ВЫБЕРИ МОДЕЛЬ ИЗ СПИСКА");

    links::ModelChoice choice{{setup.url, setup.key}, *models[*setup.row]};
    if (setup.mode != GameMode::LlmVsLlm || setup.first_pick) return start_with_models(app, std::move(choice));
    setup.first_pick = std::move(choice);
    setup.key.clear();
    setup.search.clear();
    setup.row.reset();
    setup.status = "ТЕПЕРЬ ПРОВАЙДЕР И МОДЕЛЬ СТОРОНЫ 2";
}

// Where each character of a UTF-8 text begins.
std::vector<usize> character_starts(std::string_view text) {
    std::vector<usize> starts;
    for (usize i = 0; i < text.size(); ++i)
        if ((text[i] & 0xc0) != 0x80) starts.push_back(i);
    return starts;
}

} // namespace

std::string mask_secret(std::string_view secret) {
    secret = text::trim(secret);
    const std::vector<usize> starts = character_starts(secret);
    if (starts.size() < SHORTEST_KEY_WITH_ENDS) return std::string(starts.size(), '*');
    return fmt::format("{}...{}", secret.substr(0, starts[8]), secret.substr(starts[starts.size() - 4]));
}

LlmSetupView view_of(const LlmSetup& setup, f32 time_s) {
    LlmSetupView view{.mode = setup.mode,
                      .second_side = setup.first_pick.has_value(),
                      .key_display = mask_secret(shown_text(setup, LlmField::Key)),
                      .base_url = shown_text(setup, LlmField::Url),
                      .search = setup.search,
                      .focus = setup.focus,
                      .free_only = setup.free_only,
                      .page = setup.page,
                      .status = setup.status,
                      .time_s = time_s};
    const links::ModelList* outcome = setup.catalogue ? setup.catalogue->outcome() : nullptr;
    if (!outcome) return view;
    view.catalogue = *outcome ? LlmSetupView::Ready : LlmSetupView::Failed;
    view.error = outcome->error().message;
    const auto models = listed_models(setup);
    view.model_count = models.size();
    for (u64 i = setup.page * LLM_ROWS; i < models.size() && view.rows.size() < LLM_ROWS; ++i)
        view.rows.push_back({models[i]->id, models[i]->context_length, models[i]->free, setup.row == i});
    return view;
}

void lay_out_llm_setup(App& app) {
    menu::Canvas canvas(app.menu);
    draw(canvas, view_of(app.commanders->setup, app.clock.menu_s));
}

void press_llm_button(App& app, UiButton button) {
    OutsideCommanders& commanders = *app.commanders;
    LlmSetup& setup = commanders.setup;
    switch (button.code) {
    case ModeLlmVsAi: return open_setup(app, GameMode::LlmVsAi);
    case ModePlayerVsLlm: return open_setup(app, GameMode::PlayerVsLlm);
    case ModeLlmVsLlm: return open_setup(app, GameMode::LlmVsLlm);
    case LlmBack: app.ui.open.llm_setup = false; return;
    case LlmFocusKey: return focus_on(commanders, LlmField::Key);
    case LlmFocusUrl: return focus_on(commanders, LlmField::Url);
    case LlmFocusSearch: return focus_on(commanders, LlmField::Search);
    case LlmPaste: return paste(commanders);
    case LlmFree: setup.free_only = !setup.free_only; return go_to_top_of_list(setup);
    case LlmRetry:
        setup.status = {};
        if (!commit_draft(commanders)) enter_llm_url(commanders, true);
        return;
    case LlmPrev: setup.page -= setup.page > 0; return;
    case LlmNext: ++setup.page; return;
    case LlmStart: return start_llm_mode(app);
    default: setup.row = setup.page * LLM_ROWS + (button.code - LlmRow0);
    }
}

void execute(App& app, const cmd::LlmInput& input) {
    set_field(*app.commanders, input.field > u8(LlmField::Search) ? LlmField::Key : LlmField(input.field), input.text);
}

void edit_llm_field(App& app, const event::Text& text) {
    const LlmSetup& setup = app.commanders->setup;
    std::string edited = shown_text(setup, setup.focus);
    for (const char letter : text.typed)
        if (letter >= '!' && letter <= '~' && edited.size() < MOST_TYPED[usize(setup.focus)]) edited += letter;
    edit(*app.commanders, std::move(edited));
}

void edit_llm_field(App& app, const event::Key& key) {
    const LlmSetup& setup = app.commanders->setup;
    const std::string& shown = shown_text(setup, setup.focus);
    const std::vector<usize> starts = character_starts(shown);
    if (key.code == KeyCode::Backspace) edit(*app.commanders, shown.substr(0, starts.empty() ? 0 : starts.back()));
    if (key.code == KeyCode::Enter && !key.repeated && (setup.draft || setup.focus == LlmField::Url))
        app.bus.push(cmd::LlmInput{u8(setup.focus), shown}, {CommandOrigin::Pc});
}

} // namespace vantrel
