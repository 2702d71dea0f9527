#include "bus/route.h"

namespace vantrel {
namespace {

template <class... Alternatives>
bool is_one_of(const Command& command) {
    return (std::holds_alternative<Alternatives>(command) || ...);
}

bool has_order_form(const Command& command) {
    using namespace cmd;
    return is_one_of<Move, Attack, AttackBuilding, QueueVantrel, Gather, GatherAt, BuildAt>(command);
}

} // namespace

bool is_private_to_the_player(const Command& command) {
    using namespace cmd;
    return !is_world_command(command) || is_one_of<Select, ClearSelection, AiCameraLook>(command);
}

Route route(const Command& command, std::optional<Side> match_side) {
    if (!match_side) return Route::Apply;
    if (const auto* order = std::get_if<cmd::MatchOrder>(&command))
        return order->faction == *match_side ? Route::SendAsOrder : Route::Drop;
    if (has_order_form(command)) return Route::SendAsOrder;
    // Any other world command would change this machine's world alone.
    return is_private_to_the_player(command) ? Route::Apply : Route::Drop;
}

} // namespace vantrel
