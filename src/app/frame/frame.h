#pragma once

#include "base/types.h"

namespace vantrel {

struct App;

// One frame of the program at this time, in seconds since its start. It thinks, and it draws if there is a display
// that is not minimised.
void run_frame(App& app, f64 now_s);

} // namespace vantrel
