#include "scenarios/shot/robot_scenes.h"

#include "base/env.h"
#include "base/log.h"
#include "scenarios/shot/robot_demo.h"
#include "simulation/commands/apply.h"
#include "simulation/snapshot/snapshot.h"
#include "simulation/world/spawn.h"

#include <algorithm>

namespace vantrel::shot {
namespace {

using cmd::RobotList;

constexpr usize TEST_MARCHERS = 40;
constexpr u32 TEST_MARCH_TICKS = 160;
constexpr u32 MOST_TICKS_TO_FIRST_BEAM = 600;
constexpr u32 LARGEST_ARMY = 5000, BATTLE_TICKS = 120;
constexpr f64 FILE_M = 3, RANK_M = 3.2;

RobotList player_robots(const Simulation& sim, usize most = SIZE_MAX) {
    RobotList robots;
    for (u32 unit = 0; unit < sim.unit_pos.size() && robots.size() < most; ++unit)
        if (sim.unit_side[unit] == 0 && sim.unit_state[unit] != UnitState::Dead) robots.push_back(unit);
    return robots;
}

std::optional<DVec3> middle_of(const Simulation& sim, const RobotList& robots) {
    DVec3 sum;
    for (const RobotIndex unit : robots) sum += sim.unit_pos[unit];
    return robots.empty() ? std::nullopt : std::optional(normalize(sum));
}

// Gives where they were sent.
std::optional<DVec3> march_east(Simulation& sim, const RobotList& robots, f64 angle) {
    const auto middle = middle_of(sim, robots);
    if (!middle) return std::nullopt;
    const DVec3 target = great_circle_step(*middle, tangent_basis(*middle).first, angle);
    simulation::apply_command(sim, cmd::Select{robots});
    simulation::apply_command(sim, cmd::Move{target});
    return target;
}

void play_test_march(Stage& stage) {
    const auto far_degrees = env::number<f64>("QORV_TRAJFAR");
    const auto target = march_east(stage.sim, player_robots(stage.sim, TEST_MARCHERS),
                                   far_degrees ? radians(*far_degrees) : angle_of_metres(220));
    stage.run_ticks(TEST_MARCH_TICKS);
    const auto middle = middle_of(stage.sim, player_robots(stage.sim));
    if (!middle || !target) return;
    stage.camera.focus = far_degrees ? *middle : normalize(*middle + *target);
    stage.hover_by_default_at(520);
}

void look_at_legs(Stage& stage) {
    const RobotList robots = player_robots(stage.sim);
    const auto& places = stage.sim.unit_pos;
    if (const auto middle = middle_of(stage.sim, robots)) { // where an army may have nobody
        const auto away = [&](RobotIndex unit) { return chord_squared(places[unit], *middle); };
        stage.camera.focus = places[*std::ranges::min_element(robots, {}, away)];
    }
    stage.hover_by_default_at(7);
}

// In loose ranks behind a winding front: side 0 to the west of it, side 1 to the east.
void draw_up_army(Stage& stage, Side side, u32 count) {
    Simulation& sim = stage.sim;
    Pcg rng = world_rng(sim.seed + side);
    const u32 files = u32(2.2 * std::sqrt(count));
    for (u32 i = 0; i < count; ++i) {
        const f64 across = (i % files + 0.6 * next_fraction(rng)) / files - 0.5, north_m = FILE_M * files * across;
        const f64 back_m = 8 + 60 * square(square(across) * 2) + RANK_M * (i / files + 2 * next_fraction(rng));
        const f64 front_m = 3 * std::sin(north_m / 11) + 9 * std::sin(north_m / 47);
        const DVec3 place = point_beside(stage.camera.focus, front_m + (side == 0 ? 4 - back_m : 4 + back_m), north_m);
        const RobotIndex unit = simulation::append_robot(sim);
        sim.unit_pos[unit] = place;
        sim.unit_heading[unit] = bearing_at(place, side == 0 ? 90 : 270);
        sim.unit_side[unit] = side;
        sim.unit_phase[unit] = TAU_F * next_fraction(rng);
        sim.ground_height[unit] = stage.terrain().height_at(place);
    }
}

// The player's army holds its ground, and the enemy's way home leads through it.
void play_battle(Stage& stage, u32 per_side) {
    for (const Side side : BOTH_SIDES) draw_up_army(stage, side, per_side);
    stage.sim.side_home[1] = point_beside(stage.camera.focus, -1000, 0);
    simulation::apply_command(stage.sim, cmd::DeclareWar{1});
    simulation::apply_command(stage.sim, cmd::FactionStance{1, true});
    stage.live_ticks = BATTLE_TICKS;
    stage.hover_by_default_at(100);
}

void play_laser_demo(Stage& stage) {
    const SnapshotPtr before = simulation::snapshot(stage.sim);
    const DVec3 enemy = point_beside(stage.camera.focus, 14, 0);
    simulation::apply_command(stage.sim, cmd::SetEnemyAi{enemy, enemy, enemy, true});
    SimSnapshot after;
    for (u32 i = 0; i < MOST_TICKS_TO_FIRST_BEAM && after.laser_pairs.empty(); ++i) {
        stage.run_ticks(1);
        simulation::write_snapshot(stage.sim, after);
    }
    log::print("LASERDEMO: тик {}→{} юнитов {}→{} врагов={} лучей={}", before->tick, after.tick,
               before->unit_pos.size(), after.unit_pos.size(), after.alive[1], after.laser_pairs.size());
    stage.hover_by_default_at(55);
    stage.camera.focus = point_beside(stage.camera.focus, 7, 0);
}

} // namespace

void play_robot_scenes(Stage& stage) {
    const bool legs = env::is_set("QORV_LEGS");
    const std::optional<RobotDemo> demo = begin_robot_demo(stage);
    if (legs)
        march_east(stage.sim, player_robots(stage.sim), angle_of_metres(400));
    else if (env::is_set("QORV_TEST"))
        play_test_march(stage);
    if (!env::is_set("QORV_SCALECMP")) stage.run_ticks(env::number<u32>("QORV_PRESTEPS").value_or(demo ? 8 : 90));

    if (const u32 army = env::number<u32>("QORV_LASERDEMO").value_or(0); army > 1)
        play_battle(stage, min(army, LARGEST_ARMY));
    else if (env::is_set("QORV_LASERDEMO"))
        play_laser_demo(stage);
    if (legs) look_at_legs(stage);
    if (demo) look_at_robot(stage, *demo);
}

} // namespace vantrel::shot
