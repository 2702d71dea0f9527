#include "simulation/commands/schedule.h"

#include "simulation/commands/apply.h"

namespace vantrel {

void CommandSchedule::file(std::vector<TimedCommand> batch) {
    for (TimedCommand& timed : batch) by_tick_[timed.tick].push_back({std::move(timed.command), timed.origin});
}

void CommandSchedule::apply_until(Simulation& sim, u64 tick) {
    while (!by_tick_.empty() && by_tick_.begin()->first <= tick) {
        simulation::apply(sim, by_tick_.begin()->second);
        by_tick_.erase(by_tick_.begin());
    }
}

} // namespace vantrel
