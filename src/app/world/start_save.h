#pragma once

#include "base/types.h"

#include <optional>

namespace vantrel {

struct WorldSetup;

// Lets the world go on from the save that QORV_SAVESHOT (a slot or a file), QORV_GATEFP or QORV_LOADSLOT names; the
// last of them wins. One that cannot be read is reported and passed over. Gives the slot of QORV_LOADSLOT if that was
// one of them.
std::optional<u64> resume_from_switches(WorldSetup& setup);

} // namespace vantrel
