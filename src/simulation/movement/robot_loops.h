#pragma once

#include "base/parallel.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {

inline bool shares_loops(const Simulation& sim) { return unit_count(sim) >= sim.config.parallel_from; }

// The chunk for a loop over `count` robots: all of them where other threads are not worth waking.
inline usize robots_per_chunk(const Simulation& sim, usize count, usize most = 1024) {
    return shares_loops(sim) ? min(max(count / 8, usize{32}), most) : count + 1;
}

// For work that writes only the visited robot's own entries and reads no other robot's that it writes.
template <class Visit>
void for_each_living_in_parallel(const Simulation& sim, const Visit& visit) {
    parallel_for(unit_count(sim), robots_per_chunk(sim, unit_count(sim)), [&](usize begin, usize end) {
        for (u32 unit = static_cast<u32>(begin); unit < end; ++unit) {
            if (is_alive(sim, unit)) visit(unit);
        }
    });
}

// Ascending. The dead lie scattered among the living, so the loop does not branch on the test.
template <class Test>
void list_robots(const Robots& robots, std::vector<u32>& out, const Test& test) {
    const u32 count = unit_count(robots);
    out.resize(count);
    usize listed = 0;
    for (u32 unit = 0; unit < count; ++unit) {
        out[listed] = unit;
        listed += test(unit);
    }
    out.resize(listed);
}

// In the robot loop a robot sees the moves of the robots before it and of none after it, whichever are made already.
inline DVec3 position_seen_by(const Robots& robots, u32 unit, u32 other) {
    return (other < unit ? robots.unit_pos : robots.unit_prev_pos)[other];
}

// Work that a robot needs only every `period` ticks is spread over those ticks by its index.
constexpr bool due(u32 unit, u64 tick, u64 period) { return (unit + tick) % period == 0; }

} // namespace vantrel::simulation
