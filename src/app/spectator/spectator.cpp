#include "app/spectator/spectator.h"

#include "app/app.h"
#include "app/world/world.h"
#include "base/log.h"
#include "bus/command.h"

namespace vantrel {
namespace {

constexpr f32 CAPTION_S = 4;
constexpr u64 TICKS_PER_LOG_LINE = 300;

void log_shot(Spectator& spectator, App& app, u64 tick) {
    const Director& director = spectator.director;
    const DirectorInput& sights = spectator.sights;
    const f64 shift_m = chord(director.focus, spectator.logged_focus) * PLANET_RADIUS_M;
    spectator.logged_tick = tick;
    spectator.logged_focus = director.focus;
    log::print("DIRECTOR сцена={} №{} высота={:.0f}м сдвиг={:.0f}м события: стройки={} бой={} колонии={} руки={}",
               name_of(director.scene), director.shot_count, director.altitude_m, shift_m, sights.sites.size(),
               sights.battles.size(), sights.colonies.size(), sights.workers.size());
    if (const auto& folder = app.switches.director_shots)
        app.screenshot = {fmt::format("{}/dir_{:06}.png", folder->empty() ? "." : *folder, tick / TICKS_PER_LOG_LINE),
                          false};
}

void steer(Spectator& spectator, App& app) {
    Director& director = spectator.director;
    if (std::exchange(spectator.captioned_shot, director.shot_count) != director.shot_count)
        app.notice.confirm(std::string(caption_of(director.scene)), CAPTION_S);
    if (const auto camera = director.step(app.clock.dt, spectator.sights)) {
        app.bus.push(cmd::CameraFocus{camera->focus}, DIRECTOR);
        app.bus.push(cmd::CameraSetAltitude{camera->altitude_m}, DIRECTOR);
    }
}

} // namespace

void spectate(Spectator& spectator, App& app) {
    const SimSnapshot& snapshot = *app.world->snapshot;
    find_sights(snapshot, spectator.sights);
    if (app.ui.follow_selection) spectator.steers = false;
    if (spectator.steers) steer(spectator, app);
    if (app.switches.mode != GameMode::AiVsAi) return; // the log is for those who started the program to read it
    if (snapshot.tick >= spectator.logged_tick + TICKS_PER_LOG_LINE) log_shot(spectator, app, snapshot.tick);
    spectator.smoke_watch.watch(snapshot);
}

} // namespace vantrel
