#include "scenarios/table.h"

// Every scenario. Each has a file of its own, which begins by telling its story.
namespace vantrel::scenario {

// clang-format off

// Menus and interface
Play ui_path;

// A whole game, controls and camera

// Colony and economy

// Hoppers

// Saves

// Network and language models

// Matches and demonstrations

// Pictures and speed
Play shadow_stress;

// Stand and probes

constexpr Row ROWS[] = {
    // tag, switch, folder switch, folder, traits, script, seed

    // Menus and interface
    {"UIPATH", "QORV_UIPATH", nullptr, "screenshots/uipath", FROM_MENU, ui_path},

    // A whole game, controls and camera

    // Colony and economy

    // Hoppers

    // Saves

    // Network and language models

    // Matches and demonstrations

    // Pictures and speed
    {"SHADOWSTRESS", "QORV_SHADOWSTRESS", "QORV_SHADOWSTRESSDIR", "screenshots/shadowstress", NO_INTRO | NEEDS_DISPLAY, shadow_stress},

    // Stand and probes
};

// clang-format on

std::span<const Row> table() { return ROWS; }

} // namespace vantrel::scenario
