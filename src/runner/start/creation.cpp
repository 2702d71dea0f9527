#include "runner/start/creation.h"

#include "base/hash.h"
#include "models/objects.h"
#include "planet/terrain.h"
#include "simulation/logistics/ports.h"
#include "simulation/world/spawn.h"

namespace vantrel::simulation {
namespace {

constexpr f64 ARMY_OFFSET_M = 90;
constexpr f64 ARMY_RADIUS_M = 110;
constexpr f64 WALL_SPACING_M = 40;
constexpr f64 WALL_RADIUS_M = 26;

void add_standing_robot(Simulation& sim, Side side, DVec3 place, DVec3 facing) {
    const RobotIndex unit = append_robot(sim);
    sim.unit_pos[unit] = place;
    sim.unit_heading[unit] = tangent_toward(place, facing);
    sim.unit_side[unit] = side;
}

void add_army(Simulation& sim, Side side, u64 count, DVec3 centre, DVec3 facing, Pcg& layout) {
    // Two lone robots, as in a network match, could begin within range of each other and end the match at once.
    const f64 radius_m = count == 1 ? 0 : ARMY_RADIUS_M;
    for (u64 k = 0; k < count; ++k) {
        const f64 metres = std::sqrt(f64(next_fraction(layout))) * radius_m;
        const f64 bearing = next_fraction(layout) * TAU;
        add_standing_robot(sim, side, point_on_ring(centre, metres, bearing), facing);
    }
}

void add_wall(Simulation& sim, DVec3 middle, DVec3 along) {
    for (int k = -2; k <= 2; ++k)
        sim.start_obstacles.push_back({.centre = normalize(middle + angle_of_metres(WALL_SPACING_M * k) * along),
                                       .radius = angle_of_metres(WALL_RADIUS_M)});
    sim.obstacles = sim.start_obstacles;
}

void set_landmarks(Simulation& sim, const PerSide<DVec3>& centres) {
    for (const Side side : BOTH_SIDES) {
        sim.sides[side].queue_gate = sim.sides[side].queue_rally = centres[side];
        sim.ai_cameras[side].focus = sim.ai_cameras[side].target = centres[side];
    }
    sim.enemy_gate = sim.enemy_rally = sim.enemy_base = sim.wave_attack_target = centres[0];
    sim.side_home = {centres[0], centres[0]};
}

} // namespace

Simulation make_simulation(u64 per_side, u64 seed, Vec3 start, const SimConfig& config) {
    Simulation sim;
    sim.config = config;
    sim.terrain = std::make_shared<const Terrain>();
    sim.specs = objects::built_in_specs();
    sim.seed = seed;
    sim.rng = world_rng(seed);

    const DVec3 middle = normalize(to_f64(start));
    const auto [east, north] = tangent_basis(middle);
    const DVec3 offset = angle_of_metres(ARMY_OFFSET_M) * east;
    const PerSide<DVec3> centres{per_side == 0 ? middle : normalize(middle - offset), normalize(middle + offset)};

    Pcg layout{seed ^ GOLDEN_GAMMA};
    if (per_side == 0) {
        add_standing_robot(sim, 0, middle, north);
    } else {
        for (const Side side : BOTH_SIDES) add_army(sim, side, per_side, centres[side], middle, layout);
        add_wall(sim, middle, north);
    }
    for (f32& phase : sim.unit_phase) phase = next_fraction(layout) * TAU_F;

    set_landmarks(sim, centres);
    rebuild_ports(sim);
    return sim;
}

} // namespace vantrel::simulation
