#include "simulation/colony/power.h"

#include <algorithm>

namespace vantrel::objects {
namespace {

constexpr f32 ROUNDING_MARGIN = 0.001f;

std::vector<usize> demand_indices(std::span<const PowerEntry> entries) {
    std::vector<usize> indices;
    for (usize i = 0; i < entries.size(); ++i)
        if (entries[i].demand > 0) indices.push_back(i);
    return indices;
}

} // namespace

std::vector<bool> share_power(std::span<const PowerEntry> entries) {
    f32 supply = 0;
    for (const PowerEntry& entry : entries) supply += entry.supply;
    supply += ROUNDING_MARGIN;

    std::vector<usize> consumers = demand_indices(entries);
    std::ranges::stable_sort(consumers, std::greater{}, [&](usize i) { return entries[i].priority; });

    std::vector<bool> powered(entries.size(), true);
    f32 used = 0;
    for (const usize i : consumers) {
        powered[i] = used + entries[i].demand <= supply;
        if (powered[i]) used += entries[i].demand;
    }
    return powered;
}

} // namespace vantrel::objects
