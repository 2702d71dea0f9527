#pragma once

#include "app/window_event.h"

namespace vantrel {

struct App;

void handle_event(App& app, const WindowEvent& happened);

// All that the window has to report. While it is minimised, this waits a moment for news.
void handle_events(App& app);

} // namespace vantrel
