#pragma once

#include "app/spectator/director.h"
#include "simulation/commanders/smoke_watch.h"
#include "vocabulary/command_fwd.h"

namespace vantrel {

struct App;

constexpr CommandOrigin DIRECTOR{CommandOrigin::Replay, 1}; // scenarios have the id 0

// Watches a game between computers. The director steers the camera until the player moves it.
struct Spectator {
    bool steers = true;
    Director director;
    DirectorInput sights;
    std::optional<u32> captioned_shot;
    u64 logged_tick = 0;
    DVec3 logged_focus{0, 0, 1};
    simulation::SmokeWatch smoke_watch;
};

void spectate(Spectator& spectator, App& app);

} // namespace vantrel
