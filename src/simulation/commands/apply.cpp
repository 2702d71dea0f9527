#include "simulation/commands/apply.h"

#include "base/log.h"
#include "simulation/avatar/avatar.h"
#include "simulation/colony/building_commands.h"
#include "simulation/colony/list_commands.h"
#include "simulation/colony/production.h"
#include "simulation/colony/scripted_enemy.h"
#include "simulation/commands/match_commands.h"
#include "simulation/commands/unit_orders.h"
#include "simulation/gathering/gather.h"
#include "simulation/hoppers/orders.h"
#include "simulation/world/simulation.h"
#include "vocabulary/command.h"

namespace vantrel::simulation {
namespace {

// Each area declares an `execute` for the commands whose effect it owns; a world command without one does not compile.
struct Dispatcher {
    Simulation& sim;

#define VANTREL_EXECUTE(name)                                                                                          \
    void operator()(const cmd::name& command) const { execute(sim, command); }
    VANTREL_WORLD_COMMANDS(VANTREL_EXECUTE)
};

} // namespace

void apply_command(Simulation& sim, const WorldCommand& command) {
    if (const auto fault = command_fault(command)) {
        log::warn(LOG_TARGET, "Команда {} отклонена: {} (тик {})", command_name(command), *fault, sim.tick);
        return;
    }
    std::visit(Dispatcher{sim}, command);
}

void apply_commands(Simulation& sim, std::span<const WorldCommand> commands) {
    for (const WorldCommand& command : commands) apply_command(sim, command);
}

void apply(Simulation& sim, std::span<const IssuedCommand> commands) {
    if (log::enabled(log::Level::Trace, LOG_TARGET))
        for (const auto& [command, origin] : commands)
            log::trace(LOG_TARGET, "sim.apply от {}: {}", to_text(origin), to_text(command));
    for (const IssuedCommand& entry : commands) apply_command(sim, entry.command);
}

} // namespace vantrel::simulation
