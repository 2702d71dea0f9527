#pragma once

#include "app/pilot/seats.h"
#include "bus/app_commands.h"

#include <variant>

// The player leaves the orbit camera for a seat (seats.h) and comes back from it. One transit carries the camera both
// ways, whatever the seat; the view mode names the seat until the camera is back.
namespace vantrel {

struct App;

struct Transit {
    ViewPose from;
    f32 progress = 1;
    PoseBlend blend;
};

// It ends with its world.
struct Pilot {
    // Null once the way back has begun.
    template <class Seat>
    Seat* in() {
        return leaving ? nullptr : std::get_if<Seat>(&seat);
    }

    std::variant<std::monostate, RobotSeat, CockpitSeat, IntroFilm> seat;
    Transit transit;
    bool leaving = false;
    f64 orbit_altitude_m = 0; // to come back to
    Hands hands;
    f32 help_scroll = 0, help_greatest_scroll = 0;
};

// Stages of the frame.
void move_pilot(App& app);
void follow_selected_robots(App& app);

// These do nothing where they make no sense.
void enter_first_person(App& app);
void enter_hopper_cockpit(App& app);
void begin_intro(App& app);
void interrupt_intro(App& app);
// Out of a robot, a cockpit or the intro.
void leave_seat(App& app);

// No key counts as held any longer, and the world is told so.
void release_controls(App& app);

bool is_intro_playing(const App& app);
bool is_in_seat(const App& app);    // or on the way to it or back
bool wants_pointer(const App& app); // grabbed and hidden

// The keys, the mouse and the fingers while is_in_seat().
void handle_in_seat(App& app, const event::Key& key);
void handle_in_seat(App& app, const event::CursorMoved& cursor);
void handle_in_seat(App& app, const event::MouseButton& mouse);
void handle_in_seat(App& app, const event::Wheel& wheel);
void handle_in_seat(App& app, const event::Touch& touch);

// Buttons.
void toggle_first_person(App& app, UiButton);
void fire_avatar(App& app, UiButton);
void press_cockpit_key(App& app, UiButton button);
void execute(App& app, const cmd::UiValue& slider);

// The first-person display, or the cockpit with what lies over it.
void lay_out_seat(App& app);

} // namespace vantrel
