// The inspection stand shows one thing under an orbiting camera: on a bare world of its own, from the modes screen, or
// inside a loaded one. It keeps the measured subject (subject.h) apart from the view of it, so that an edit of a
// building's figures is only "measure again". Keys, mouse and buttons all reach it as commands on the bus.
#pragma once

#include "app/input/gestures.h"
#include "app/stand/subject.h"
#include "app/window_event.h"
#include "bus/app_commands.h"
#include "scene/camera/orbit_camera.h"
#include "scene/overlays/stand_layers.h"
#include "scene/switches.h"

namespace vantrel {

struct App;

// In the order of their buttons.
enum Layer : u8 { SHAPES, BOUNDS, PORTS, NAVIGATION, FIXTURES };

// Another subject begins with a new one; an edit keeps it.
struct StandView {
    f64 azimuth_deg = 135, elevation_deg = 22, distance_m = 0;
    Phases phases{1, 1, 1, 1};
    Phase selected_phase = DOORS;
    std::array<bool, 5> layers{};

    struct Repeat {
        UiButton button;
        u32 count = 0;
    } repeat; // of the editor's last step
};

// It lasts from the opening to the closing, and not beyond its world.
struct ViewerState {
    OrbitCamera camera_before;
    Exhibit exhibit;
    SnapshotPtr snapshot; // of the subject alone; null in a world that runs, where nothing is placed
    StandView view;
    bool editor_shown = false;
    u8 tab = 0;

    std::optional<Vec2> dragged_from; // pixels
    std::vector<Finger> fingers;
    struct Pinch {
        f32 spread = 0;
        f64 distance_m = 0;
    } pinch; // as it began
};

struct Stand {
    std::optional<ViewerState> open;
    bool own_world = false;
    ShapesSwitches shapes; // the outlines of solids, which need no open stand
    bool switch_handled = false, camera_logged = false;
};

bool is_on_stand(const App& app);
// Its world stays on the main thread, where the stand can change it.
bool stand_holds_world(const App& app);

void open_viewer_stand(App& app);
// An empty key closes it.
void open_viewer(App& app, std::string_view key);
void reopen_viewer(App& app);
void forget_world(Stand& stand);

void execute(App& app, const cmd::ViewerOpen& open);
void execute(App& app, const cmd::ViewerOrbit& orbit);
void execute(App& app, const cmd::ViewerZoom& zoom);
void execute(App& app, const cmd::ViewerPhase& phase);
void execute(App& app, const cmd::ViewerLayer& layer);
void execute(App& app, const cmd::ViewerParam& param);
void execute(App& app, const cmd::ViewerParamsReset&);
void execute(App& app, const cmd::ViewerShapes& shapes);

// Stages of the frame.
void apply_stand_switches(App& app);
void follow_edited_specs(App& app);
void pose_doors(App& app);
void update_viewer_camera(App& app);

// The world's latest, or that of the subject alone.
SnapshotPtr snapshot_to_show(const App& app);
StandLayers stand_layers(const Stand& stand);

// The panel and the hands, in controls.cpp.
void lay_out_stand(App& app);
void press_stand_button(App& app, UiButton button);
void handle_on_stand(App& app, const event::Key& key);
void handle_on_stand(App& app, const event::CursorMoved& cursor);
void handle_on_stand(App& app, const event::MouseButton& mouse);
void handle_on_stand(App& app, const event::Wheel& wheel);
void handle_on_stand(App& app, const event::Touch& touch);
void let_go_of_stand(Stand& stand);

} // namespace vantrel
