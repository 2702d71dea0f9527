#include "app/build_mode/build_mode.h"

#include "app/app.h"
#include "app/build_mode/placement_verdict.h"
#include "app/world/world.h"
#include "bus/command.h"
#include "simulation/colony/building_commands.h"
#include "simulation/colony/metal_supply.h"
#include "simulation/logistics/stores.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel {
namespace {

constexpr f32 REFUSAL_NOTICE_S = 5;

BuildMode* running_mode(App& app) { return app.world && app.world->build_mode ? &*app.world->build_mode : nullptr; }

std::string shortage_text(const BuildingSpec& price, const Resources& stock, bool english) {
    const auto whole = saturate_cast<u32, f32>;
    return fmt::format(fmt::runtime(english ? "NOT ENOUGH RESOURCES: NEED {}M/{}R - HAVE {}M/{}R"
                                            : "НЕ ХВАТАЕТ РЕСУРСОВ: НУЖНО {}М/{}Р - ЕСТЬ {}М/{}Р"),
                       whole(price.metal), whole(price.regolith), whole(stock.metal + simulation::OVERDRAW),
                       whole(stock.regolith + simulation::OVERDRAW));
}

f32 most_storable(const SimSnapshot& snapshot, Side side, simulation::Good good) {
    const auto warehouses = std::ranges::count_if(snapshot.buildings, [side](const BuildingView& building) {
        return building.side == side && building.kind == BuildingKind::Warehouse &&
               building.state == BuildingState::Operational;
    });
    return simulation::store_capacity(BuildingKind::MainBase, good) + simulation::WAREHOUSE_CAPACITY * f32(warehouses);
}

// Whoever waits for a price that no store can hold waits in vain.
std::optional<std::string> storage_refusal(const SimSnapshot& snapshot, Side side, const BuildingSpec& price) {
    using simulation::Good;
    const f32 metal = most_storable(snapshot, side, Good::Metal),
              regolith = most_storable(snapshot, side, Good::Regolith);
    if (price.metal <= metal && price.regolith <= regolith) return std::nullopt;
    return fmt::format("СНАЧАЛА ПОСТРОЙ СКЛАД: НУЖНО {:.0f}М/{:.0f}Р - ВМЕЩАЕТСЯ {:.0f}М/{:.0f}Р", price.metal,
                       price.regolith, metal, regolith);
}

std::vector<BuildingKind> buildings_of(const SimSnapshot& snapshot, Side side) {
    std::vector<BuildingKind> kinds;
    for (const BuildingView& building : snapshot.buildings)
        if (building.side == side) kinds.push_back(building.kind);
    return kinds;
}

// A match knows no such rule.
std::optional<std::string_view> spending_refusal(const World& world, const SimSnapshot& snapshot, BuildingKind kind) {
    if (world.match) return {};
    const Side side = world.local_side;
    return simulation::spending_refusal(*world.specs, buildings_of(snapshot, side), snapshot.resources[side].metal,
                                        kind);
}

// For a player who waits for metal that nobody makes.
std::optional<std::string> way_out(const World& world, const SimSnapshot& snapshot, const BuildingSpec& price) {
    const f32 metal = snapshot.resources[world.local_side].metal, purse = metal + simulation::OVERDRAW;
    if (world.match || price.metal <= purse) return {};
    const auto building = simulation::worth_demolishing(*world.specs, buildings_of(snapshot, world.local_side), metal);
    if (!building) return {};
    return fmt::format("НУЖНО {:.0f}М - ЕСТЬ {:.0f}М. НА СНОС: {} - ПОЛОВИНА ЦЕНЫ ВЕРНЁТСЯ", price.metal,
                       std::floor(purse), objects::spec(*world.specs, *building).tag);
}

} // namespace

void begin_build(App& app, BuildingKind kind) {
    if (!app.world) return;
    World& world = *app.world;
    const SnapshotPtr snapshot = world.host.latest_snapshot();
    const BuildingSpec& price = objects::spec(*world.specs, kind);
    cancel_build(app); // the next click must not found what the player no longer wants
    if (const auto advice = way_out(world, *snapshot, price)) return app.notice.show(*advice, REFUSAL_NOTICE_S);
    if (const auto refusal = spending_refusal(world, *snapshot, kind))
        return app.notice.show(std::string(*refusal), REFUSAL_NOTICE_S);
    if (!simulation::can_afford(snapshot->resources[world.local_side], price))
        return app.notice.show(
            storage_refusal(*snapshot, world.local_side, price)
                .value_or(shortage_text(price, snapshot->resources[world.local_side], app.options.english)));
    // Told any longer, it would seem to be said of this building.
    if (app.notice.is_refusal() && !app.notice.by_world) app.notice = {};
    world.build_mode = BuildMode{.kind = kind};
    world.selection.stop_waiting();
    app.input.pointer = {};
    app.input.placement_touch = {};
    update_build_ghost(app, {0, 0});
}

void update_build_ghost(App& app, Vec2 ndc) {
    BuildMode* mode = running_mode(app);
    if (!mode) return;
    mode->pointer = ndc;
    const World& world = *app.world;
    if (const auto site = app.view.camera.pick_ground(app.view.aspect(), {ndc.x, ndc.y}, world.terrain())) {
        const SnapshotPtr snapshot = world.host.latest_snapshot();
        mode->banner = placement_verdict(world, *snapshot, mode->kind, *site, world.local_side);
        const Resources& stock = snapshot->resources[world.local_side];
        if (mode->banner.valid && !simulation::can_afford(stock, objects::spec(*world.specs, mode->kind)))
            mode->banner = {false, simulation::refusal::CANNOT_AFFORD};
        if (mode->banner.valid)
            if (const auto refusal = spending_refusal(world, *snapshot, mode->kind)) mode->banner = {false, *refusal};
        mode->ghost = Ghost{mode->kind, *site, tangent_basis(*site).first, mode->banner.valid};
    } else {
        mode->banner = {false, "НАВЕДИ НА ПОВЕРХНОСТЬ"};
        mode->ghost.reset();
    }
}

void confirm_build(App& app) {
    BuildMode* mode = running_mode(app);
    if (!mode || !mode->ghost || !mode->ghost->valid) return;
    World& world = *app.world;
    const Ghost ghost = *mode->ghost;
    const Side side = world.local_side;
    if (world.match)
        queue_order(*world.match, side, cmd::BuildAt{side, ghost.kind, ghost.pos}, *world.host.latest_snapshot());
    else
        app.bus.push(cmd::PlaceBuilding{side, ghost.kind, ghost.pos, ghost.heading}, {CommandOrigin::System});
    cancel_build(app);
}

void cancel_build(App& app) {
    if (app.world) app.world->build_mode.reset();
}

} // namespace vantrel
