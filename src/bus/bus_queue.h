#pragma once

#include "vocabulary/command_fwd.h"

#include <vector>

namespace vantrel {

struct Command;
struct BusCommand;

// Every action of this machine waits here for the next drain. Main thread only. Whoever pushes includes bus/command.h.
struct BusQueue {
    BusQueue();
    ~BusQueue();

    void push(Command command, CommandOrigin origin);

    std::vector<BusCommand> pending;
    CommandOrigin origin_at_hand{}; // of the command that is being executed, for those that it pushes in turn
};

} // namespace vantrel
