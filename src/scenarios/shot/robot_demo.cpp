#include "scenarios/shot/robot_demo.h"

#include "base/env.h"
#include "base/log.h"
#include "simulation/commands/apply.h"

#include <algorithm>

namespace vantrel::shot {
namespace {

constexpr f64 GENTLE_SPAN_M = 0.35;
constexpr f64 WALK_M = 120;

// Between the highest and the lowest foot of a robot that stands here.
f64 foot_span_m(const Terrain& terrain, DVec3 place) {
    const auto foot = [&](f64 east_m, f64 north_m) { return terrain.height_at(point_beside(place, east_m, north_m)); };
    const auto [lowest, highest] =
        std::minmax({foot(-0.36, -0.34), foot(-0.36, 0.34), foot(0.36, -0.34), foot(0.36, 0.34)});
    return highest - lowest;
}

DVec3 find_slope(const Terrain& terrain, DVec3 centre) {
    const auto score = [&](DVec3 place, f64 cells) {
        return 0.0005 * cells + std::abs(foot_span_m(terrain, place) - GENTLE_SPAN_M);
    };
    return best_spot(centre, 8, 7, score).place;
}

DVec3 find_cliff(const Terrain& terrain, DVec3 centre) {
    const auto score = [&](DVec3 place, f64 cells) { return 5e-8 * cells - foot_span_m(terrain, place); };
    centre = best_spot(centre, 40, 2500, score).place;
    centre = best_spot(centre, 32, 80, score).place;
    return best_spot(centre, 32, 4, score).place;
}

} // namespace

std::optional<RobotDemo> begin_robot_demo(Stage& stage) {
    const auto value = env::get("QORV_ROBODEMO");
    if (!value) return std::nullopt;
    const std::string view = text::ascii_lower(*value);
    const bool at_cliff = view.starts_with("cliff");
    const DVec3 site = (at_cliff ? find_cliff : find_slope)(stage.terrain(), stage.camera.focus);

    Simulation& sim = stage.sim;
    const RobotIndex robot = sim.unit_pos.size();
    std::ranges::fill(sim.unit_state, UnitState::Dead);
    simulation::apply_command(sim, cmd::DebugSpawn{site, 1, 0});
    if (!robot.in(sim.unit_pos)) return std::nullopt;
    sim.unit_heading[robot] = tangent_basis(sim.unit_pos[robot]).first;
    if (!at_cliff && view != "top" && view != "stand") {
        simulation::apply_command(sim, cmd::Select{{robot}});
        simulation::apply_command(sim, cmd::Move{point_beside(sim.unit_pos[robot], WALK_M, 0)});
    }
    simulation::apply_command(sim, cmd::ClearSelection{});
    return RobotDemo{*value, robot, foot_span_m(stage.terrain(), site)};
}

void look_at_robot(Stage& stage, const RobotDemo& demo) {
    const DVec3 place = stage.sim.unit_pos[demo.robot];
    const DVec3 ahead = tangent_or_east(place, stage.sim.unit_heading[demo.robot]);
    const f64 ground_m = stage.terrain().height_at(place);
    std::string view = text::ascii_lower(demo.value);
    if (view.starts_with("cliff-")) view.erase(0, view.find('-') + 1);
    stage.camera.focus = place;

    if (view == "top") {
        const f64 eye_m = env::number<f64>("QORV_ROBOTOP_H").value_or(2.6);
        stage.camera.pose = {stage.above_ground(place, eye_m), stage.above_ground(place, 0.55), ahead, radians(42.0f)};
        return log::print("ROBODEMO view=top unit={} высота={:.2f} м ground={:.2f} м", demo.robot.value, eye_m,
                          ground_m);
    }
    const bool high = view == "high";
    const DVec3 way = view == "front" ? ahead : view == "rear" ? -ahead : cross(ahead, place);
    const DVec3 viewer = great_circle_step(place, way, angle_of_metres(high ? 3.0 : 3.2));
    stage.camera.pose = {stage.above_ground(viewer, high ? 2.7 : 1.25), stage.above_ground(place, 0.58), place,
                         radians(44.0f)};
    log::print("ROBODEMO view={} unit={} перепад_стоп={:.3f} м ground={:.2f} м", demo.value, demo.robot.value,
               demo.foot_span_m, ground_m);
}

} // namespace vantrel::shot
