#pragma once

#include "ui/canvas.h"

// The screens that lead into a game and out of it. `time_s` drives the glow of the borders.
namespace vantrel::menu {

struct MainMenuView {
    f32 time_s = 0;
};
void draw(Canvas& canvas, const MainMenuView& view);

struct ModesView {
    f32 time_s = 0;
};
void draw(Canvas& canvas, const ModesView& view);

struct PauseView {
    f32 time_s = 0;
    bool in_network_match = false; // which cannot be saved or left for a save
    bool confirm_quit = false;
};
void draw(Canvas& canvas, const PauseView& view);

struct LoadingView {
    f32 progress = 0; // 0 to 1
};
void draw(Canvas& canvas, const LoadingView& view);

} // namespace vantrel::menu
