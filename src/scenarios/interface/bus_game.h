#pragma once

#include "scenarios/harness/context.h"

// The whole short game of QORV_BUSTEST, for stories that play it in between.
namespace vantrel::scenario {

struct BusGame {
    std::string folder = "works/bustest"; // of its own pictures
    // Called at the five moments that show most text, each in a frame without another picture.
    std::function<void(std::string_view file_name)> extra_shot = {};
};

// From the moment Play has been pressed until the in-game menu is open.
Script play_bus_game(Context& s, const BusGame& game);
Script open_menu_by_bus(Context& s);
// Presses Exit, prints BUSTEST_RESULT, and tells whether the program is about to end.
bool exit_by_bus(Context& s);

} // namespace vantrel::scenario
