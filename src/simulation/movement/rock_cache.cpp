#include "simulation/movement/rock_cache.h"

#include "simulation/movement/obstacle_list.h"
#include "simulation/navigation/short_range.h"

#include <algorithm>
#include <tuple>

namespace vantrel {
namespace {

constexpr f64 TILE_M = 100;
constexpr f64 TILE_RADIUS_M = 0.87 * TILE_M; // half a cube's diagonal
constexpr usize MOST_TILES = 8192;

i32 tile_number(f64 coordinate) { return saturate_cast<i32>(std::floor(coordinate * (PLANET_RADIUS_M / TILE_M))); }

std::array<i32, 3> key_of(DVec3 position) {
    return {tile_number(position.x), tile_number(position.y), tile_number(position.z)};
}

DVec3 centre_of(std::array<i32, 3> key) { return normalize(DVec3{key[0] + 0.5, key[1] + 0.5, key[2] + 0.5}); }

// What only one of the two lists holds.
std::vector<Clearing> difference(std::vector<Clearing> a, std::vector<Clearing> b) {
    const auto is_before = [](const Clearing& one, const Clearing& other) {
        return std::tie(one.centre.x, one.centre.y, one.centre.z, one.radius) <
               std::tie(other.centre.x, other.centre.y, other.centre.z, other.radius);
    };
    std::ranges::sort(a, is_before);
    std::ranges::sort(b, is_before);
    std::vector<Clearing> changed;
    std::ranges::set_symmetric_difference(a, b, std::back_inserter(changed), is_before);
    return changed;
}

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

void RockTile::list_footprints(std::span<const Obstacle> obstacles) {
    const DVec3 centre = centre_of(key);
    footprints.clear();
    for (u32 index = 0; index < obstacles.size(); ++index) {
        const f64 sight = angle_of_metres(OBSTACLE_SIGHT_M + TILE_RADIUS_M) + obstacles[index].radius;
        if (chord_squared(centre, obstacles[index].centre) < square(sight)) footprints.push_back(index);
    }
}

void RockCache::prepare(u64 seed, std::span<const Clearing> clearings) {
    if (seed != seed_ || tiles_.size() > MOST_TILES) *this = {};
    seed_ = seed;
    if (std::ranges::equal(clearings, clearings_)) return;
    const std::vector<Clearing> changed = difference(clearings_, {clearings.begin(), clearings.end()});
    clearings_.assign(clearings.begin(), clearings.end());
    for (auto& [key, tile] : tiles_)
        if (!scatter::clearings_near(changed, centre_of(key), angle_of_metres(OBSTACLE_SIGHT_M + TILE_RADIUS_M))
                 .empty())
            fill(tile);
}

void RockCache::fill(RockTile& tile) const {
    const DVec3 centre = centre_of(tile.key);
    const f64 reach = angle_of_metres(OBSTACLE_SIGHT_M + TILE_RADIUS_M);
    tile.large.clear();
    tile.small_ones.clear();
    scatter::obstacle_rocks(seed_, centre, reach, tile.large);
    scatter::small_rocks(seed_, centre, angle_of_metres(SMALL_ROCK_SIGHT_M + TILE_RADIUS_M), tile.small_ones);
    const std::vector<Clearing> close = scatter::clearings_near(clearings_, centre, reach);
    for (std::vector<RockDisc>* rocks : {&tile.large, &tile.small_ones})
        std::erase_if(*rocks, [&](const RockDisc& rock) { return scatter::is_cleared(close, rock.centre); });
}

RockTile& RockCache::tile_of(u32 unit, DVec3 position) {
    if (unit >= last_tiles_.size()) last_tiles_.resize(unit + 1);
    RockTile*& last = last_tiles_[unit];
    if (!last || last->key != key_of(position)) last = &tile_at(position);
    return *last;
}

RockTile& RockCache::tile_at(DVec3 position) {
    const std::array key = key_of(position);
    const auto [entry, is_new] = tiles_.try_emplace(key);
    RockTile& tile = entry->second;
    if (is_new) {
        tile.key = key;
        fill(tile);
    }
    return tile;
}

} // namespace vantrel
