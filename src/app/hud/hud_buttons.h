#pragma once

#include "bus/ui_button.h"

namespace vantrel {
struct App;
}

// What the buttons of the game overlay do. A press whose condition fails does nothing and says nothing.
namespace vantrel::hud {

void toggle_follow(App& app, UiButton);
void toggle_hud_block(App& app, UiButton);
void toggle_build_panel(App& app, UiButton);
void toggle_bubbles(App& app, UiButton);
void toggle_bars(App& app, UiButton);
void clear_selection(App& app, UiButton);
void spawn_squad(App& app, UiButton);

void pick_card(App& app, UiButton card);
void demolish(App& app, UiButton);

// These act on the selected building, if it is the player's own and of their kind.
void order_robot(App& app, UiButton);
void cancel_robot(App& app, UiButton);
void begin_rally_pick(App& app, UiButton);
void clear_rally(App& app, UiButton);
void toggle_workshop(App& app, UiButton);
void step_workshop_crew(App& app, UiButton step);
void step_extractor_crew(App& app, UiButton step);

void board_hopper(App& app, UiButton);
void unload_hopper(App& app, UiButton);
void toggle_flight_pick(App& app, UiButton);

} // namespace vantrel::hud
