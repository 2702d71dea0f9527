// Worlds that are only there to be looked at.

#include "app/app.h"
#include "base/env.h"
#include "runner/start/world_start.h"
#include "scenarios/colonies/seeded_colony.h"
#include "scenarios/harness/context.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/world/spawn.h"

namespace vantrel::scenario {
namespace {

using enum BuildingKind;

void hover(Context& s, DVec3 focus, f64 altitude_m) {
    s.app.view.camera.set_focus(focus);
    s.app.view.camera.set_altitude(altitude_m);
}

} // namespace

// Eight robots around a reactor.
void scale_comparison(Context& s, WorldSetup&, StartedWorld& world) {
    constexpr u32 ROBOTS = 8;
    Simulation& sim = world.sim;
    const DVec3 focus = s.app.view.camera.focus;
    simulation::rebuild_obstacles(sim); // the wall of rocks between the armies would bury the scene
    put_up(sim, focus, {Reactor});
    std::vector<RobotIndex> crew;
    for (u32 unit = 0; unit < min<usize>(ROBOTS, simulation::unit_count(sim)); ++unit) {
        sim.unit_pos[unit] = sim.unit_goal[unit] = point_on_ring(focus, 4, unit * TAU / ROBOTS);
        sim.unit_heading[unit] = tangent_toward(sim.unit_pos[unit], focus);
        crew.push_back(unit);
    }
    simulation::assign_start_site(sim, crew);
    s.say("SCALECMP: всего юнитов={}, юнит0 в {:.1f} м от реактора (фокус)", simulation::unit_count(sim),
          distance_m(sim.unit_pos[0], focus));
    hover(s, focus, 22);
}

// Every kind in one row, and before it a half-built workshop.
void building_row(Context& s, WorldSetup&, StartedWorld& world) {
    constexpr f64 FIRST_M = -80, SPACING_M = 40, ROW_M = 190;
    const DVec3 start = world.start_point;
    for (const BuildingKind kind : BUILDING_KINDS)
        if (kind != Reactor || !env::is_set("QORV_POWERCUT"))
            put_up(world.sim, start, {kind, FIRST_M + SPACING_M * f64(index_of(kind)), ROW_M});
    put_up(world.sim, start, {Fabricator, -20, 150, BuildingState::UnderConstruction, 0.5f});
    if (env::is_set("QORV_MBCAM"))
        hover(s, point_beside(start, FIRST_M, ROW_M), 45);
    else
        hover(s, point_beside(start, 0, 178), 140);
}

void construction_site(Context& s, WorldSetup&, StartedWorld& world) {
    put_up(world.sim, world.start_point, {Reactor, -90, 0, BuildingState::UnderConstruction});
    hover(s, world.sim.buildings.back().normal, 30);
}

} // namespace vantrel::scenario
