#include "simulation/commands/schedule.h"

#include "simulation/commands/apply.h"
#include "simulation/world/simulation.h"

#include <algorithm>
#include <array>

namespace vantrel {
namespace {

constexpr u32 MOST_WALKS_IN_A_TICK = 4;

cmd::MatchOrder* walk_in(IssuedCommand& issued) {
    auto* walk = std::get_if<cmd::MatchOrder>(&issued.command);
    return walk && walk->faction < std::size(BOTH_SIDES) ? walk : nullptr;
}

// Of those that already waited, the first for each robot stays: a commander who orders all his robots about without
// pause would otherwise never see the last of them move.
void drop_overtaken_walks(std::vector<IssuedCommand>& commands, usize waited, usize robots) {
    std::array<std::vector<usize>, 2> first{std::vector(robots, SIZE_MAX), std::vector(robots, SIZE_MAX)};
    for (usize at = waited; at-- > 0;)
        if (const auto* walk = walk_in(commands[at]))
            for (const RobotIndex unit : walk->ids) first[walk->faction][unit] = at;

    std::array<std::vector<bool>, 2> sent{std::vector<bool>(robots), std::vector<bool>(robots)};
    for (usize at = commands.size(); at-- > 0;) {
        auto* walk = walk_in(commands[at]);
        if (!walk) continue;
        std::vector<bool>& taken = sent[walk->faction];
        std::erase_if(walk->ids, [&](RobotIndex unit) {
            return !unit.in(taken) || (taken[unit] && first[walk->faction][unit] != at);
        });
        for (const RobotIndex unit : walk->ids) taken[unit] = true;
    }
    std::erase_if(commands, [](IssuedCommand& issued) {
        const auto* walk = walk_in(issued);
        return walk && walk->ids.empty();
    });
}

// Counts what each commander has had of this tick.
struct Allowance {
    std::vector<std::pair<CommandOrigin, u32>> walks;

    bool covers(const IssuedCommand& issued) {
        auto count = std::ranges::find(walks, issued.origin, [](const auto& entry) { return entry.first; });
        if (count == walks.end()) count = walks.insert(count, {issued.origin, 0});
        count->second += std::holds_alternative<cmd::MatchOrder>(issued.command);
        return count->second <= MOST_WALKS_IN_A_TICK;
    }
};

} // namespace

void CommandSchedule::file(std::vector<TimedCommand> batch) {
    for (TimedCommand& timed : batch) by_tick_[timed.tick].push_back({std::move(timed.command), timed.origin});
}

void CommandSchedule::apply_until(Simulation& sim, u64 tick) {
    std::vector<IssuedCommand> due = std::exchange(waiting_, {});
    const usize waited = due.size();
    while (!by_tick_.empty() && by_tick_.begin()->first <= tick) {
        std::ranges::move(by_tick_.begin()->second, std::back_inserter(due));
        by_tick_.erase(by_tick_.begin());
    }
    if (due.empty()) return;
    drop_overtaken_walks(due, waited, sim.unit_pos.size());
    Allowance allowance;
    std::vector<IssuedCommand> now;
    for (IssuedCommand& issued : due) (allowance.covers(issued) ? now : waiting_).push_back(std::move(issued));
    simulation::apply(sim, now);
}

void CommandSchedule::apply_all(Simulation& sim) {
    while (!by_tick_.empty() || !waiting_.empty()) apply_until(sim, UINT64_MAX);
}

} // namespace vantrel
