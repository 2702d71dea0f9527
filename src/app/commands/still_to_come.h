#pragma once

#include "bus/app_commands.h"

#include <initializer_list>

// The commands and buttons that do nothing yet. Whoever gives one its handler strikes its line here: the build fails
// for one that has both a handler and a line, or neither. The file goes with its last entry.
namespace vantrel {

// clang-format off
template <class> inline constexpr bool COMMAND_TO_COME = false;

// First person and cockpit

// Stand
template <> inline constexpr bool COMMAND_TO_COME<cmd::ViewerOpen> = true;
template <> inline constexpr bool COMMAND_TO_COME<cmd::ViewerOrbit> = true;
template <> inline constexpr bool COMMAND_TO_COME<cmd::ViewerZoom> = true;
template <> inline constexpr bool COMMAND_TO_COME<cmd::ViewerPhase> = true;
template <> inline constexpr bool COMMAND_TO_COME<cmd::ViewerLayer> = true;
template <> inline constexpr bool COMMAND_TO_COME<cmd::ViewerParam> = true;
template <> inline constexpr bool COMMAND_TO_COME<cmd::ViewerParamsReset> = true;
template <> inline constexpr bool COMMAND_TO_COME<cmd::ViewerShapes> = true;

inline constexpr std::initializer_list<UiButton::Code> BUTTONS_TO_COME = {
    // Main menu and pause

    // In the game: toggles, build cards and panels

    // Settings

    // Saves and import

    // First person and cockpit

    // Modes and language model

    // Network

    // Stand
    UiButton::ViewerPrev,
    UiButton::ViewerNext,
    UiButton::ViewerExit,
    UiButton::ViewerLayerShapes,
    UiButton::ViewerLayerBbox,
    UiButton::ViewerLayerPorts,
    UiButton::ViewerLayerNav,
    UiButton::ViewerLayerFixtures,
    UiButton::ViewerParams,
    UiButton::ViewerParamDec,
    UiButton::ViewerParamInc,
    UiButton::ViewerParamsReset,
    UiButton::ViewerParamsTab,
    UiButton::ModeViewer,
};
// clang-format on

} // namespace vantrel
