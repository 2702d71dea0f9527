#pragma once

#include "bus/command.h"

#include <nlohmann/json_fwd.hpp>

// From what a commander says to commands on the bus.
namespace vantrel {
struct BusQueue;
struct SimSnapshot;
} // namespace vantrel

namespace vantrel::links {

// The commands still lack their side and their robots. An order that cannot be read costs only itself.
struct Orders {
    std::vector<Command> commands;
    std::vector<std::string> warnings;
};

Orders read_module_line(std::string_view line);
void read_tool_call(Orders& orders, std::string_view name, nlohmann::json arguments);

// A commander's place at the game. It has a selection of its own, and never touches the player's.
struct Seat {
    Side side = 0;
    u32 peer = 0;
    cmd::RobotList selection;
};

void push_for_seat(BusQueue& bus, Seat& seat, std::vector<Command> commands, const SimSnapshot& snapshot);

} // namespace vantrel::links
