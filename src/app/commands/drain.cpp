#include "app/commands/drain.h"

#include "app/app.h"
#include "app/commands/executor.h"
#include "app/input/input.h"
#include "app/pilot/pilot.h"
#include "app/world/world.h"
#include "base/log.h"
#include "bus/route.h"
#include "vocabulary/command.h"

namespace vantrel {
namespace {

constexpr u64 LEAD_TICKS = 2; // the worker may be a tick ahead of the picture

bool is_by_hand(CommandOrigin origin) {
    return origin.kind == CommandOrigin::Pc || origin.kind == CommandOrigin::Mobile;
}

// What would be lost with the game. A site that the player confirms becomes a command of the program's own.
bool is_order(const Command& command) {
    return !is_private_to_the_player(command) || std::holds_alternative<cmd::BuildConfirm>(command);
}

bool is_tracing() { return log::enabled(log::Level::Trace, "qorv"); }

// The simulation checks its own commands.
bool is_sound(const Command& command) {
    const auto fault = command_fault(command);
    if (fault) log::warn("qorv", "BUS {} отклонена: {}", command_name(command), *fault);
    return !fault;
}

// Gives true for a command that is still to be applied here.
bool pass_match_rule(World& world, const Command& command) {
    if (world.match) follow_selection(*world.match, command);
    const Route way = route(command, world.match ? std::optional(world.local_side) : std::nullopt);
    if (way == Route::SendAsOrder && is_sound(command))
        queue_order(*world.match, world.local_side, command, *world.host.latest_snapshot());
    return way == Route::Apply;
}

void add_to_batch(World& world, WorldCommand command, CommandOrigin origin) {
    const u64 tick = world.snapshot->tick + LEAD_TICKS;
    if (is_tracing()) log::trace("qorv", "BUS→sim {} от {} на тик {}", to_text(command), to_text(origin), tick);
    world.batch.push_back({std::move(command), tick, origin});
}

} // namespace

void drain_bus(App& app) {
    check_long_press(app);
    std::vector<BusCommand> taken = std::exchange(app.bus.pending, {});
    const Screen pressed_on = open_screen(app);
    for (auto& [command, origin] : taken) {
        if (app.world && !pass_match_rule(*app.world, command)) continue;
        if (app.world && is_by_hand(origin) && is_order(command)) app.world->autosave.has_orders = true;
        if (is_world_command(command)) {
            if (app.world) add_to_batch(*app.world, to_world_command(std::move(command)), origin);
        } else {
            if (is_tracing()) log::trace("qorv", "BUS→мир {} от {}", to_text(command), to_text(origin));
            if (is_by_hand(origin) && is_intro_playing(app)) continue;
            // A press was meant for the screen as it was, and an earlier one may have opened another.
            if (const auto* press = std::get_if<cmd::UiPress>(&command);
                press && is_by_hand(origin) && !means_the_same(press->id, pressed_on, open_screen(app)))
                continue;
            app.bus.origin_at_hand = origin;
            if (is_sound(command)) execute_app_command(app, command);
        }
    }
    if (app.world) app.world->host.send(std::exchange(app.world->batch, {}));
    taken.clear();
    if (app.bus.pending.empty()) app.bus.pending = std::move(taken); // its room serves the next frame
}

} // namespace vantrel
