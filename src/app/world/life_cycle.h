#pragma once

#include "app/app.h"
#include "app/world/world.h"

namespace vantrel {

// The next world as the environment and the game mode want it. A repeatable one never draws its seed from the clock.
WorldSetup next_world_setup(const App& app, bool repeatable = false);

// The world is then held, with the camera over its start. Does nothing while another one is loaded.
Status start_world(App& app, const WorldSetup& setup);
void start_world(App& app, const WorldSetup& setup, std::shared_ptr<const Terrain> terrain,
                 std::shared_ptr<const MarsPack> pack = {});

// The same for a player who chose it in a menu: behind the loading screen, and with the menus closed afterwards.
// When it fails, a notice says why.
bool start_game(App& app, const WorldSetup& setup, std::shared_ptr<const Terrain> ready_terrain = nullptr);

// For a player whose side a computer plays. He may give no orders, and could not close the build panel either.
void make_observer(App& app);

// Pushes the commands that bring the camera close over the side's first robot.
void focus_camera_on_side(App& app, Side side);

// Watches a local game for its result. A run that nobody attends ends ten seconds after it.
void referee_game(App& app);

// From now on the world runs by itself.
void hand_off_world(App& app);

// Does not wait for the worker.
void unload_world(App& app);

// A world stands still behind the menu and while the window is minimised, but a network match goes on.
bool is_world_paused(const App& app);
void pause_or_resume_world(App& app);

} // namespace vantrel
