#include "support/world.h"

#include "planet/world_params.h"
#include "runner/start/creation.h"
#include "simulation/colony/registry.h"
#include "simulation/sites/deposits.h"
#include "simulation/step.h"
#include "simulation/world/buildings.h"
#include "simulation/world/spawn.h"

namespace vantrel::test {

DVec3 at(f64 east_m, f64 north_m) {
    const DVec3 start = WorldParams{}.focus;
    const auto [east, north] = tangent_basis(start);
    return offset_on_sphere(start, east, north, angle_of_metres(east_m), angle_of_metres(north_m));
}

Simulation empty_world() {
    Simulation sim = simulation::make_simulation(0, WorldParams{}.seed, to_f32(at(0, 0)));
    simulation::remove_all_robots(sim);
    return sim;
}

RobotIndex add_robot(Simulation& sim, DVec3 place, Side side) {
    const RobotIndex unit = simulation::spawn_unit(sim, place, place, side, 0);
    sim.unit_state[unit] = UnitState::Idle;
    sim.has_move[unit] = false;
    return unit;
}

std::vector<RobotIndex> add_robots(Simulation& sim, u32 count, DVec3 centre, Side side) {
    std::vector<RobotIndex> units;
    for (u32 k = 0; k < count; ++k)
        units.push_back(add_robot(sim, point_on_ring(centre, 3.2 * std::sqrt(f64(k)), k * GOLDEN_ANGLE), side));
    return units;
}

BuildingIndex add_building(Simulation& sim, BuildingKind kind, DVec3 place, Side side) {
    simulation::add_building(sim, simulation::make_building(*sim.specs, kind, side, place, tangent_basis(place).first,
                                                            BuildingState::Operational));
    return sim.buildings.size() - 1;
}

DepositIndex add_deposit(Simulation& sim, DVec3 place, DepositKind kind, f32 amount) {
    std::vector<Deposit> deposits = sim.deposits;
    const DepositIndex index = deposits.size();
    deposits.push_back({place, 15.0, kind, amount, amount, {index.value, 0}});
    simulation::set_deposits(sim, std::move(deposits));
    return index;
}

void run_ticks(Simulation& sim, u64 ticks) {
    for (u64 k = 0; k < ticks; ++k) simulation::step(sim);
}

bool run_until(Simulation& sim, u64 most_ticks, const std::function<bool()>& done) {
    for (u64 k = 0; k < most_ticks && !done(); ++k) simulation::step(sim);
    return done();
}

} // namespace vantrel::test
