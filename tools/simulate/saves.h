#pragma once

#include "runner/replay/replay.h"

namespace vantrel {

// Each does nothing unless the options name its file.
Status load_if_asked(RunOptions& options);
Status save_if_asked(const RunOptions& options, const Simulation& sim);

// Goes on in the world that comes back from a save.
void pass_through_save(Replay& replay, const WorldSetup& setup);

} // namespace vantrel
