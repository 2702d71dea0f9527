#pragma once

#include "base/types.h"

namespace vantrel {

struct App;

// Fills the views of the screens around a game, and draws them into the frame's batch.
namespace menus {

void lay_out_storage_prompt(App& app);
void lay_out_modes(App& app);
void lay_out_url_import(App& app);
void lay_out_browser(App& app);
void lay_out_slots(App& app);
void lay_out_settings(App& app);
void lay_out_pause(App& app);
void lay_out_main(App& app);

// Goes to the window at once, since a world is made within one frame.
void show_loading_screen(App& app, f32 progress);

} // namespace menus
} // namespace vantrel
