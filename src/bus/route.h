#pragma once

#include "bus/command.h"

namespace vantrel {

enum class Route {
    Apply,       // on this machine: by the world or by the application, whichever knows the command
    SendAsOrder, // to the match, which hands it to both machines at the same tick
    Drop,
};

// Whether it leaves the colonies as they are: a command for the application, or one that only chooses and looks.
bool is_private_to_the_player(const Command& command);

// `match_side` is the side that this machine plays in a network match; none in a local game.
Route route(const Command& command, std::optional<Side> match_side);

} // namespace vantrel
