#pragma once

#include "bus/ui_button.h"
#include "scene/picking/pointer_click.h"
#include "vocabulary/command_fwd.h"

namespace vantrel {

struct App;

// Decides what a click means and pushes the commands for it.
void handle_click(App& app, const PointerClick& click, CommandOrigin origin);

// Selects what was clicked, or gives the order that the click stands for. It needs a world.
void handle_world_click(App& app, const PointerClick& click, CommandOrigin origin);

// Clicks the middle of an element and drains the bus; false when the element is not on screen.
bool ui_press(App& app, UiButton button);

} // namespace vantrel
