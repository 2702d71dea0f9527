#include "simulation/navigation/formation.h"

#include "base/exact_math.h"
#include "simulation/navigation/avoidance.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace vantrel::simulation {
namespace {

constexpr f64 RING_SPACING_M = 3;
constexpr i32 SLOTS_OF_FIRST_RING = 6;
constexpr i32 MOST_RINGS = 4095;

struct Rank {
    f64 along = 0;
    f64 across = 0;
    u32 number = 0;

    bool operator<(const Rank& other) const {
        return std::tie(along, across, number) < std::tie(other.along, other.across, other.number);
    }
};

} // namespace

std::vector<Obstacle> obstacles_near_formation(DVec3 target, usize count, std::span<const Obstacle> obstacles) {
    const f64 reach = angle_of_metres(std::sqrt(static_cast<f64>(count)) * RING_SPACING_M * 1.4 + 60);
    std::vector<Obstacle> nearby;
    for (const Obstacle& obstacle : obstacles) {
        if (chord_squared(obstacle.centre, target) < square(reach + obstacle.radius)) nearby.push_back(obstacle);
    }
    return nearby;
}

std::vector<FormationSlot> formation_slots(DVec3 target, usize count, std::span<const Obstacle> obstacles,
                                           f64 clearance) {
    const auto frame = tangent_basis(target);
    const auto slot_at = [&](DVec2 offset) {
        return FormationSlot{offset_on_sphere(target, frame.first, frame.second, offset.x, offset.y), offset};
    };
    std::vector<FormationSlot> slots;
    slots.reserve(count);
    const auto offer = [&](const FormationSlot& slot) {
        if (slots.size() < count && circle_holding(slot.position, obstacles, clearance) == nullptr)
            slots.push_back(slot);
    };

    offer({target, {}});
    for (i32 ring = 1; ring <= MOST_RINGS && slots.size() < count; ++ring) {
        const f64 radius = angle_of_metres(RING_SPACING_M * ring);
        for (i32 k = 0; k < SLOTS_OF_FIRST_RING * ring; ++k) {
            const f64 angle = TAU * k / (SLOTS_OF_FIRST_RING * ring);
            offer(slot_at({radius * exact::cos(angle), radius * exact::sin(angle)}));
        }
    }
    while (slots.size() < count)
        slots.push_back(slot_at({angle_of_metres(static_cast<f64>(slots.size() + 1) * RING_SPACING_M), 0}));
    return slots;
}

std::vector<u32> match_slots(DVec3 target, DVec3 centroid, std::span<const DVec3> walkers,
                             std::span<const FormationSlot> slots) {
    const DVec3 along = tangent_toward(target, centroid);
    const DVec3 across = normalize(cross(target, along));
    const auto rank = [&](DVec3 position, u32 number) {
        return Rank{dot(position - target, along), dot(position - target, across), number};
    };

    std::vector<Rank> walker_ranks;
    std::vector<Rank> slot_ranks;
    for (u32 k = 0; k < walkers.size(); ++k) {
        walker_ranks.push_back(rank(walkers[k], k));
        slot_ranks.push_back(rank(slots[k].position, k));
    }
    std::sort(walker_ranks.begin(), walker_ranks.end());
    std::sort(slot_ranks.begin(), slot_ranks.end());

    std::vector<u32> slot_of(walkers.size());
    for (usize k = 0; k < walkers.size(); ++k) slot_of[walker_ranks[k].number] = slot_ranks[k].number;
    return slot_of;
}

} // namespace vantrel::simulation
