#pragma once

#include "bus/app_commands.h"
#include "vocabulary/command_fwd.h"
#include "vocabulary/world_commands.h"

#include <optional>
#include <string>
#include <string_view>
#include <variant>

// Everything that changes the game or the application, and who executes it. The place in this list
// is the command's tag, which other programs rely on.
// clang-format off
#define VANTREL_COMMANDS(WORLD, APP) \
    WORLD(Select) WORLD(ClearSelection) WORLD(Move) WORLD(Attack) WORLD(AttackBuilding) \
    WORLD(DeclareWar) WORLD(FactionStance) WORLD(SetBuildings) WORLD(SetBuildSites) \
    WORLD(SetColonyEconomy) WORLD(SetFactories) WORLD(QueueVantrel) WORLD(UnqueueVantrel) \
    WORLD(SetExtractors) WORLD(Gather) WORLD(SetWarehouses) WORLD(SetDeposits) \
    WORLD(RegenDeposits) WORLD(SetWorkshops) WORLD(SetEnemyAi) WORLD(SetMatchMode) \
    WORLD(MatchOrder) WORLD(MatchAttack) WORLD(MatchAttackBuilding) WORLD(GatherAt) \
    WORLD(AiCameraLook) WORLD(GrantResources) WORLD(DebugSpawn) WORLD(AvatarCtl) \
    WORLD(AvatarFire) WORLD(AvatarRelease) WORLD(PlaceBuilding) WORLD(RemoveBuilding) \
    APP(DemolishAt) WORLD(HopperBoard) WORLD(HopperLaunch) WORLD(HopperUnload) \
    WORLD(HopperCockpit) WORLD(HopperCtl) WORLD(HopperCockpitExit) WORLD(HopperAutoLand) \
    APP(LlmInput) WORLD(SetBuildingEnabled) WORLD(SetBuildingCarriers) \
    WORLD(AdjustBuildingCarriers) WORLD(SetBuildingRally) APP(CameraPanBegin) APP(CameraPanDrag) \
    APP(CameraPanEnd) APP(CameraZoom) APP(CameraFocus) APP(CameraSetAltitude) APP(UiPress) \
    APP(UiValue) APP(ViewerOpen) APP(ViewerOrbit) APP(ViewerZoom) APP(ViewerPhase) \
    APP(ViewerLayer) APP(ViewerParam) APP(ViewerParamsReset) APP(ViewerShapes) APP(OpenUrl) \
    APP(CopyText) APP(SelectBuilding) APP(SelectDeposit) APP(BuildBegin) APP(BuildMove) \
    APP(BuildConfirm) APP(BuildCancel) APP(BuildAt)
// clang-format on

namespace vantrel {

#define VANTREL_ALTERNATIVE(name) , cmd::name
using CommandVariant = WithoutFirst<std::variant, void VANTREL_COMMANDS(VANTREL_ALTERNATIVE, VANTREL_ALTERNATIVE)>;
#undef VANTREL_ALTERNATIVE

// Used like the variant it is. As with WorldCommand, its members are compiled once.
struct Command : CommandVariant {
#define VANTREL_CONSTRUCTOR(name) Command(cmd::name command);
    VANTREL_COMMANDS(VANTREL_CONSTRUCTOR, VANTREL_CONSTRUCTOR)
#undef VANTREL_CONSTRUCTOR
    Command(WorldCommand command);

    Command(const Command&);
    Command(Command&&) noexcept;
    Command& operator=(const Command&);
    Command& operator=(Command&&) noexcept;
    ~Command();
};

struct BusCommand {
    Command command;
    CommandOrigin origin{};
};

bool is_world_command(const Command& command);
// Only for one that is a world command.
WorldCommand to_world_command(Command command);

// These do what they do for a WorldCommand. The text leaves out the access key in an LlmInput.
std::string_view command_name(const Command& command);
std::optional<std::string> command_fault(const Command& command);
std::string to_text(const Command& command);

} // namespace vantrel
