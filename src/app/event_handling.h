#pragma once

#include "app/window_event.h"

namespace vantrel {

struct App;

void handle_event(App& app, const WindowEvent& happened);

// All that the window has to report. While nobody plays in it, this waits a moment first.
void handle_events(App& app);

} // namespace vantrel
