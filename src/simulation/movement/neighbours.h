#pragma once

#include "simulation/movement/contact_grid.h"
#include "simulation/movement/presence_map.h"
#include "simulation/movement/spatial_grid.h"

#include <optional>
#include <vector>

namespace vantrel {

struct Simulation;

// Who is near whom. Lives in the world's scratch and is rebuilt before its first use in every tick.
struct Neighbourhood {
    std::vector<u32> actors;     // the robots that act in the world, ascending
    std::vector<Standing> crowd; // those of the beginning of the tick
    ClusterScratch clusters;
    std::vector<SpatialGrid> cluster_grids;
    ContactGrid contacts;
    std::array<PresenceMap, 2> presence; // of each side, in war
    std::optional<u64> collect_warned_at;
    std::optional<u64> enemy_warned_at;
};

struct Enemy {
    u32 unit = 0;
    f64 chord_squared = 0;
};

struct EnemySearch {
    i32 reach_cells = 0;
    u32 most_candidates = 0;
};

namespace simulation {

// Brings `actors` and `contacts` up to date with where the robots stand now.
Neighbourhood& refresh_contacts(const Simulation& sim);

// Sorts some of the actors by where they stand now, as `refresh_contacts` sorts them all.
void sort_contacts(const Simulation& sim, std::span<const u32> robots, ContactGrid& contacts);

// The robots that began the tick in the 3 x 3 cells around `point`.
void grid_collect(const Simulation& sim, DVec3 point, std::vector<u32>& out);

// The same without a warning: false where it finds nobody for want of a grid. Threads may ask side by side after
// `sort_grids`.
bool collect_from_grids(const Simulation& sim, DVec3 point, std::vector<u32>& out);
void sort_grids(const Simulation& sim);

// Notes where the actors of both sides stand before the robot loop.
void refresh_presence(const Simulation& sim);

// False when in this tick no enemy can come within `FIRE_RANGE_SQ`: most robots never need a search.
bool enemy_may_be_in_range(const Simulation& sim, u32 unit);

// For the robot loop: distances are to where `unit` sees the others.
std::optional<Enemy> grid_nearest_enemy(const Simulation& sim, u32 unit, EnemySearch search);

// False when a search for enemies would find nobody. Threads may ask side by side after `sort_grids_by_side`.
bool grid_may_hold_enemy(const Simulation& sim, u32 unit, EnemySearch search);
void sort_grids_by_side(const Simulation& sim);

} // namespace simulation
} // namespace vantrel
