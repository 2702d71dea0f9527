#include "app/world/autosave.h"

#include "app/app.h"
#include "app/pilot/pilot.h"
#include "app/world/world.h"
#include "runner/worker/sim_thread.h"
#include "savegame/slots.h"
#include "vocabulary/constants.h"

#include <fmt/core.h>

namespace vantrel {
namespace {

constexpr u64 INTERVAL_TICKS = 5 * TICKS_PER_MINUTE;
constexpr f32 NOTICE_S = 2.5f, LONG_NOTICE_S = 6;

// A decided game must not replace the last one that can still be played.
bool is_worth_saving(const World& world) { return !world.match && !world.referee.result() && world.host.worker(); }

std::future<SaveOutcome> request(World& world, const OrbitCamera& camera, std::optional<u64> slot) {
    return world.host.worker()->request_save({slot, "АВТО " + savegame::slot_label(world.snapshot->tick), camera.focus,
                                              camera.altitude_m, world.autosave.own});
}

void take_outcome(World& world) {
    Autosave& state = world.autosave;
    if (!state.outcome.valid() || state.outcome.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    if (const SaveOutcome saved = state.outcome.get()) {
        state.own = *saved;
        add_news(world.news, notice_of_autosave(*saved));
    } else {
        add_news(world.news, {"АВТОСОХРАНЕНИЕ НЕ УДАЛОСЬ: " + reason_of(saved.error()), LONG_NOTICE_S});
    }
}

} // namespace

Notice notice_of_autosave(const WrittenSave& saved) {
    return {fmt::format("АВТОСОХРАНЕНИЕ: СЛОТ {}{}", savegame::AUTOSAVE_SLOT + 1,
                        saved.kept_another ? OTHER_GAME_KEPT : ""),
            saved.kept_another ? LONG_NOTICE_S : NOTICE_S, true};
}

void autosave(World& world, const OrbitCamera& camera) {
    if (!is_worth_saving(world)) return;
    Autosave& state = world.autosave;
    take_outcome(world);
    const u64 tick = world.snapshot->tick;
    if (tick < state.last_tick + INTERVAL_TICKS) return;
    state.last_tick = tick;
    state.outcome = request(world, camera, savegame::AUTOSAVE_SLOT);
}

std::optional<std::future<SaveOutcome>> save_before_leaving(App& app, std::optional<u64> slot) {
    if (!app.world || !is_worth_saving(*app.world) || is_intro_playing(app)) return {};
    Autosave& state = app.world->autosave;
    take_outcome(*app.world);
    const bool goes_on_there = slot && state.own && savegame::read_slot_header(*slot) == state.own;
    if (!state.has_orders && !goes_on_there) return {};
    return request(*app.world, app.view.camera, slot);
}

} // namespace vantrel
