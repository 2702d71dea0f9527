#pragma once

#include <functional>

namespace vantrel {

struct App;
struct StartedWorld;
struct WorldSetup;

// Where a script steps in. Those of the frame run once in every frame, menu or game, with or without a display.
struct Hooks {
    using Hook = std::function<void(App&)>;

    std::function<void(WorldSetup&, StartedWorld&)> world_start; // before the opponent or the save comes in
    Hook before_drain;                                           // what it pushes is carried out in this frame
    Hook after_layout;                                           // the interface of this frame can be pressed
    Hook after_present; // the picture is on the screen, and a requested one in its file
};

} // namespace vantrel
