#pragma once

#include "scene/picking/pointer_click.h"
#include "vocabulary/command_fwd.h"

namespace vantrel {

struct App;

// Selects what was clicked, or gives the order that the click stands for. It needs a world.
void handle_world_click(App& app, const PointerClick& click, CommandOrigin origin);

} // namespace vantrel
