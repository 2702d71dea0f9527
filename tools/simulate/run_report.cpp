#include "run_report.h"

#include "simulation/world/fingerprint.h"
#include "simulation/world/war.h"

#include <algorithm>
#include <fmt/core.h>
#include <numeric>

namespace vantrel {
namespace {

f32 percentile(const std::vector<f32>& sorted, usize percent) {
    return sorted.empty() ? 0 : sorted[sorted.size() * percent / 100];
}

// The side with more robots left wins.
std::string verdict_text(const std::optional<Verdict>& verdict) {
    if (!verdict) return "none";
    const auto [ours, theirs] = verdict->alive;
    return fmt::format("{}@{}", ours == theirs ? "draw" : ours > theirs ? "side0" : "side1", verdict->tick);
}

} // namespace

std::string run_report(const Simulation& sim, const std::optional<Verdict>& verdict, std::vector<f32> tick_ms) {
    std::ranges::sort(tick_ms);
    const PerSide<u32> robots = simulation::live_counts(sim);
    PerSide<u32> buildings{};
    for (const Building& building : sim.buildings) ++buildings[building.faction];
    const PerSide<Resources> stock{sim.sides[0].resources, sim.sides[1].resources};
    return fmt::format("ticks={} hash={:016x} robots={},{} buildings={},{} metal={:.1f},{:.1f} regolith={:.1f},{:.1f} "
                       "wall_s={:.3f} tick_ms_median={:.3f} tick_ms_p99={:.3f} tick_ms_max={:.3f} verdict={}",
                       sim.tick, simulation::world_hash(sim), robots[0], robots[1], buildings[0], buildings[1],
                       stock[0].metal, stock[1].metal, stock[0].regolith, stock[1].regolith,
                       std::accumulate(tick_ms.begin(), tick_ms.end(), 0.0) / 1000, percentile(tick_ms, 50),
                       percentile(tick_ms, 99), tick_ms.empty() ? 0 : tick_ms.back(), verdict_text(verdict));
}

} // namespace vantrel
