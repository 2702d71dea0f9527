#pragma once

#include "app/app.h"
#include "app/world/world.h"

namespace vantrel {

// The next world as the environment and the game mode want it. A repeatable one never draws its seed from the clock.
WorldSetup next_world_setup(const App& app, bool repeatable = false);

// The world is then held, with the camera over its start. Does nothing while another one is loaded.
Status start_world(App& app, const WorldSetup& setup);
void start_world(App& app, const WorldSetup& setup, std::shared_ptr<const Terrain> terrain);

// From now on the world runs by itself.
void hand_off_world(App& app);

// Does not wait for the worker.
void unload_world(App& app);

// A world stands still behind the menu and while the window is minimised, but a network match goes on.
bool is_world_paused(const App& app);
void pause_or_resume_world(App& app);

} // namespace vantrel
