#pragma once

#include "vocabulary/indices.h"

#include <string>
#include <vector>

namespace vantrel {

struct Command;
struct SimSnapshot;

// The bus's end of a network match. An order must name its robots, since the other machine knows no selection.
struct MatchOrders {
    std::vector<RobotIndex> selection;
    std::vector<std::string> queued; // one line of JSON each, until the match takes them
    bool debug = false;              // Switches::net_debug: tells of a move that was dropped
};

void follow_selection(MatchOrders& match, const Command& command);

// For a command whose route is SendAsOrder. A move or an attack that finds no robot of the side queues nothing.
void queue_order(MatchOrders& match, Side side, const Command& command, const SimSnapshot& snapshot);

} // namespace vantrel
