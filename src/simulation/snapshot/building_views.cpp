#include "models/objects.h"
#include "simulation/colony/economy.h"
#include "simulation/logistics/fuel_chain.h"
#include "simulation/logistics/port_activity.h"
#include "simulation/snapshot/parts.h"

namespace vantrel::simulation {
namespace {

constexpr f64 GATE_BEYOND_WALL_M = 14; // a side's queue shows on the factory that is this near to its gate
constexpr f64 SAME_PLACE_CHORD = 1e-9;

f32 share(f32 amount, f32 whole) { return clamp(amount / max(whole, 0.001f), 0.0f, 1.0f); }

WorkshopIndex workshop_of(const FactionState& side, const Building& building) {
    if (building.kind != BuildingKind::Fabricator) return NO_INDEX;
    for (usize k = 0; k < side.workshops.size(); ++k)
        if (chord(side.workshops[k], building.normal) < SAME_PLACE_CHORD) return k;
    return NO_INDEX;
}

f32 workshop_fill(const FactionState& side, WorkshopIndex workshop) {
    const bool works = workshop && side.workshop_enabled[workshop] && side.workshop_regolith[workshop] > 0;
    return works ? side.workshop_progress[workshop] : NO_FILL;
}

f32 factory_fill(const FactionState& side, const Building& factory, f64 radius_m) {
    if (!(side.derived.vantrel_rate > 0 && side.factory_metal >= METAL_PER_ROBOT)) return NO_FILL;
    if (factory.queued != 0) return share(factory.production, 1);
    if (side.queue_count == 0) return NO_FILL;
    const std::vector<DVec3>& gates = side.derived.factory_gates;
    const DVec3 gate =
        side.queue_gate_given || gates.empty() ? side.queue_gate : gates[side.vantrel_built % gates.size()];
    return distance_m(factory.normal, gate) <= radius_m + GATE_BEYOND_WALL_M ? share(side.queue_progress, 1) : NO_FILL;
}

f32 fill_of(const Simulation& sim, const Building& building, WorkshopIndex workshop) {
    if (!is_operational(building) || !building.powered || !building.enabled) return NO_FILL;
    const auto& spec = objects::spec(*sim.specs, building.kind);
    const FactionState& side = sim.sides[building.faction];
    switch (building.kind) {
    case BuildingKind::Extractor:
    case BuildingKind::Compressor:
    case BuildingKind::Sabatier: return share(building.stores[MAIN_OUTPUT], spec.capacity);
    case BuildingKind::Electrolyzer:
        return share(max(building.stores[MAIN_OUTPUT], building.stores[SECOND_OUTPUT]), spec.capacity);
    case BuildingKind::LandingPad: return share(building.stores[MAIN_OUTPUT], PAD_TANK_KG);
    case BuildingKind::FuelPlant: return share(building.stores[MAIN_OUTPUT], FUEL_PLANT_TANK_KG);
    case BuildingKind::Fabricator: return workshop_fill(side, workshop);
    case BuildingKind::RoboFactory: return factory_fill(side, building, spec.radius);
    default: return NO_FILL;
    }
}

BuildingView view_of(const Simulation& sim, const Building& building, BuildingPortFlags activity) {
    const FactionState& side = sim.sides[building.faction];
    const WorkshopIndex workshop = workshop_of(side, building);
    BuildingView view{.kind = building.kind,
                      .side = building.faction,
                      .state = building.state,
                      .progress = building.progress,
                      .pos = building.normal,
                      .heading = building.heading,
                      .rally = building.rally,
                      .health = building.health,
                      .stores = building.stores,
                      .carriers = building.carriers,
                      .fill = fill_of(sim, building, workshop),
                      .queue = building.queued,
                      .powered = building.powered,
                      .enabled = building.enabled,
                      .activity = activity};
    if (building.kind == BuildingKind::Extractor) view.mined_per_s = mined_per_s(sim, &building - sim.buildings.data());
    if (building.kind == BuildingKind::FuelPlant)
        view.works_from_methane = has_sabatier(sim, building.faction, building.normal);
    if (workshop) {
        view.stores[FIRST_INPUT] = side.workshop_regolith[workshop];
        view.stores[SECOND_INPUT] = side.workshop_metal[workshop];
    }
    return view;
}

} // namespace

void write_building_views(const Simulation& sim, SimSnapshot& out) {
    auto& activity = sim.scratch.get<std::vector<BuildingPortFlags>>();
    port_activity(sim, activity);
    out.buildings.clear();
    for (usize b = 0; b < sim.buildings.size(); ++b)
        out.buildings.push_back(view_of(sim, sim.buildings[b], activity[b]));
}

} // namespace vantrel::simulation
