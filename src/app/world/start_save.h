#pragma once

namespace vantrel {

struct WorldSetup;

// Lets the world go on from the save that QORV_SAVESHOT (a slot or a file) or QORV_LOADSLOT names. One that cannot be
// read is reported and passed over.
void resume_from_switches(WorldSetup& setup);

} // namespace vantrel
