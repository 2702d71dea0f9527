#pragma once

#include "bus/app_commands.h"

namespace vantrel {

struct App;

// A press can come from a script as well as from the screen, so no handler may assume that its button is shown.
void execute(App& app, const cmd::UiPress& press);

} // namespace vantrel
