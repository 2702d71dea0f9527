#include "app/app.h"
#include "app/input/clicks.h"
#include "app/world/intake.h"
#include "app/world/world.h"
#include "base/log.h"
#include "bus/command.h"
#include "planet/scatter.h"
#include "scene/picking/picking.h"
#include "vocabulary/hopper.h"

namespace vantrel {
namespace {

constexpr f32 REFUSAL_NOTICE_S = 2.5f;
constexpr f64 HIT_WITHIN_M = 5; // the ground behind a robot that was clicked itself

// One click and all that it is judged by.
struct Click : PointerClick {
    void push(Command command) const { app.bus.push(std::move(command), origin); }
    bool has_robots_to_send() const { return !world.observer && sight.snapshot.selected_count > 0; }

    App& app;
    World& world;
    picking::Sight sight;
    CommandOrigin origin;
};

// What stands in the way at the target, in a word.
std::optional<std::string_view> move_target_refusal(const Click& click, DVec3 target) {
    for (const BuildingView& building : click.sight.snapshot.buildings)
        if (is_within(target, building.pos, objects::spec(click.sight.specs, building.kind).radius)) return "ЗДАНИЕ";
    std::vector<Clearing> clearings;
    list_clearings(click.world.buildings.list, click.sight.specs, clearings);
    if (click.world.rock_field && scatter::rock_blocks_point(*click.world.rock_field, target, clearings))
        return "КАМЕНЬ";
    return std::nullopt;
}

DepositIndex deposit_under_extractor(const SimSnapshot& snapshot, const BuildingView& building, Side own) {
    if (building.kind != BuildingKind::Extractor || building.side != own || building.carriers == 0) return NO_INDEX;
    for (usize i = 0; i < snapshot.deposits.size(); ++i)
        if (is_within(building.pos, snapshot.deposits[i].normal, max(snapshot.deposits[i].radius_m, 1.0))) return i;
    return NO_INDEX;
}

// The world turns such a launch down without a word.
std::optional<std::string> launch_refusal(const Click& click, DVec3 target) {
    for (const HopperView& hopper : click.sight.snapshot.hoppers) {
        if (hopper.side != click.world.local_side) continue;
        const f64 metres = distance_m(hopper.pos, target);
        const f64 range_m = simulation::hopper_range_m(hopper.fuel_kg, hopper.passengers);
        if (hopper.state == HopperState::Flying) return "ХОППЕР УЖЕ В ПОЛЁТЕ";
        if (hopper.state == HopperState::LandedWild) return "ХОППЕР ВЗЛЕТАЕТ ТОЛЬКО С ПАДА";
        if (metres < simulation::SHORTEST_HOP_M) return "СЛИШКОМ БЛИЗКО: ХОППЕР ЛЕТАЕТ ОТ 1 КМ";
        if (metres > range_m)
            return fmt::format("СЛИШКОМ ДАЛЕКО: ТОПЛИВА ХВАТИТ НА {:.0f} КМ", std::floor(range_m / 1000));
    }
    return std::nullopt;
}

void launch_hopper(const Click& click) {
    click.world.selection.choosing_hopper_target = false;
    const auto target = picking::ground_at_screen_point(click.sight, click.point);
    if (!target) return;
    if (const auto refusal = launch_refusal(click, *target)) return click.app.notice.show(*refusal);
    click.push(cmd::HopperLaunch{click.world.local_side, *target});
    click.app.notice.confirm("ХОППЕР: СТАРТ");
}

void set_rally(const Click& click) {
    const auto target = picking::ground_at_screen_point(click.sight, click.point);
    if (!target) return;
    if (const auto obstacle = move_target_refusal(click, *target))
        return click.app.notice.show(fmt::format("ТОЧКУ СПАВНА НЕЛЬЗЯ НА {}", *obstacle), REFUSAL_NOTICE_S);
    const BuildingIndex factory = *std::exchange(click.world.selection.rally_factory, std::nullopt);
    click.push(cmd::SetBuildingRally{click.world.local_side, factory, *target});
    log::info("qorv", "Фабрика #{}: точка спавна — команда в sim", factory.value);
}

// The enemy whom the click hits better than any own robot and the deposit. None in peace: who wants to dig must not
// declare a war.
RobotIndex enemy_on(const Click& click, DepositIndex deposit) {
    const SimSnapshot& snapshot = click.sight.snapshot;
    if (!snapshot.at_war || !click.has_robots_to_send()) return NO_INDEX;
    const RobotIndex robot = picking::unit_at_screen_point(click.sight, click.point, std::nullopt);
    const auto ground = picking::ground_at_screen_point(click.sight, click.point);
    if (!robot || !ground || snapshot.unit_side[robot] == click.world.local_side) return NO_INDEX;
    const f64 reach_m = max(distance_m(*ground, snapshot.deposits[deposit].normal), HIT_WITHIN_M);
    return is_within(*ground, snapshot.unit_pos[robot], reach_m) ? robot : RobotIndex{};
}

// Or at whoever stands there. The order names the deposit by its place, since the list may follow the camera before the
// world reads it.
void send_to_deposit(const Click& click, DepositIndex index) {
    const Deposit& deposit = click.sight.snapshot.deposits[index];
    if (const RobotIndex enemy = enemy_on(click, index))
        click.push(cmd::Attack{enemy});
    else
        click.push(cmd::GatherAt{click.world.local_side, {}, deposit.cell, deposit.normal});
}

// These tell whether the click found what they look for.
bool send_to_site(const Click& click) {
    const Side enemy = other_side(click.world.local_side);
    if (const BuildingIndex building = picking::building_at_screen_point(click.sight, click.point, enemy))
        click.push(cmd::AttackBuilding{building});
    else if (const DepositIndex deposit = picking::deposit_at_screen_point(click.sight, click.point))
        send_to_deposit(click, deposit);
    else
        return false;
    return true;
}

bool click_building(const Click& click) {
    const SimSnapshot& snapshot = click.sight.snapshot;
    const BuildingIndex building = picking::building_at_screen_point(click.sight, click.point, std::nullopt);
    if (!building) return false;
    const DepositIndex deposit =
        deposit_under_extractor(snapshot, snapshot.buildings[building], click.world.local_side);
    if (deposit && click.has_robots_to_send()) {
        send_to_deposit(click, deposit);
        return true;
    }
    click.push(cmd::SelectBuilding{building});
    click.push(cmd::SelectDeposit{});
    // With a pad's card open, the selected robots are those that are to board.
    const BuildingView& clicked = snapshot.buildings[building];
    if (clicked.kind != BuildingKind::LandingPad || clicked.side != click.world.local_side)
        click.push(cmd::ClearSelection{});
    return true;
}

bool click_deposit(const Click& click) {
    const DepositIndex deposit = picking::deposit_at_screen_point(click.sight, click.point);
    if (!deposit ||
        (!enemy_on(click, deposit) && picking::unit_at_screen_point(click.sight, click.point, click.world.local_side)))
        return false;
    if (click.has_robots_to_send()) {
        send_to_deposit(click, deposit);
        return true;
    }
    click.push(cmd::SelectDeposit{deposit});
    click.push(cmd::SelectBuilding{});
    click.push(cmd::ClearSelection{});
    return true;
}

void pick_robots(const Click& click) {
    auto command = picking::pick(click.sight, click, click.world.local_side, click.world.observer);
    if (!command) return;
    const auto* move = std::get_if<cmd::Move>(&*command);
    if (const auto obstacle = move ? move_target_refusal(click, move->target) : std::nullopt)
        return click.app.notice.show(fmt::format("НЕЛЬЗЯ: В ТОЧКЕ {} — ВАНТРЕЛЫ ТУДА НЕ ПРОЙДУТ", *obstacle),
                                     REFUSAL_NOTICE_S);
    click.push(std::move(*command));
}

void secondary_click(const Click& click) {
    if (click.world.observer || send_to_site(click)) return;
    if (click.world.selection.rally_factory) return set_rally(click);
    pick_robots(click);
}

void primary_click(const Click& click) {
    const Selection& selection = click.world.selection;
    if (selection.rally_factory) return set_rally(click);
    if (click_building(click) || click_deposit(click)) return;
    if (selection.building) click.push(cmd::SelectBuilding{});
    if (selection.deposit) click.push(cmd::SelectDeposit{});
    pick_robots(click);
}

} // namespace

void handle_world_click(App& app, const PointerClick& pointer, CommandOrigin origin) {
    World& world = *app.world;
    take_in(world, world.host.latest_snapshot(), app.notice);
    const Click click{pointer, app, world, {*world.snapshot, *world.specs, app.view.camera, app.view.aspect()}, origin};
    if (click.kind == PointerClick::DragEnd) {
        world.selection.stop_waiting();
        return pick_robots(click);
    }
    if (world.selection.choosing_hopper_target) return launch_hopper(click);
    if (click.kind == PointerClick::SecondaryClick) return secondary_click(click);
    primary_click(click);
}

} // namespace vantrel
