#pragma once

#include "runner/start/world_setup.h"
#include "simulation/world/simulation.h"
#include "vocabulary/command.h"

namespace vantrel {

struct FirstView {
    DVec3 focus;
    f64 altitude_m = 0;
};

struct StartedWorld {
    Simulation sim;
    DVec3 start_point; // where side 0 begins: the focus, or the nearest place to build
    std::optional<DVec3> opponent_start;
    bool observer = false;               // computers play both sides
    bool intro = false;                  // the ships are on their way down
    std::vector<WorldCommand> commands;  // for the bus, before the first tick
    std::optional<FirstView> first_view; // where the camera goes, if not over the start point
};

namespace simulation {

// `terrain` is the ground that was built for `setup.params`.
StartedWorld start_world(const WorldSetup& setup, std::shared_ptr<const Terrain> terrain);

// The same in two halves, for a caller who has something to add before the opponent or the save comes in.
StartedWorld lay_out_world(const WorldSetup& setup, std::shared_ptr<const Terrain> terrain);
void complete_world(StartedWorld& world, const WorldSetup& setup);

// The first tick would take a ground height left at 0 for a fall.
void stand_robots_on_ground(Simulation& sim);

// Side 0 declares war and marches at the middle of side 1.
void start_mass_rally(Simulation& sim);

} // namespace simulation
} // namespace vantrel
