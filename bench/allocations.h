#pragma once

#include "base/types.h"

namespace vantrel {

// How often any thread of this program has called operator new.
u64 allocations_so_far();
u64 allocations_of_this_thread();

} // namespace vantrel
