#pragma once

#include "models/building_kind.h"
#include "vocabulary/command_fwd.h"
#include "vocabulary/indices.h"
#include "vocabulary/match.h"

#include <map>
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

// For a command whose route is SendAsOrder. One that finds no robot to give it to queues nothing.
void queue_order(MatchOrders& match, Side side, const Command& command, const SimSnapshot& snapshot);

// What both sides' lists of one bucket make the world do: side 0 first, and all building last. Orders that cannot be
// read or make no sense are skipped.
std::vector<TimedCommand> commands_of_bucket(const PerSide<std::string>& lists, u64 tick);

// Two orders that no world obeys: what the machine itself has to say.
std::string version_order();
std::string hash_order(HashedTick hashed);

// Whether both machines play the same match, going by those two. A list without a version is another build's.
class MatchAccord {
public:
    void take_in(u64 bucket, const PerSide<std::string>& lists);

    bool same_rules() const { return same_rules_; }
    bool same_worlds() const { return same_worlds_; }

private:
    bool same_rules_ = true, same_worlds_ = true;
    PerSide<std::map<u64, u64>> hashes_; // by tick
};

} // namespace vantrel
