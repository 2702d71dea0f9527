#pragma once

#include "vocabulary/command.h"

#include <vector>

namespace vantrel {

// Every action of this machine waits here for the next drain. Main thread only.
struct BusQueue {
    void push(Command command, CommandOrigin origin) { pending.push_back({std::move(command), origin}); }

    std::vector<BusCommand> pending;
};

} // namespace vantrel
