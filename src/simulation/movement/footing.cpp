// What the ground does to a robot: its size in a crowd, its speed on a slope, and its fall from a ledge.
#include "planet/terrain.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/simulation.h"
#include "vocabulary/hopper.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u64 ROUGHNESS_PERIOD_TICKS = 15;
constexpr f64 ROUGHNESS_PROBE_M = 2;
constexpr u64 SLOPE_PERIOD_TICKS = 8;
constexpr f64 SLOPE_PROBE_M = 3;
constexpr f64 CABIN_THRESHOLD_M = 3.6; // ahead of a hopper's axis
constexpr f64 BEYOND_ANY_RAMP_M = 40;
constexpr f32 HIGHEST_STEP_DOWN_M = 0.35f;
constexpr f32 HIGHEST_FALL_M = 30;

// The ground under each robot, worked out once for each place it stands on, and close by.
class Footholds {
public:
    static Footholds& of(const Simulation& sim) {
        Footholds& footholds = sim.scratch.get<Footholds>();
        if (footholds.terrain_ != sim.terrain) footholds = {};
        footholds.terrain_ = sim.terrain;
        footholds.known_.resize(unit_count(sim));
        return footholds;
    }

    f64 height(u32 unit, DVec3 position) {
        auto& [place, metres, cells] = known_[unit];
        if (place != position) metres = terrain_->height_at(position, cells);
        place = position;
        return metres;
    }

    // Over the first `probe_m` from where the robot stands.
    f64 slope(u32 unit, DVec3 position, DVec3 direction, f64 probe_m) {
        const f64 here = height(unit, position);
        const DVec3 probe = short_step(position, direction, angle_of_metres(probe_m));
        return (terrain_->height_at(probe, known_[unit].cells) - here) / probe_m;
    }

private:
    struct Foothold {
        DVec3 place;
        f64 metres = 0;
        NoiseCells cells;
    };

    std::shared_ptr<const Terrain> terrain_;
    std::vector<Foothold> known_;
};

f64 roughness_at(Footholds& ground, u32 unit, DVec3 position) {
    const auto [east, north] = tangent_basis(position);
    const DVec2 gradient{ground.slope(unit, position, north, ROUGHNESS_PROBE_M),
                         ground.slope(unit, position, east, ROUGHNESS_PROBE_M)};
    return 1 + 0.9 * min(length(gradient), 0.45);
}

f32 slope_factor(Footholds& ground, u32 unit, DVec3 position, DVec3 heading) {
    const f64 slope = clamp(ground.slope(unit, position, heading, SLOPE_PROBE_M), -1.0, 1.0);
    return static_cast<f32>(1 - (slope >= 0 ? 0.45 : 0.15) * slope);
}

void fall_or_stand(Simulation& sim, u32 unit, f64 ground, f32 dt) {
    f32& air = sim.unit_air[unit];
    f32& vspeed = sim.unit_vspeed[unit];
    const f32 height = static_cast<f32>(air + sim.ground_height[unit] - ground);
    const bool falls =
        !sim.unit_in_hopper_zone[unit] && height <= HIGHEST_FALL_M && (air > 0 || height > HIGHEST_STEP_DOWN_M);
    vspeed -= static_cast<f32>(MARS_GRAVITY) * dt;
    air = falls ? max(height + vspeed * dt, 0.0f) : 0;
    if (air <= 0) vspeed = 0;
}

// A robot steps on only at the foot of the ramp, and then stays on up into the cabin.
bool on_ramp(const Hopper& hopper, DVec3 position, bool was_on) {
    if (farther_than(position, hopper.pos, BEYOND_ANY_RAMP_M)) return false;
    const f64 foot = ramp_end_m(HOPPER_HINGE_HEIGHT_M + hopper.ground_m);
    if (farther_than(position, hopper.pos, foot + HOPPER_RAMP_HALF_WIDTH_M)) return false;

    const HopperAxes axes = hopper_axes(hopper);
    const DVec3 offset = (position - hopper.pos) * PLANET_RADIUS_M;
    const DVec2 place{dot(offset, axes.side), dot(offset, axes.forward)};
    const f64 top = was_on ? CABIN_THRESHOLD_M : FOOT_CIRCLE_M;
    const bool in_lane = std::abs(place.x) <= HOPPER_RAMP_HALF_WIDTH_M && place.y >= top && place.y <= foot;
    return in_lane || (was_on && length(place) < HOPPER_CABIN_RADIUS_M);
}

} // namespace

void refresh_roughness(Simulation& sim) {
    Footholds& ground = Footholds::of(sim);
    for_each_living_in_parallel(sim, [&](u32 unit) {
        if (due(unit, sim.tick, ROUGHNESS_PERIOD_TICKS))
            sim.unit_roughness[unit] = roughness_at(ground, unit, sim.unit_pos[unit]);
    });
}

void update_slope_factors(Simulation& sim, f32 dt) {
    Footholds& ground = Footholds::of(sim);
    const f32 easing = min(2.5f * dt, 1.0f);
    for_each_living_in_parallel(sim, [&](u32 unit) {
        if (unit % SLOPE_PERIOD_TICKS == sim.tick % SLOPE_PERIOD_TICKS)
            sim.unit_slope_factor[unit] = slope_factor(ground, unit, sim.unit_pos[unit], sim.unit_heading[unit]);
        sim.unit_speed_factor[unit] += easing * (sim.unit_slope_factor[unit] - sim.unit_speed_factor[unit]);
    });
}

void update_ramp_zones(Simulation& sim) {
    if (std::ranges::none_of(sim.hoppers, ramp_is_open)) {
        std::ranges::fill(sim.unit_in_hopper_zone, u8{0});
        return;
    }
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        sim.unit_in_hopper_zone[unit] =
            acts_in_world(sim, unit) && std::ranges::any_of(sim.hoppers, [&](const Hopper& hopper) {
                return ramp_is_open(hopper) && on_ramp(hopper, sim.unit_pos[unit], sim.unit_in_hopper_zone[unit]);
            });
    }
}

void follow_ground(Simulation& sim, f32 dt) {
    Footholds& footholds = Footholds::of(sim);
    for_each_living_in_parallel(sim, [&](u32 unit) {
        if (sim.unit_aboard[unit]) return;
        const f64 ground = footholds.height(unit, sim.unit_pos[unit]);
        fall_or_stand(sim, unit, ground, dt);
        sim.ground_height[unit] = ground;
    });
}

} // namespace vantrel::simulation
