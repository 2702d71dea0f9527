#include "simulation/movement/rock_cache.h"

#include "simulation/movement/obstacle_list.h"
#include "simulation/navigation/short_range.h"

namespace vantrel {
namespace {

constexpr f64 TILE_M = 100;
constexpr f64 TILE_RADIUS_M = 0.87 * TILE_M; // half a cube's diagonal
constexpr usize MOST_TILES = 8192;

i32 tile_number(f64 coordinate) { return saturate_cast<i32>(std::floor(coordinate * (PLANET_RADIUS_M / TILE_M))); }

void append_within(const std::vector<RockDisc>& rocks, DVec3 position, f64 sight_m, std::vector<Obstacle>& out) {
    for (const RockDisc& rock : rocks) {
        if (!simulation::farther_than(rock.centre, position, sight_m)) simulation::append_rocks({&rock, 1}, out);
    }
}

} // namespace

void RockTile::append_in_sight(DVec3 position, std::vector<Obstacle>& out) const {
    append_within(large, position, OBSTACLE_SIGHT_M, out);
    append_within(small_ones, position, SMALL_ROCK_SIGHT_M, out);
}

void RockCache::prepare(u64 seed) {
    if (seed != seed_ || tiles_.size() > MOST_TILES) tiles_.clear();
    seed_ = seed;
}

const RockTile& RockCache::tile_at(DVec3 position) {
    const std::array key{tile_number(position.x), tile_number(position.y), tile_number(position.z)};
    const auto [entry, is_new] = tiles_.try_emplace(key);
    RockTile& tile = entry->second;
    if (is_new) {
        const DVec3 centre = normalize(DVec3{key[0] + 0.5, key[1] + 0.5, key[2] + 0.5});
        scatter::obstacle_rocks(seed_, centre, angle_of_metres(OBSTACLE_SIGHT_M + TILE_RADIUS_M), tile.large);
        scatter::small_rocks(seed_, centre, angle_of_metres(SMALL_ROCK_SIGHT_M + TILE_RADIUS_M), tile.small_ones);
    }
    return tile;
}

} // namespace vantrel
