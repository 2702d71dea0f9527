#pragma once

#include "base/result.h"
#include "runner/start/world_start.h"
#include "simulation/commands/schedule.h"

#include <span>

// A game without a window, as `simulate` and the recorded games play it.
namespace vantrel {

struct RunOptions {
    WorldSetup setup;
    u64 ticks = 900;
    u64 until_robots = 0;  // the game ends sooner when so many live; 0: never
    u64 hash_every = 0;    // 0: never
    u64 watch_minutes = 0; // after which a robot that does nothing is reported; 0: never
    bool chance_player = false;
    std::string command_file;
    std::string dump_file;
    std::string load_file, save_file;
};

// What the arguments leave out stays as in `options`.
Result<RunOptions> parse_run_options(std::span<const std::string> arguments, RunOptions options);

struct Replay {
    Simulation sim;
    CommandSchedule schedule;
};

Result<Replay> start_replay(const WorldSetup& setup, std::vector<TimedCommand> commands);

// Applies the commands that are due and steps once.
void advance(Replay& replay);

} // namespace vantrel
