#pragma once

#include "simulation/navigation/obstacle.h"

#include <span>
#include <vector>

namespace vantrel::simulation {

struct FormationSlot {
    DVec3 position;
    DVec2 offset; // angles along the target's east and north
};

// The obstacles that a formation of `count` robots around `target` may touch.
std::vector<Obstacle> obstacles_near_formation(DVec3 target, usize count, std::span<const Obstacle> obstacles);

// `count` free places: the target itself, then rings of 3 m around it.
std::vector<FormationSlot> formation_slots(DVec3 target, usize count, std::span<const Obstacle> obstacles,
                                           f64 clearance);

// For each walker the number of its slot. The foremost gets the farthest, so that their ways do not cross.
std::vector<u32> match_slots(DVec3 target, DVec3 centroid, std::span<const DVec3> walkers,
                             std::span<const FormationSlot> slots);

} // namespace vantrel::simulation
