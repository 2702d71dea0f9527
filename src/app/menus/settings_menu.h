#pragma once

#include "bus/ui_button.h"

namespace vantrel {
struct App;
}

// The buttons of the settings. Every change is in force and on the disk at once.
namespace vantrel::menus {

void open_settings(App& app, UiButton);
void close_settings(App& app, UiButton);
void choose_tab(App& app, UiButton tab);

// Each serves a family of buttons.
void step_level(App& app, UiButton button);
void step_long_press(App& app, UiButton button);
void set_render_scale(App& app, UiButton button);
void set_shadows(App& app, UiButton button);
void set_bump_detail(App& app, UiButton button);
void set_language(App& app, UiButton button);
void switch_vsync(App& app, UiButton);

// These three hold from the next world on.
void choose_builtin_maps(App& app, UiButton);
void choose_pack_maps(App& app, UiButton);
void choose_pack_folder(App& app, UiButton row);

void answer_storage_prompt(App& app, UiButton answer);
void grant_file_access(App& app, UiButton);

void open_privacy_page(App& app, UiButton);
void close_privacy_page(App& app, UiButton);
void open_policy(App& app, UiButton);
void copy_policy_address(App& app, UiButton);
void write_to_support(App& app, UiButton);

// Writes `app.settings`, and tells the player when that fails.
void store_settings(App& app);

} // namespace vantrel::menus
