#include "app/world/autosave.h"

#include "app/app.h"
#include "app/pilot/pilot.h"
#include "app/world/world.h"
#include "runner/worker/sim_thread.h"
#include "savegame/slots.h"

#include <fmt/core.h>

namespace vantrel {
namespace {

constexpr f32 INTERVAL_S = 300;
constexpr f32 NOTICE_S = 2.5f, FAILURE_NOTICE_S = 6;
constexpr u64 LEAST_TICKS_TO_LOSE = 5 * TICKS_PER_SECOND;

// A decided game must not replace the last one that can still be played.
bool is_worth_saving(const World& world) { return !world.match && !world.referee.result() && world.host.worker(); }

std::future<Status> request_autosave(World& world, const OrbitCamera& camera) {
    const u64 tick = world.autosave.kept_tick = world.snapshot->tick;
    return world.host.worker()->request_save(
        {savegame::AUTOSAVE_SLOT, "АВТО " + savegame::slot_label(tick), camera.focus, camera.altitude_m});
}

void tell_outcome(Autosave& state) {
    if (!state.outcome.valid() || state.outcome.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    if (const Status written = state.outcome.get())
        state.notice.confirm(fmt::format("АВТОСОХРАНЕНИЕ: СЛОТ {}", savegame::AUTOSAVE_SLOT + 1), NOTICE_S);
    else
        state.notice.show("АВТОСОХРАНЕНИЕ НЕ УДАЛОСЬ: " + reason_of(written.error()), FAILURE_NOTICE_S);
}

} // namespace

void autosave(World& world, const OrbitCamera& camera, f32 dt) {
    if (!is_worth_saving(world)) return;
    Autosave& state = world.autosave;
    tell_outcome(state);
    state.played_s += dt;
    if (state.played_s < INTERVAL_S) return;
    state.played_s = 0;
    state.outcome = request_autosave(world, camera);
}

std::optional<std::future<Status>> save_before_leaving(App& app) {
    if (!app.world || !is_worth_saving(*app.world) || is_intro_playing(app)) return {};
    if (app.world->host.latest_snapshot()->tick < app.world->autosave.kept_tick + LEAST_TICKS_TO_LOSE) return {};
    return request_autosave(*app.world, app.view.camera);
}

} // namespace vantrel
