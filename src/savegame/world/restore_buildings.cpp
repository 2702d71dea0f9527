#include "base/log.h"
#include "savegame/world/restore.h"
#include "simulation/sites/deposits.h"

#include <set>

namespace vantrel::simulation {
namespace {

Building restored(const SavedBuilding& b) {
    const bool finished = b.progress >= 1;
    return {.kind = building_kind_from_byte(b.kind).value_or(BuildingKind::MainBase),
            .faction = b.side,
            .state = finished ? BuildingState::Operational : BuildingState::UnderConstruction,
            .progress = finished ? 0 : b.progress,
            .normal = to_unit(b.pos),
            .heading = to_unit(b.heading),
            .rally = b.rally ? std::optional(to_unit(*b.rally)) : std::nullopt,
            .health = b.health,
            .stores = b.stores,
            .carriers = b.carriers,
            .colony = b.colony,
            .queued = b.queue,
            .enabled = b.enabled};
}

void make_colony_ids_unique(Simulation& sim) {
    for (const Building& building : sim.buildings) sim.colony_counter = max(sim.colony_counter, building.colony);
    std::set<ColonyId> taken;
    u32 replaced = 0;
    for (Building& building : sim.buildings) {
        if (building.kind != BuildingKind::MainBase || building.colony == 0 || taken.insert(building.colony).second)
            continue;
        building.colony = ++sim.colony_counter;
        ++replaced;
    }
    if (replaced > 0)
        log::info(
            LOG_TARGET,
            "ЗАГРУЗКА: {} штабов имели ДУБЛИРУЮЩИЕСЯ id колоний (баг прежних сейвов) — розданы свежие id, жители переприписаны по близости",
            replaced);
}

} // namespace

void restore_buildings(Simulation& sim, const SaveGame& save) {
    for (const SavedBuilding& saved : save.buildings) {
        const Building& building = sim.buildings.emplace_back(restored(saved));
        // A new world lists only the deposits around its start.
        if (building.kind == BuildingKind::Extractor) deposit_at(sim, building.normal, std::nullopt);
    }
    sim.building_damage_taken.resize(sim.buildings.size());
    make_colony_ids_unique(sim);
}

} // namespace vantrel::simulation
