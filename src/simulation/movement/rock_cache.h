#pragma once

#include "planet/scatter.h"
#include "simulation/navigation/obstacle.h"

#include <array>
#include <map>
#include <span>
#include <vector>

namespace vantrel {

inline constexpr f64 OBSTACLE_SIGHT_M = 140;
inline constexpr f64 SMALL_ROCK_SIGHT_M = 30;

// The rocks in sight from anywhere in one cube of space.
struct RockTile {
    std::array<i32, 3> key{};
    std::vector<RockDisc> large;
    std::vector<RockDisc> small_ones;

    // Which of the world's other obstacles may be in sight, and for which edition of their list that was worked out.
    std::vector<u32> footprints;
    u64 edition = 0;

    void list_footprints(std::span<const Obstacle> obstacles);

    // The same rocks as an uncached query at `position`, in the same order: the large rocks, then the small.
    void append_in_sight(DVec3 position, std::vector<Obstacle>& out) const;
};

// Spares a crowd from working out the same rocks over and over.
class RockCache {
public:
    // Forgets everything when the seed is another or the cache has grown large; until then tiles stay where they are.
    // Only the tiles near a new clearing, or one that is gone, are filled anew.
    void prepare(u64 seed, std::span<const Clearing> clearings);
    RockTile& tile_at(DVec3 position);
    // The same, and quicker while the robot stays in one tile.
    RockTile& tile_of(u32 unit, DVec3 position);

private:
    void fill(RockTile& tile) const;

    u64 seed_ = 0;
    std::vector<Clearing> clearings_;
    std::map<std::array<i32, 3>, RockTile> tiles_;
    std::vector<RockTile*> last_tiles_; // for each robot
};

} // namespace vantrel
