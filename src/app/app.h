#pragma once

#include "app/frame/frame_clock.h"
#include "app/frame/frame_stats.h"
#include "app/hooks.h"
#include "app/input/aim.h"
#include "app/input/gestures.h"
#include "app/notice.h"
#include "app/screenshot.h"
#include "app/switches.h"
#include "app/view_state.h"
#include "base/result.h"
#include "bus/bus_queue.h"
#include "scene/scene_options.h"
#include "settings/settings.h"
#include "ui/menu_batch.h"
#include "ui/ui_state.h"

#include <deque>
#include <memory>

namespace vantrel {

struct OutsideCommanders;
class Sound;
struct Display;
class ReliefStore;
class MarsPack;
struct MenuState;
struct Network;
struct Stand;
struct World;

// All that the main thread owns. Without a display, everything but drawing works. Most of the program reads
// this header, so whatever is large or often changed stands behind a pointer and is only named here.
struct App {
    explicit App(const Switches& start_switches = {});
    ~App();

    Switches switches;
    Settings settings;
    std::unique_ptr<Display> display;
    std::unique_ptr<Sound> sound; // after the display, so that it ends first
    bool minimised = false;
    ViewState view;
    SceneOptions options;

    InputState input;
    Aim aim;
    UiState ui;
    MenuBatch menu;                        // as the last frame laid it out
    std::unique_ptr<MenuState> menu_state; // never null
    BusQueue bus;
    GameMode mode = GameMode::Ordinary;   // of the next world
    bool stepped = false;                 // worlds go by the frames' time, without a thread
    std::unique_ptr<ReliefStore> relief;  // never null
    std::shared_ptr<const MarsPack> pack; // for the next world
    std::unique_ptr<World> world;
    std::unique_ptr<OutsideCommanders> commanders; // never null
    std::unique_ptr<Network> network;
    std::unique_ptr<Stand> stand; // never null

    Notice notice;                // on what the player sees or does right now, so the next one takes its place
    std::deque<Notice> news;      // shown one after another, whatever becomes of the world, which has news of its own
    std::string_view link_status; // what came of the last link that was opened or copied
    std::optional<ScreenshotRequest> screenshot;
    std::optional<std::string> lost_picture; // the path of a screenshot that could not be written
    Hooks hooks;
    FrameClock clock;
    FrameStats stats;
    std::optional<int> exit_status; // set to end the program
};

// A world is loaded and no menu covers it. Whether that world moves is another matter: see is_world_paused.
inline bool is_game_running(const App& app) { return app.world && !app.ui.open.game_menu; }

Status open_display(App& app, WindowMode mode);

// Of the picture; a side of zero leaves the render targets as they are.
void resize(App& app, PixelSize size);

} // namespace vantrel
