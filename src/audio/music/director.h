#pragma once

#include "audio/music/theme.h"

#include <optional>

namespace vantrel::audio {

struct MusicSituation {
    u32 contacts = 0; // enemies near the camera
    f32 danger = 0;   // of running out of power or metal, 0 to 1
    u32 buildings = 0;
    f32 game_time = 0;
    bool menu = false;
    bool combat = false;
    bool night = false;
    bool first_person = false;
    bool flight = false; // by hand
    bool workshop = false;
    bool scouting = false;
    bool city = false;
    bool loss = false;
};

// Chooses the theme. Only menu, war and loss come at once; any other must be wanted for a while, and waits until the
// one that plays has had its time.
struct MusicDirector {
    Mood mood;
    f32 theme_time = 0;
    std::optional<MusicTheme> theme_pending;
    f32 theme_pending_time = 0;
    f32 trace_hold = 0; // seconds for which new contacts do not count
    u32 last_contacts = 0;
};

void direct_music(MusicDirector& director, const MusicSituation& now, f32 dt);

constexpr bool is_urgent(MusicTheme theme) {
    return theme == MusicTheme::Menu || theme == MusicTheme::War || theme == MusicTheme::Loss;
}

} // namespace vantrel::audio
