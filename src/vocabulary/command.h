#pragma once

#include "base/result.h"
#include "vocabulary/command_fwd.h"
#include "vocabulary/world_commands.h"

#include <optional>
#include <string>
#include <string_view>
#include <variant>

// Everything that changes a world. Each also has a place in the bus's list, which gives it its tag.
// clang-format off
#define VANTREL_WORLD_COMMANDS(X) \
    X(Select) X(ClearSelection) X(Move) X(Attack) X(AttackBuilding) X(DeclareWar) X(FactionStance) \
    X(SetBuildings) X(SetBuildSites) X(SetColonyEconomy) X(SetFactories) X(QueueVantrel) \
    X(UnqueueVantrel) X(SetExtractors) X(Gather) X(SetWarehouses) X(SetDeposits) X(RegenDeposits) \
    X(SetWorkshops) X(SetEnemyAi) X(SetMatchMode) X(MatchOrder) X(MatchAttack) \
    X(MatchAttackBuilding) X(GatherAt) X(AiCameraLook) X(GrantResources) X(DebugSpawn) X(AvatarCtl) \
    X(AvatarFire) X(AvatarRelease) X(PlaceBuilding) X(RemoveBuilding) X(HopperBoard) X(HopperLaunch) \
    X(HopperUnload) X(HopperCockpit) X(HopperCtl) X(HopperCockpitExit) X(HopperAutoLand) \
    X(SetBuildingEnabled) X(SetBuildingCarriers) X(AdjustBuildingCarriers) X(SetBuildingRally)
// clang-format on

namespace vantrel {

#define VANTREL_ALTERNATIVE(name) , cmd::name
using WorldCommandVariant = WithoutFirst<std::variant, void VANTREL_WORLD_COMMANDS(VANTREL_ALTERNATIVE)>;
#undef VANTREL_ALTERNATIVE

// Used like the variant it is. Its members are only declared here, because making, copying and destroying a variant of
// this size costs the compiler seconds in every file that does it.
struct WorldCommand : WorldCommandVariant {
#define VANTREL_CONSTRUCTOR(name) WorldCommand(cmd::name command);
    VANTREL_WORLD_COMMANDS(VANTREL_CONSTRUCTOR)
#undef VANTREL_CONSTRUCTOR

    WorldCommand(const WorldCommand&);
    WorldCommand(WorldCommand&&) noexcept;
    WorldCommand& operator=(const WorldCommand&);
    WorldCommand& operator=(WorldCommand&&) noexcept;
    ~WorldCommand();
};

struct IssuedCommand {
    WorldCommand command;
    CommandOrigin origin{};
};

struct TimedCommand {
    WorldCommand command;
    u64 tick = 0; // applied before the step that starts at this tick
    CommandOrigin origin{};
};

std::string_view command_name(const WorldCommand& command);

// Why a command must be refused: a number that is not finite or absurd, a vector without a direction, a side or kind
// that does not exist. Whatever passes may be executed without these checks; indices still need theirs.
std::optional<std::string> command_fault(const WorldCommand& command);

// The text form: Gather { faction: 0, ids: [1, 2], deposit: 7 }. Vectors and other tuples stand in parentheses.
// Numbers are written so that they read back to the same bits.
std::string to_text(const WorldCommand& command);
std::string to_text(CommandOrigin origin);

Result<WorldCommand> parse_world_command(std::string_view text);

} // namespace vantrel
