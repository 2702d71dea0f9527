#pragma once

#include "ui/canvas.h"

namespace vantrel::menu {

struct LobbyView {
    struct Game {
        u64 id = 0;
        std::string_view name;
    };

    f32 time_s = 0;
    bool connected = false;
    bool waiting = false; // for a guest
    bool world_loaded = false;
    std::string_view status;
    std::vector<Game> games; // the first five are shown
};
void draw(Canvas& canvas, const LobbyView& view);

// A dialog over the game.
struct ConnectionLostView {
    std::string_view detail;
};
void draw(Canvas& canvas, const ConnectionLostView& view);

} // namespace vantrel::menu
