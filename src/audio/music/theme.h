#pragma once

#include "base/types.h"

#include <array>
#include <string_view>

namespace vantrel::audio {

// clang-format off
enum class MusicTheme : u8 {
    Menu, SolZero, Day, Night, Foundry, Scout, ThinIce, Storm, Trace, War, Hold, Loss, Flight, Inside, City
};
// clang-format on

struct ThemeNames {
    std::string_view name;
    std::array<std::string_view, 2> tracks; // assets that take turns; most themes have one
};

inline constexpr ThemeNames THEMES[] = {
    {"Menu", {"music/01_menu.ogg"}},        {"SolZero", {"music/02_sol_zero_a.ogg", "music/02_sol_zero_b.ogg"}},
    {"Day", {"music/03_day.ogg"}},          {"Night", {"music/04_night_a.ogg", "music/04_night_b.ogg"}},
    {"Foundry", {"music/05_foundry.ogg"}},  {"Scout", {"music/06_scout.ogg"}},
    {"ThinIce", {"music/07_thin_ice.ogg"}}, {"Storm", {"music/08_storm.ogg"}},
    {"Trace", {"music/09_trace.ogg"}},      {"War", {"music/10_war.ogg"}},
    {"Hold", {"music/11_hold.ogg"}},        {"Loss", {"music/12_loss.ogg"}},
    {"Flight", {"music/13_flight.ogg"}},    {"Inside", {"music/14_inside.ogg"}},
    {"City", {"music/15_city.ogg"}},
};
inline constexpr usize THEME_COUNT = std::size(THEMES);

// What the music is asked to play. The intensity, from 0 to 1, brings in the layers of a synthesized song.
struct Mood {
    MusicTheme theme = MusicTheme::Menu;
    f32 intensity = 0.35f;
};

} // namespace vantrel::audio
