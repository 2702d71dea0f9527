#include "simulation/hoppers/ground_contact.h"

#include "planet/terrain.h"
#include "simulation/hoppers/flight_physics.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/buildings.h"
#include "simulation/world/hopper_stance.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 CONTACT_BELOW_M = 900;
constexpr f64 LOW_FLIGHT_M = 1;       // a pilot who flies so low is lifted by rising ground
constexpr f64 HULL_CLEARANCE_M = 2.6; // over the highest ground under the hopper
constexpr f64 HIP_HEIGHT_M = 3.05;    // above the hull's base
constexpr f64 FOOT_HEIGHT_M = 0.3;
constexpr f64 SHORTEST_LEG_M = 3.4;
constexpr f64 LONGEST_LEG_M = 13;
constexpr f64 MAX_TILT = 0.14;
constexpr f64 RAMP_DIG_M = 0.25; // its lip ends in the ground rather than over it
constexpr f32 RAMP_DELAY_S = 1.6f;
constexpr f32 RAMP_OPENING_S = 5.5f;

using LegValues = std::array<f64, 6>;

struct Ground {
    const Terrain& terrain;
    DVec3 centre;
    NoiseCells cells{};
    f64 centre_height = terrain.height_at(centre, cells);

    f64 height(DVec3 direction, f64 metres) {
        return terrain.height_at(great_circle_step(centre, direction, angle_of_metres(metres)), cells);
    }

    f64 slope(DVec3 direction) {
        return (height(direction, FOOT_CIRCLE_M) - height(-direction, FOOT_CIRCLE_M)) / (2 * FOOT_CIRCLE_M);
    }

    f64 hull_base(const LegValues& feet) const { return max(centre_height, std::ranges::max(feet)) + HULL_CLEARANCE_M; }
};

// A longer leg stands farther out, on other ground, which changes its length: two rounds settle that.
LegValues foot_heights(Ground& ground, const HopperAxes& axes) {
    LegValues feet{};
    for (usize leg = 0; leg < feet.size(); ++leg) feet[leg] = ground.height(axes.leg_direction(leg), FOOT_CIRCLE_M);
    for (int round = 0; round < 2; ++round) {
        const f64 hips = ground.hull_base(feet) + HIP_HEIGHT_M;
        for (usize leg = 0; leg < feet.size(); ++leg) {
            const f64 drop = clamp(hips - feet[leg], SHORTEST_LEG_M, LONGEST_LEG_M);
            feet[leg] = ground.height(axes.leg_direction(leg), foot_distance_m(drop));
        }
    }
    return feet;
}

// Where the longest leg cannot reach the ground, the hull leans away from it.
DVec3 hull_tilt(const LegValues& feet, f64 hips, const HopperAxes& axes) {
    const auto lowest = std::ranges::min_element(feet);
    const f64 excess = clamp((hips - *lowest - FOOT_HEIGHT_M - LONGEST_LEG_M) / FOOT_CIRCLE_M, 0.0, MAX_TILT);
    return axes.leg_direction(static_cast<usize>(lowest - feet.begin())) * excess;
}

f64 ramp_drop(Ground& ground, DVec3 forward, f64 hinge) {
    f64 drop = limit_ramp_drop(hinge - ground.centre_height);
    for (int round = 0; round < 2; ++round)
        drop = limit_ramp_drop(hinge - ground.height(forward, ramp_end_m(drop)) + RAMP_DIG_M);
    return drop;
}

std::array<f32, 2> as_pair(f64 side, f64 forward) { return {static_cast<f32>(side), static_cast<f32>(forward)}; }

// Returns the tilt: the vector by which the thrust axis differs from the vertical.
DVec3 stand_on_terrain(Hopper& hopper, const Terrain& terrain) {
    Ground ground{terrain, hopper.pos};
    const HopperAxes axes = hopper_axes(hopper);
    const LegValues feet = foot_heights(ground, axes);
    const f64 base = ground.hull_base(feet);
    const f64 hips = base + HIP_HEIGHT_M;
    const DVec3 tilt = hull_tilt(feet, hips, axes);

    hopper.ground_m = static_cast<f32>(base - ground.centre_height);
    for (usize leg = 0; leg < feet.size(); ++leg) {
        const f64 hip = hips - FOOT_CIRCLE_M * dot(tilt, axes.leg_direction(leg));
        hopper.leg_lengths[leg] =
            static_cast<f32>(clamp(hip - feet[leg] - FOOT_HEIGHT_M, SHORTEST_LEG_M, LONGEST_LEG_M));
    }
    const f64 side_tilt = dot(tilt, axes.side);
    const f64 forward_tilt = dot(tilt, axes.forward);
    hopper.body_tilt = as_pair(side_tilt, forward_tilt);
    hopper.ground_slope = as_pair(ground.slope(axes.side) - side_tilt, ground.slope(axes.forward) - forward_tilt);
    hopper.sill_m = static_cast<f32>(ramp_drop(ground, axes.forward, base + HOPPER_HINGE_HEIGHT_M));
    return tilt;
}

DVec3 stand_on_pad(Hopper& hopper) {
    hopper.ground_m = 0;
    hopper.ground_slope = hopper.body_tilt = {};
    hopper.leg_lengths.fill(static_cast<f32>(SHORTEST_LEG_M));
    hopper.sill_m = static_cast<f32>(HOPPER_HINGE_HEIGHT_M + RAMP_DIG_M);
    return {};
}

} // namespace

bool is_over_pad(std::span<const Building> buildings, const Hopper& hopper) {
    return nearest_pad(buildings, hopper, PAD_REACH_M) != nullptr;
}

void fit_to_ground(Hopper& hopper, std::span<const Building> buildings, const Terrain& terrain) {
    if (!(hopper.altitude_m < CONTACT_BELOW_M)) return;
    const bool rests = is_landed(hopper) || (hopper.state == HopperState::Manual && within_of_ground(hopper, 0));
    const f64 clearance = clamp(hopper.altitude_m - hopper.ground_m, 0.0, LOW_FLIGHT_M);
    const DVec3 tilt = is_over_pad(buildings, hopper) ? stand_on_pad(hopper) : stand_on_terrain(hopper, terrain);
    // A pilot who has barely taken off must not strike the ground where his pad ends.
    if (hopper.state == HopperState::Manual) hopper.altitude_m = max(hopper.altitude_m, hopper.ground_m + clearance);
    if (!rests) return;
    // The ground changes under a hopper that is towed or turns on the spot, and it must not be left hanging in the air.
    hopper.altitude_m = hopper.ground_m;
    hopper.body_up = normalize(hopper.pos - tilt);
}

void drive_ramp(Hopper& hopper, f32 dt) {
    const f32 before = hopper.ramp;
    if (is_landed(hopper) && hopper.altitude_m <= hopper.ground_m + 0.3) {
        hopper.ramp_drive += dt;
        if (hopper.ramp_drive >= RAMP_DELAY_S) hopper.ramp = min(before + dt / RAMP_OPENING_S, 1.0f);
    } else {
        hopper.ramp_drive = 0;
        hopper.ramp = max(before - 2 * dt / RAMP_OPENING_S, 0.0f);
    }
    hopper.ramp_opened = before < 1 && hopper.ramp >= 1;
}

} // namespace vantrel::simulation
