#pragma once

#include "runner/referee.h"
#include "simulation/commanders/smoke_watch.h"
#include "simulation/world/simulation.h"

namespace vantrel {

// Follows a match of two commanders, and judges it.
class Chronicle {
public:
    explicit Chronicle(u64 last_tick) : referee_(saturating_sub(last_tick, 1)) {}

    // After every tick.
    void watch(const Simulation& sim);

    const std::optional<Verdict>& verdict() const { return verdict_; }

    // One line for each side. Times are game minutes; robots and colonies are counted every ten.
    std::string text() const;

private:
    struct Story {
        std::array<std::optional<u64>, BUILDING_KIND_COUNT> first_working;
        std::optional<u64> first_strike;
        std::vector<u32> robots;
        std::vector<u32> colonies; // that have a working MainBase
    };

    void note_firsts(const Simulation& sim);
    void take_census(const Simulation& sim);

    simulation::Referee referee_;
    simulation::SmokeWatch smoke_;
    PerSide<Story> stories_;
    std::optional<u64> war_;
    std::optional<Verdict> verdict_;
};

} // namespace vantrel
