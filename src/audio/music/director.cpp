#include "audio/music/director.h"

#include "base/scalar.h"

namespace vantrel::audio {
namespace {

using enum MusicTheme;

constexpr f32 SHORTEST_THEME_S = 40, CONFIRMATION_S = 2, ROTATION_S = 300;
constexpr f32 LONGEST_TRACE_S = 60, TRACE_HOLD_S = 240;

f32 intensity_of(const MusicSituation& now) {
    if (now.menu) return 0.45f;
    if (now.loss) return 0.3f;
    if (now.combat) return now.flight ? 0.85f : 1;
    const f32 by_day = now.flight                     ? 0.85f
                       : now.contacts > 0             ? 0.75f
                       : now.scouting || now.workshop ? 0.65f
                       : now.buildings >= 3           ? 0.5f
                                                      : 0.35f;
    return now.night ? min(by_day, 0.45f) : by_day;
}

MusicTheme fitting_theme(const MusicDirector& director, const MusicSituation& now) {
    const MusicTheme playing = director.mood.theme;
    const bool are_news = (now.contacts > director.last_contacts || playing == Trace) && director.trace_hold == 0;
    const u32 contacts = are_news ? now.contacts : 0;
    if (now.menu) return Menu;
    if (now.loss) return Loss;
    if (now.city) return City;
    if (contacts >= 2 && now.combat) return War;
    if (now.flight) return Flight;
    if (now.first_person) return Inside;
    if (now.game_time < 180 && now.buildings < 3) return SolZero;
    if (contacts > 0 && !(playing == Trace && director.theme_time > LONGEST_TRACE_S)) return Trace;
    if (now.danger > (playing == ThinIce ? 0.45f : 0.65f)) return ThinIce;
    if (now.scouting) return Scout;
    if (now.workshop) return Foundry;
    return now.night ? Night : Day;
}

// The everyday themes take turns.
MusicTheme after(MusicTheme theme) {
    return theme == Day ? Foundry : theme == Foundry ? Night : theme == Night ? Day : theme;
}

} // namespace

void direct_music(MusicDirector& director, const MusicSituation& now, f32 dt) {
    director.theme_time += dt;
    director.trace_hold = max(director.trace_hold - dt, 0.0f);
    director.mood.intensity = intensity_of(now);
    MusicTheme wanted = fitting_theme(director, now);
    director.last_contacts = now.contacts;
    if (wanted == director.mood.theme && director.theme_time > ROTATION_S) wanted = after(wanted);
    if (wanted == director.mood.theme) return director.theme_pending.reset();

    director.theme_pending_time = director.theme_pending == wanted ? director.theme_pending_time + dt : 0;
    director.theme_pending = wanted;
    const bool confirmed = director.theme_time >= SHORTEST_THEME_S && director.theme_pending_time >= CONFIRMATION_S;
    if (!is_urgent(wanted) && !confirmed) return;
    if (director.mood.theme == Trace) director.trace_hold = TRACE_HOLD_S;
    director.mood.theme = wanted;
    director.theme_time = 0;
    director.theme_pending.reset();
}

} // namespace vantrel::audio
