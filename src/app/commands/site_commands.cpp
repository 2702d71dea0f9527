#include "app/commands/site_commands.h"

#include "app/app.h"
#include "app/build_mode/placement_verdict.h"
#include "app/world/world.h"
#include "base/log.h"
#include "bus/command.h"
#include "simulation/colony/building_commands.h"
#include "simulation/snapshot/snapshot.h"

namespace vantrel {
namespace {

constexpr f64 DEMOLISH_REACH_M = 30;

simulation::PlacementRefusal build_refusal(const World& world, const SimSnapshot& snapshot, Side side,
                                           BuildingKind kind, DVec3 site) {
    if (const auto reach = simulation::reach_refusal(survey_sites(world, snapshot, side, site, 0), side, site))
        return reach;
    if (const auto verdict = placement_verdict(world, snapshot, kind, site, side); !verdict.valid)
        return verdict.message;
    if (!simulation::can_afford(snapshot.resources[side], objects::spec(*world.specs, kind)))
        return simulation::refusal::CANNOT_AFFORD;
    return std::nullopt;
}

} // namespace

void execute(App& app, const cmd::BuildAt& command) {
    if (!app.world) return;
    const SnapshotPtr snapshot = app.world->host.latest_snapshot();
    const Side side = command.faction;
    const DVec3 site = normalize(command.normal);
    if (const auto refusal = build_refusal(*app.world, *snapshot, side, command.kind, site)) {
        app.world->refusals[side] = {snapshot->tick, std::string(*refusal)};
        return log::info("qorv", "BUS BuildAt: сторона {}, {} — ОТКАЗ: {}", side, name_of(command.kind), *refusal);
    }
    app.bus.push(cmd::PlaceBuilding{side, command.kind, site, tangent_basis(site).first}, {CommandOrigin::System});
    log::info("qorv", "BUS BuildAt: сторона {} закладывает {} (в sim)", side, name_of(command.kind));
}

void execute(App& app, const cmd::DemolishAt& command) {
    if (!app.world) return;
    const SnapshotPtr snapshot = app.world->host.latest_snapshot();
    const Side side = command.faction;
    if (const BuildingIndex building = nearest_building(*snapshot, normalize(command.normal), DEMOLISH_REACH_M, side)) {
        app.bus.push(cmd::RemoveBuilding{side, building}, {CommandOrigin::System});
        return log::info("qorv", "BUS DemolishAt: сторона {} сносит здание #{}", side, building.value);
    }
    Refusal& refusal = app.world->refusals[side];
    refusal = {snapshot->tick, "НЕТ СВОЕГО ЗДАНИЯ В 30 М"};
    log::info("qorv", "BUS DemolishAt: сторона {} — ОТКАЗ: {}", side, refusal.reason);
}

} // namespace vantrel
