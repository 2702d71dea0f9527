#include "simulation/colony/building_commands.h"

#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"
#include "simulation/world/buildings.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

using enum BuildingKind;

constexpr u32 NEW_WORKSHOP_CREW = 2;
constexpr u32 MOST_EXTRACTOR_CARRIERS_BY_STEPS = 12;
constexpr f32 SITE_REFUND = 0.75f;

// Null unless the command's side owns the building and it is of one of the kinds.
Building* own_building(Simulation& sim, const auto& command, std::span<const BuildingKind> kinds) {
    if (!command.idx.in(sim.buildings)) return nullptr;
    Building& building = sim.buildings[command.idx];
    return building.faction == command.faction && std::ranges::count(kinds, building.kind) ? &building : nullptr;
}

template <class T>
void change_setting(Simulation& sim, T& setting, const T& value) {
    if (setting == value) return;
    setting = value;
    rebuild_buildings(sim);
}

} // namespace

bool can_afford(const Resources& stocks, const BuildingSpec& price) {
    return price.metal <= stocks.metal + OVERDRAW && price.regolith <= stocks.regolith + OVERDRAW;
}

void execute(Simulation& sim, const cmd::PlaceBuilding& command) {
    const Side side = command.faction;
    const DVec3 site = normalize(command.normal);
    const BuildingSpec& spec = objects::spec(*sim.specs, command.kind);
    Resources& stocks = sim.sides[side].resources;
    if (command.kind == Extractor) deposit_at(sim, site, std::nullopt); // brings it into the list

    PlacementRefusal verdict = placement_refusal(sim, side, command.kind, site);
    if (!verdict && !can_afford(stocks, spec)) verdict = refusal::CANNOT_AFFORD;
    if (verdict) {
        sim.last_refusal[side] = {sim.tick, std::string(*verdict)};
        return log::info(LOG_TARGET, "sim PlaceBuilding: сторона {} {} — ОТКАЗ: {} (тик {})", side,
                         name_of(command.kind), *verdict, sim.tick);
    }

    stocks.metal -= spec.metal;
    stocks.regolith -= spec.regolith;
    Building building =
        make_building(*sim.specs, command.kind, side, site, command.heading, BuildingState::UnderConstruction);
    if (building.kind == Fabricator) building.carriers = NEW_WORKSHOP_CREW;
    add_building(sim, building);
    if (command.kind == MainBase) list_deposits_at_home(sim);
    log::info(LOG_TARGET, "sim PlaceBuilding: сторона {} закладывает {} (тик {})", side, name_of(command.kind),
              sim.tick);
}

void execute(Simulation& sim, const cmd::RemoveBuilding& command) {
    const Building* building = own_building(sim, command, BUILDING_KINDS);
    if (!building) return;
    const BuildingSpec& spec = objects::spec(*sim.specs, building->kind);
    const f32 refund = is_operational(*building) ? BUILDING_REFUND : SITE_REFUND;
    Resources& stocks = sim.sides[command.faction].resources;
    stocks.metal += refund * spec.metal;
    stocks.regolith += refund * spec.regolith;
    remove_building(sim, command.idx);
    rebuild_buildings(sim);
    log::info(LOG_TARGET, "sim RemoveBuilding: снос здания #{} стороны {} (возврат {:.0f}%)", command.idx.value,
              command.faction, refund * 100);
}

void execute(Simulation& sim, const cmd::SetBuildingEnabled& command) {
    if (Building* building = own_building(sim, command, std::array{Fabricator, RoboFactory}))
        change_setting(sim, building->enabled, command.enabled);
}

void execute(Simulation& sim, const cmd::SetBuildingCarriers& command) {
    if (Building* building = own_building(sim, command, std::array{Extractor, Fabricator}))
        change_setting(sim, building->carriers, min(command.carriers, MOST_CARRIERS));
}

void execute(Simulation& sim, const cmd::AdjustBuildingCarriers& command) {
    Building* building = own_building(sim, command, std::array{Extractor, Fabricator});
    if (!building) return;
    const i64 most = building->kind == Extractor ? MOST_EXTRACTOR_CARRIERS_BY_STEPS : MOST_CARRIERS;
    change_setting(sim, building->carriers,
                   static_cast<u32>(clamp(i64{building->carriers} + command.delta, i64{0}, most)));
}

void execute(Simulation& sim, const cmd::SetBuildingRally& command) {
    Building* factory = own_building(sim, command, std::array{RoboFactory});
    if (!factory || factory->rally == command.rally) return;
    factory->rally = command.rally ? std::optional(normalize(*command.rally)) : std::nullopt;
    rebuild_buildings(sim);
}

} // namespace vantrel::simulation
