#include "scene/ground/rock_renderer.h"

#include "base/hash.h"
#include "base/random.h"
#include "scene/frame.h"
#include "scene/globe/cap_mesh.h"

namespace vantrel::scatter {
namespace {

constexpr f64 FARTHEST_SIGHT_M = 2600;                // with the margin, the capacity holds all rocks within it
constexpr f64 MARGIN = 0.3;                           // scanned beyond the sight, so that a pan seldom needs a new scan
constexpr f64 FADE_FROM_M = 4000, GONE_FROM_M = 7000; // of altitude
constexpr f32 CORE_SHARE = 0.85f;                     // of a boulder's radius; its fragments make up the rest
constexpr f64 CASTER_REACH_M = 700;
constexpr f64 STAND_SIGHT_M = 0.5; // the stand shows a boulder only when it is the subject

f64 sight_of(const Frame& frame) {
    if (frame.mode == ViewMode::Stand) return STAND_SIGHT_M;
    if (frame.camera.pose) return 0.7 * FARTHEST_SIGHT_M;
    const CapView view = globe::cap_view(frame.camera, frame.viewport.x / frame.viewport.y);
    return min(view.spread * view.altitude_m + 100, FARTHEST_SIGHT_M);
}

// Pebbles are too small for the simulation to know of. They are only there to be seen.
constexpr i64 REACH_CELLS = 18;
constexpr i64 FIELD_CELLS = 5; // pebbles lie thick or thin in fields this wide
constexpr f32 FULL_FROM_PIXELS = 2;

// At most one pebble in each cell of rows along the parallels.
struct Lattice {
    f64 cell_m;
    f32 largest_m; // radius
};

constexpr Lattice LATTICES[] = {{6.5, 0.34f}, {1.7, 0.17f}, {0.45, 0.06f}};

RockInstance stone_at(Vec3 position, f32 radius_m, Vec3 up, Pcg& rng) {
    const f32 tint = 0.75f + 1.1f * square(next_fraction(rng));
    return {position, radius_m, up, TAU_F * next_fraction(rng), {tint, tint, tint}, f32(StoneKind::Basalt)};
}

struct Sowing {
    Stones& stones;
    const Frame& frame;
    std::span<const Clearing> clearings;
    Lattice lattice;
    u64 seed;
    DVec3 centre;
    f64 ground_m; // at the centre
};

void sow_cell(const Sowing& sowing, i64 row, i64 column, f64 column_angle) {
    const auto [cell_m, largest_m] = sowing.lattice;
    const View& view = sowing.frame.view;
    const auto chance = [&](i64 a, i64 b) { return hash_word(hash_word(sowing.seed, u64(a)), u64(b)); };
    Pcg rng{chance(row, column)};
    if (next_fraction(rng) > 0.2 + square(fraction_of(chance(row / FIELD_CELLS, column / FIELD_CELLS)))) return;

    const f64 latitude = angle_of_metres((f64(row) + next_fraction(rng)) * cell_m);
    const DVec3 place = from_lon_lat((f64(column) + next_fraction(rng)) * column_angle, latitude);
    const f32 away_m = f32(chord(place, sowing.centre) * PLANET_RADIUS_M), reach_m = f32(REACH_CELLS * cell_m);
    if (away_m > reach_m || !may_see(view, from_eye(view, place, sowing.ground_m), 1 + away_m / 2)) return;
    if (is_cleared(sowing.clearings, place)) return;

    const Vec3 position = from_eye(view, place, sowing.frame.terrain.height_at(place));
    const f32 radius_m = largest_m * mix(0.3f, 1.0f, square(square(next_fraction(rng))));
    const f32 fade = (1 - smoothstep(0.6f * reach_m, reach_m, away_m)) *
                     smoothstep(0.5f, 1.0f, largest_m * pixels_per_metre(sowing.frame, position) / FULL_FROM_PIXELS);
    sowing.stones.add(stone_at(position, radius_m * fade, to_f32(place), rng), sowing.frame);
}

void sow(const Sowing& sowing) {
    const f64 row_angle = angle_of_metres(sowing.lattice.cell_m), longitude = longitude_of(sowing.centre);
    const i64 middle_row = i64(std::floor(latitude_of(sowing.centre) / row_angle));
    for (i64 row = middle_row - REACH_CELLS; row <= middle_row + REACH_CELLS; ++row) {
        const i64 columns = i64(TAU * std::cos((f64(row) + 0.5) * row_angle) / row_angle);
        if (columns <= 2 * REACH_CELLS) continue; // a pole
        const f64 column_angle = TAU / f64(columns);
        const i64 middle = i64(std::floor(longitude / column_angle));
        for (i64 column = middle - REACH_CELLS; column <= middle + REACH_CELLS; ++column)
            sow_cell(sowing, row, wrap(column, columns), column_angle);
    }
}

// On the open ground close to the eye.
void add_pebbles(Stones& stones, u64 seed, const Frame& frame, std::span<const Clearing> clearings) {
    const DVec3 centre = normalize(frame.view.eye);
    const std::vector<Clearing> close =
        clearings_near(clearings, centre, angle_of_metres(REACH_CELLS * LATTICES[0].cell_m));
    const f64 ground_m = frame.terrain.height_at(centre);
    const f32 scale = pixels_per_metre(frame, from_eye(frame.view, centre, ground_m));
    for (const Lattice& lattice : LATTICES)
        if (lattice.largest_m * scale > FULL_FROM_PIXELS / 2)
            sow({stones, frame, close, lattice, ++seed, centre, ground_m});
}

// The blocks that have split off a boulder, and the rubble at its foot.
void add_fragments(Stones& stones, const RockInstance& boulder, const Frame& frame) {
    constexpr u32 BLOCKS = 3;
    const f32 pixels = boulder.scale * pixels_per_metre(frame, boulder.position);
    if (pixels < 2 || !may_see(frame.view, boulder.position, 4 * boulder.scale)) return;

    const DVec3 centre = normalize(frame.view.eye + to_f64(boulder.position));
    Pcg rng = world_rng(std::bit_cast<u32>(boulder.spin));
    const u32 count = pixels < 6 ? BLOCKS : BLOCKS + 4 + u32(4 * boulder.scale);
    for (u32 i = 0; i < count; ++i) {
        const f32 outward = next_fraction(rng), size = next_fraction(rng);
        // The blocks stay within the circle that robots keep out of; the rubble is low enough to be stepped over.
        const f32 away = i < BLOCKS ? 0.42f + 0.2f * outward : 0.85f + 0.9f * square(outward);
        const f32 radius_m = i < BLOCKS ? boulder.scale * mix(0.62f, 0.36f, outward)
                                        : std::sqrt(boulder.scale) * mix(0.05f, 0.26f, square(size) * (1 - outward));
        const f64 turn = boulder.spin + GOLDEN_ANGLE * i + size;
        const DVec3 place = point_on_ring(centre, away * boulder.scale, turn);
        RockInstance stone =
            stone_at(from_eye(frame.view, place, frame.terrain.height_at(place)), radius_m, boulder.up, rng);
        if (i < BLOCKS) stone.tint = boulder.tint;
        stones.add(stone, frame);
    }
}

} // namespace

RockRenderer::RockRenderer(u64 seed, usize capacity) : seed_(seed), scan_{.capacity = capacity} {}

void RockRenderer::reset(u64 seed) {
    seed_ = seed;
    sight_m_.reset();
}

bool RockRenderer::is_stale(DVec3 focus, f64 sight_m) const {
    if (!sight_m_) return true;
    const f64 moved_m = distance_m(focus, scan_.shadow_reference);
    return moved_m + sight_m > *sight_m_ * (1 + MARGIN) || sight_m < *sight_m_ / 2;
}

void RockRenderer::clear_building_sites(const Frame& frame) {
    list_clearings(frame.buildings, frame.specs, clearings_);
    if (clearings_ == scan_.clearings) return;
    scan_.clearings = clearings_;
    sight_m_.reset();
}

void RockRenderer::collect(const Frame& frame, f64 sight_m) {
    const DVec3 focus = frame.camera.focus;
    sight_m_ = sight_m;
    scan_.origin = focus * (PLANET_RADIUS_M + frame.camera.ground_m);
    scan_.shadow_reference = focus;
    scan_.shadow_distance_m = CASTER_REACH_M;
    scan_.instances.clear();
    scan_.casters.clear();
    collect_rocks(seed_, focus, angle_of_metres(sight_m * (1 + MARGIN)), frame.terrain, scan_);
}

void RockRenderer::update(const Frame& frame) {
    const f64 altitude_m = length(frame.view.eye) - PLANET_RADIUS_M - frame.camera.ground_m;
    const f32 size = f32(1 - smoothstep(FADE_FROM_M, GONE_FROM_M, altitude_m));
    stones.clear();
    if (size > 0) {
        clear_building_sites(frame);
        if (const f64 sight_m = sight_of(frame); is_stale(frame.camera.focus, sight_m)) collect(frame, sight_m);
        const DVec3 origin = scan_.origin - frame.view.eye;
        for (RockInstance rock : scan_.instances) {
            rock.position = to_f32(to_f64(rock.position) + origin);
            rock.scale *= size;
            add_fragments(stones, rock, frame);
            rock.scale *= CORE_SHARE;
            stones.add(rock, frame);
        }
        if (frame.options.bump_detail < 2 && frame.mode != ViewMode::Stand)
            add_pebbles(stones, seed_, frame, scan_.clearings);
    }
    stones.upload();
}

} // namespace vantrel::scatter
