#include "bus/route.h"

namespace vantrel {
namespace {

template <class... Alternatives>
bool is_one_of(const Command& command) {
    return (std::holds_alternative<Alternatives>(command) || ...);
}

bool has_order_form(const Command& command) {
    using namespace cmd;
    return is_one_of<Move, Attack, QueueVantrel, Gather, BuildAt>(command);
}

// The other machine would never hear of these.
bool is_barred_from_matches(const Command& command) {
    using namespace cmd;
    return is_one_of<FactionStance, RegenDeposits, GrantResources, DebugSpawn, AvatarCtl, AvatarFire, AvatarRelease,
                     PlaceBuilding, RemoveBuilding, HopperBoard, HopperLaunch, HopperUnload, HopperCockpit, HopperCtl,
                     HopperCockpitExit, SetBuildingEnabled, SetBuildingCarriers, SetBuildingRally>(command);
}

} // namespace

Route route(const Command& command, std::optional<Side> match_side) {
    if (!match_side) return Route::Apply;
    if (const auto* order = std::get_if<cmd::MatchOrder>(&command))
        return order->faction == *match_side ? Route::SendAsOrder : Route::Drop;
    if (has_order_form(command)) return Route::SendAsOrder;
    return is_barred_from_matches(command) ? Route::Drop : Route::Apply;
}

} // namespace vantrel
