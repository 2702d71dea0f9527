#pragma once

#include "vocabulary/command.h"

#include <map>

namespace vantrel {

struct Simulation;

// Commands that wait for their tick, each tick's in the order of arrival.
//
// Every walk plans a route, which is dear. So of several walks that are due for one robot only the last counts, and
// each commander has a few in a tick: the others wait for the next ones, and so does all that he ordered after them.
class CommandSchedule {
public:
    void file(std::vector<TimedCommand> batch);

    // Once a tick. Applies what is stamped with this tick or an earlier one: a late command is never dropped.
    void apply_until(Simulation& sim, u64 tick);
    // Applies whatever is filed.
    void apply_all(Simulation& sim);

private:
    std::map<u64, std::vector<IssuedCommand>> by_tick_;
    std::vector<IssuedCommand> waiting_; // overdue, and ahead of all others
};

} // namespace vantrel
