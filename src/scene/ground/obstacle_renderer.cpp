#include "scene/ground/obstacle_renderer.h"

#include "base/random.h"
#include "scene/frame.h"

namespace vantrel::obstacles {
namespace {

constexpr f32 WIDEST_STONE_M = 17; // in radius; a slab of it is as high as the camera may come

// One kind of the stones of an outcrop. Lengths are shares of the outcrop's radius.
struct Course {
    StoneKind kind;
    u32 count;
    f32 least, most;        // radius
    f32 innermost, outmost; // where its outer edge lies
};

constexpr Course COURSES[] = {{StoneKind::Slab, 3, 0.55f, 0.66f, 0.75f, 0.9f},
                              {StoneKind::Slab, 9, 0.3f, 0.46f, 0.86f, 1},
                              {StoneKind::Slab, 22, 0.1f, 0.22f, 0.94f, 1},
                              {StoneKind::Basalt, 40, 0.025f, 0.085f, 0.9f, 1},
                              {StoneKind::Basalt, 110, 0.005f, 0.022f, 0.9f, 1.12f}}; // low enough to step over

void pile_up(Stones& stones, const Obstacle& obstacle, Pcg rng, const Frame& frame) {
    const f32 outcrop_m = f32(obstacle.radius * PLANET_RADIUS_M);
    for (const Course& course : COURSES)
        for (u32 i = 0; i < course.count; ++i) {
            const f32 radius_m =
                min(mix(course.least, course.most, square(next_fraction(rng))) * outcrop_m, WIDEST_STONE_M);
            const f32 edge_m = mix(course.innermost, course.outmost, next_fraction(rng)) * outcrop_m;
            const f32 turn = TAU_F * (f32(i) + next_fraction(rng)) / f32(course.count);
            const f32 tint = 0.88f + 0.24f * next_fraction(rng);
            const DVec3 place = point_on_ring(obstacle.centre, edge_m - radius_m, turn);
            stones.add({from_eye(frame.view, place, frame.terrain.height_at(place)),
                        radius_m,
                        to_f32(place),
                        TAU_F * next_fraction(rng),
                        {tint, tint, tint},
                        f32(course.kind)},
                       frame);
        }
}

} // namespace

void ObstacleRenderer::update(const Frame& frame) {
    stones.clear();
    u64 seed = 0;
    for (const Obstacle& obstacle : frame.snapshot.start_obstacles) pile_up(stones, obstacle, world_rng(++seed), frame);
    stones.upload();
}

} // namespace vantrel::obstacles
