#include "scenarios/table.h"

// Every scenario. Each has a file of its own, which begins by telling its story.
namespace vantrel::scenario {

// clang-format off

// Seeds that any row can use, from colonies/. `test_colony` takes its size from the switches that it lists.
Seed test_colony, two_colonies, model_colony, pilot_colony, hopper_scene;

// Menus and interface
Play ui_path;

// A whole game, controls and camera

// Colony and economy

// Hoppers

// Saves

// Network and language models

// Matches and demonstrations
Seed scale_comparison, building_row, construction_site;
Play ghost_beside_the_row;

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
    {"HOPDEMO", "QORV_HOPDEMO", nullptr, "", AT_ONCE | NO_INTRO, nullptr, hopper_scene},

    // Saves

    // Network and language models

    // Matches and demonstrations
    {"SCALECMP", "QORV_SCALECMP", nullptr, "", NO_INTRO, nullptr, scale_comparison},
    {"BCAM", "QORV_BCAM", nullptr, "", FROM_MENU, ghost_beside_the_row, building_row},
    {"BUILDDEMO", "QORV_BUILDDEMO", nullptr, "", NO_INTRO, nullptr, construction_site},
    {"CEXDEMO", "QORV_CEXDEMO", nullptr, "", NO_OPPONENT, nullptr, test_colony},

    // Pictures and speed
    {"SHADOWSTRESS", "QORV_SHADOWSTRESS", "QORV_SHADOWSTRESSDIR", "screenshots/shadowstress", NO_INTRO | NEEDS_DISPLAY, shadow_stress},

    // Stand and probes
};

// clang-format on

std::span<const Row> table() { return ROWS; }

} // namespace vantrel::scenario
