#pragma once

#include "vocabulary/command.h"

#include <map>

namespace vantrel {

struct Simulation;

// Commands that wait for their tick, each tick's in the order of arrival.
class CommandSchedule {
public:
    void file(std::vector<TimedCommand> batch);

    // Applies everything that is stamped with this tick or an earlier one: a late command is never dropped.
    void apply_until(Simulation& sim, u64 tick);

private:
    std::map<u64, std::vector<IssuedCommand>> by_tick_;
};

} // namespace vantrel
