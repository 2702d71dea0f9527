#include "scenarios/shot/robot_scenes.h"

#include "base/env.h"
#include "base/log.h"
#include "scenarios/shot/robot_demo.h"
#include "simulation/commands/apply.h"
#include "simulation/snapshot/snapshot.h"

namespace vantrel::shot {
namespace {

using cmd::RobotList;

constexpr usize TEST_MARCHERS = 40;
constexpr u32 TEST_MARCH_TICKS = 160;
constexpr u32 MOST_TICKS_TO_FIRST_BEAM = 600;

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
    if (const auto middle = middle_of(stage.sim, player_robots(stage.sim))) stage.camera.focus = beside(*middle, 0, 10);
    stage.hover_by_default_at(7);
}

void play_laser_demo(Stage& stage) {
    const SnapshotPtr before = simulation::snapshot(stage.sim);
    const DVec3 enemy = beside(stage.camera.focus, 14, 0);
    simulation::apply_command(stage.sim, cmd::SetEnemyAi{enemy, enemy, enemy, true});
    SimSnapshot after;
    for (u32 i = 0; i < MOST_TICKS_TO_FIRST_BEAM && after.laser_pairs.empty(); ++i) {
        stage.run_ticks(1);
        simulation::write_snapshot(stage.sim, after);
    }
    log::print("LASERDEMO: тик {}→{} юнитов {}→{} врагов={} лучей={}", before->tick, after.tick,
               before->unit_pos.size(), after.unit_pos.size(), after.alive[1], after.laser_pairs.size());
    stage.hover_by_default_at(55);
    stage.camera.focus = beside(stage.camera.focus, 7, 0);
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

    if (env::is_set("QORV_LASERDEMO")) play_laser_demo(stage);
    if (legs) look_at_legs(stage);
    if (demo) look_at_robot(stage, *demo);
}

} // namespace vantrel::shot
