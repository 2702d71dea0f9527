#pragma once

#include "bus/app_commands.h"
#include "vocabulary/world_commands.h"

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

template <class Ignored, class... Alternatives>
using VariantOfRest = std::variant<Alternatives...>;

#define VANTREL_ALTERNATIVE(name) , cmd::name
using Command = VariantOfRest<void VANTREL_COMMANDS(VANTREL_ALTERNATIVE, VANTREL_ALTERNATIVE)>;
#undef VANTREL_ALTERNATIVE

struct CommandKind {
    std::string_view name;
    bool runs_in_world;
};

#define VANTREL_WORLD_KIND(name) {#name, true},
#define VANTREL_APP_KIND(name) {#name, false},
inline constexpr CommandKind COMMAND_KINDS[] = {VANTREL_COMMANDS(VANTREL_WORLD_KIND, VANTREL_APP_KIND)};
#undef VANTREL_WORLD_KIND
#undef VANTREL_APP_KIND

inline bool is_world_command(const Command& command) { return COMMAND_KINDS[command.index()].runs_in_world; }
inline std::string_view command_name(const Command& command) { return COMMAND_KINDS[command.index()].name; }

struct CommandOrigin {
    enum Kind : u32 { Pc, Mobile, Ai, Remote, Replay, System };

    Kind kind = System;
    u32 id = 0; // the side of an Ai, the peer of a Remote

    bool operator==(const CommandOrigin&) const = default;
};

struct BusCommand {
    Command command;
    CommandOrigin origin{};
};

struct TimedCommand {
    Command command;
    u64 tick = 0; // applied before the step that starts at this tick
    CommandOrigin origin{};
};

} // namespace vantrel
