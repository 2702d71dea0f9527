#pragma once

#include "app/frame/frame_clock.h"
#include "app/frame/frame_stats.h"
#include "app/hooks.h"
#include "app/input/input_state.h"
#include "app/notice.h"
#include "app/screenshot.h"
#include "app/switches.h"
#include "app/view_state.h"
#include "app/window.h"
#include "app/world/world.h"
#include "bus/bus_queue.h"
#include "ui/menu_batch.h"

namespace vantrel {

struct Display;
struct Spectator;

// Why the world stands still. It runs when no reason is left.
struct Pauses {
    bool menu = false;
    bool suspend = false;
};

// All that the main thread owns. Without a display, everything but drawing works.
struct App {
    explicit App(const Switches& start_switches = {});
    ~App();

    Switches switches;
    std::unique_ptr<Display> display;
    ViewState view;
    SceneOptions options;

    InputState input;
    MenuBatch menu; // as the last frame drew it
    BusQueue bus;
    GameMode mode = GameMode::Ordinary; // of the next world
    std::unique_ptr<World> world;
    Pauses pauses;
    std::unique_ptr<Spectator> spectator; // steers the camera in the player's place

    Notice notice;
    std::string_view link_status; // what came of the last link that was opened or copied
    std::optional<ScreenshotRequest> screenshot;
    Hooks hooks;
    FrameClock clock;
    FrameStats stats;
    std::optional<int> exit_status; // set to end the program
};

Status open_display(App& app, WindowMode mode);

// Of the picture; a side of zero leaves the render targets as they are.
void resize(App& app, PixelSize size);

} // namespace vantrel
