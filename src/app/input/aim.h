#pragma once

#include "base/vec.h"
#include "bus/ui_button.h"
#include "scene/camera/view.h"
#include "ui/ui_state.h"

// A press by hand means what the player saw while they made it.
namespace vantrel {

struct App;

// While this stays the same, so does the meaning of every button.
struct Screen {
    std::optional<MenuScreen> menu; // none over a game
    std::optional<SaveLoadMode> slots;
    usize folder = 0; // of the import, hashed
    bool dialog = false;
    ViewMode view = ViewMode::Orbit;

    bool operator==(const Screen&) const = default;
};

Screen open_screen(const App& app);

// Whether a button does on one screen what it does on another. UP leads out of whichever folder is open.
bool means_the_same(UiButton button, Screen then, const Screen& now);

struct Aim {
    struct Press {
        Screen screen;
        UiButton button;
        Vec2 pixel;
        f64 time_s = 0;
    };

    Screen shown; // by the last picture
    f64 shown_since_s = 0;
    std::optional<Press> last;
};

// False for a press from before the first picture of what it would act on, and for the second half of a double click
// whose first half has put something else under the pointer.
bool is_aimed(App& app, Vec2 pixel, f64 time_s);

// A stage of the frame, once its picture is on the screen.
void note_shown_screen(App& app);

} // namespace vantrel
