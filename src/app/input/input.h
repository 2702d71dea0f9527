#pragma once

#include "app/window_event.h"

// From the keyboard, the mouse and the fingers to commands on the bus.
namespace vantrel {

struct App;

void handle(App& app, const event::Key& key);
void handle(App& app, const event::Text& text);
void handle(App& app, const event::CursorMoved& cursor);
void handle(App& app, const event::MouseButton& mouse);
void handle(App& app, const event::Wheel& wheel);
void handle(App& app, const event::Touch& touch);

void check_long_press(App& app);

// The window will not hear of the buttons and keys that go up from now on, so they count as up.
void let_go_of_everything(App& app);

} // namespace vantrel
