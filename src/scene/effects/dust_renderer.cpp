#include "scene/effects/dust_renderer.h"

#include "scene/screen.h"

namespace vantrel::dust {

struct DustRenderer::Source {
    f32 per_second;
    f32 start_m, spread_m, rise_m; // from the source outward, and upward
    f32 radius_m, opacity, life_s, glow;
    usize most_puffs; // of all sources together, from which on this one adds none
};

namespace {

constexpr usize SAMPLED_ROBOTS = 100;
constexpr f32 ROBOT_DUST_BELOW_M_PER_DOT = 0.2f;
constexpr f32 BLAST_HEIGHT_M = 110; // from here down, the engines reach the ground
constexpr f32 CLOUD_REACH_M = 90;
constexpr f32 LONGEST_STEP_S = 0.1f;

bool is_digging(const SimSnapshot& snapshot, u32 unit) {
    return snapshot.unit_activity[unit] == Activity::Digging || snapshot.unit_activity[unit] == Activity::Building;
}

} // namespace

void DustRenderer::update(const Frame& frame) {
    for (Puff& puff : puffs_) puff.age_s += frame.dt;
    std::erase_if(puffs_, [](const Puff& puff) { return puff.age_s >= puff.life_s; });
    if (metres_per_dot(frame) < ROBOT_DUST_BELOW_M_PER_DOT) raise_behind_robots(frame);
    for (const HopperView& hopper : frame.hoppers) raise_under(hopper, frame);

    sprites_.items.clear();
    for (const Puff& puff : puffs_)
        sprites_.items.push_back({with_w(to_f32(puff.origin - frame.view.eye), puff.age_s / puff.life_s),
                                  with_w(puff.drift, puff.radius_m),
                                  {puff.opacity, puff.seed, puff.glow}});
    sprites_.upload();
}

void DustRenderer::raise(const Source& source, DVec3 place, f64 ground_m, f32 seconds, f32 strength) {
    const auto about_one = [this] { return 0.6f + 0.8f * next_fraction(rng_); };
    f32 due = source.per_second * min(seconds, LONGEST_STEP_S) + next_fraction(rng_);
    for (; due >= 1 && puffs_.size() < source.most_puffs; --due) {
        const f64 angle = TAU * next_fraction(rng_);
        const auto [east, north] = tangent_basis(place);
        const DVec3 outward = east * std::cos(angle) + north * std::sin(angle);
        puffs_.push_back({.origin = place * (PLANET_RADIUS_M + ground_m) + outward * source.start_m,
                          .drift = to_f32(outward * (source.spread_m * about_one()) + place * source.rise_m),
                          .radius_m = source.radius_m * about_one(),
                          .opacity = source.opacity * strength,
                          .life_s = source.life_s * about_one(),
                          .seed = 200 * next_fraction(rng_),
                          .glow = source.glow * strength});
    }
}

void DustRenderer::raise_behind_robots(const Frame& frame) {
    constexpr Source STEPS{9, 0.25f, 0.4f, 0.5f, 0.95f, 0.24f, 1.3f, 0, 700};
    constexpr Source DIGGING{5, 0.5f, 1.1f, 1.0f, 1.3f, 0.45f, 1.9f, 0, 800};
    const SimSnapshot& snapshot = frame.snapshot;
    sample_robots(frame, SAMPLED_ROBOTS, ++turn_, [&](u32 unit) {
        const bool walks = snapshot.unit_state[unit] == UnitState::Walking && snapshot.gait_speed[unit] > 0.4f;
        if (snapshot.unit_air[unit] > 0 || !(walks || is_digging(snapshot, unit))) return;
        raise(walks ? STEPS : DIGGING, frame.robots.position[unit], frame.robots.ground_m[unit], frame.dt, 1);
    });
}

void DustRenderer::raise_under(const HopperView& hopper, const Frame& frame) {
    constexpr Source ENGINES{90, 5, 52, 6, 17, 0.62f, 3.4f, 1, 1200};
    const bool flies = hopper.state == HopperState::Flying || hopper.state == HopperState::Manual;
    const f32 strength =
        smoothstep(0.0f, 0.3f, hopper.throttle) * smoothstep(BLAST_HEIGHT_M, 10.0f, f32(hopper.altitude_m));
    if (!flies || !(strength > 0.02f)) return;
    const f64 ground_m = frame.terrain.height_at(hopper.pos);
    if (may_see(frame.view, from_eye(frame.view, hopper.pos, ground_m), CLOUD_REACH_M))
        raise(ENGINES, hopper.pos, ground_m, frame.dt, strength);
}

} // namespace vantrel::dust
