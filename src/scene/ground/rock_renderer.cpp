#include "scene/ground/rock_renderer.h"

#include "scene/frame.h"
#include "scene/globe/cap_mesh.h"
#include "scene/ground/pebbles.h"

namespace vantrel::scatter {
namespace {

constexpr f64 FARTHEST_SIGHT_M = 2600;                // with the margin, the capacity holds all rocks within it
constexpr f64 MARGIN = 0.3;                           // scanned beyond the sight, so that a pan seldom needs a new scan
constexpr f64 FADE_FROM_M = 4000, GONE_FROM_M = 7000; // of altitude
constexpr f32 CORE_SHARE = 0.85f;                     // of a boulder's radius; its fragments make up the rest
constexpr f64 CASTER_REACH_M = 700;

f64 sight_of(const Frame& frame) {
    if (frame.camera.pose) return 0.7 * FARTHEST_SIGHT_M;
    const CapView view = globe::cap_view(frame.camera, frame.viewport.x / frame.viewport.y);
    return min(view.spread * view.altitude_m + 100, FARTHEST_SIGHT_M);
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
        if (const f64 sight_m = sight_of(frame); is_stale(frame.camera.focus, sight_m)) collect(frame, sight_m);
        const DVec3 origin = scan_.origin - frame.view.eye;
        for (RockInstance rock : scan_.instances) {
            rock.position = to_f32(to_f64(rock.position) + origin);
            rock.scale *= size;
            add_fragments(stones, rock, frame);
            rock.scale *= CORE_SHARE;
            stones.add(rock, frame);
        }
        if (frame.options.bump_detail < 2) add_pebbles(stones, seed_, frame);
    }
    stones.upload();
}

} // namespace vantrel::scatter
