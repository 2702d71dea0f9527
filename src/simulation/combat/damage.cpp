#include "simulation/combat/damage.h"

#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

void damage_robots(Simulation& sim) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_damage_taken[unit] <= 0 || !is_alive(sim, unit)) continue;
        sim.unit_health[unit] = max(sim.unit_health[unit] - sim.unit_damage_taken[unit], 0.0f);
        if (sim.unit_health[unit] > 0) continue;
        sim.unit_state[unit] = UnitState::Dead;
        sim.unit_selected[unit] = 0;
    }
}

// From the back, so that a removal moves only buildings that are already dealt with.
void damage_buildings(Simulation& sim) {
    const usize standing = sim.buildings.size();
    for (usize index = min(standing, sim.building_damage_taken.size()); index-- > 0;) {
        Building& building = sim.buildings[index];
        if (sim.building_damage_taken[index] <= 0) continue;
        building.health -= sim.building_damage_taken[index];
        if (building.health > 0) continue;
        log::info(LOG_TARGET, "БОЙ: уничтожено здание {} стороны {} (тик {})", name_of(building.kind), building.faction,
                  sim.tick);
        remove_building(sim, index);
    }
    if (sim.buildings.size() != standing) rebuild_buildings(sim);
}

void mark_targets(Simulation& sim) {
    std::ranges::fill(sim.unit_targeted, u8{0});
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        const RobotIndex target = sim.unit_attack_target[unit];
        if (target.in(sim.unit_targeted) && sim.unit_side[unit] == 0 && is_alive(sim, unit))
            sim.unit_targeted[target] = 1;
    }
}

} // namespace

void resolve_damage(Simulation& sim) {
    damage_robots(sim);
    damage_buildings(sim);
    mark_targets(sim);
}

} // namespace vantrel::simulation
