#pragma once

#include "base/types.h"

namespace vantrel {

// Ends the process with status 2 after this long, whatever it is doing.
void spawn_exit_watchdog(u64 seconds);

} // namespace vantrel
