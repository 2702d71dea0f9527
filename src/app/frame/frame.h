#pragma once

namespace vantrel {

struct App;

// One frame of the program, from the clock to the window. It needs a display.
void run_frame(App& app);

} // namespace vantrel
