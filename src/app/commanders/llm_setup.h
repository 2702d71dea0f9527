#pragma once

#include "app/window_event.h"
#include "bus/app_commands.h"
#include "links/llm/llm_link.h"
#include "runner/start/world_setup.h"
#include "ui/llm_setup_screen.h"

// The screen on which the player picks a provider and a model, and the start of such a game.
namespace vantrel {

struct App;

struct LlmSetup {
    GameMode mode = GameMode::LlmVsAi;
    std::string key, url{links::DEFAULT_PROVIDER_URL}, search;
    LlmField focus = LlmField::Key;
    // The key or the address while it is being typed. A half-typed host must not be sent the key.
    std::optional<std::string> draft;
    bool free_only = false;
    u64 page = 0;
    std::optional<u64> row; // in the filtered list
    std::string_view status;

    std::unique_ptr<links::ModelCatalog> catalogue;
    std::string catalogue_url;
    std::optional<links::ModelChoice> first_pick; // of two models
};

LlmSetupView view_of(const LlmSetup& setup, f32 time_s = 0);

// Stars, or the two ends of a key that is long enough to stay a secret without them.
std::string mask_secret(std::string_view secret);

void lay_out_llm_setup(App& app);
void press_llm_button(App& app, UiButton button);
void execute(App& app, const cmd::LlmInput& input);
void edit_llm_field(App& app, const event::Text& text);
void edit_llm_field(App& app, const event::Key& key);

} // namespace vantrel
