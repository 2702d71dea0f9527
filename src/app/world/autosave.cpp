#include "app/world/autosave.h"

#include "app/world/world.h"
#include "runner/worker/sim_thread.h"
#include "savegame/slots.h"

#include <fmt/core.h>

namespace vantrel {
namespace {

constexpr f32 INTERVAL_S = 300;
constexpr f32 NOTICE_S = 2.5f;

void tell_outcome(Autosave& state) {
    if (!state.outcome.valid() || state.outcome.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    if (state.outcome.get())
        state.notice.show(fmt::format("АВТОСОХРАНЕНИЕ: СЛОТ {}", savegame::AUTOSAVE_SLOT + 1), NOTICE_S);
    else
        state.notice.show("АВТОСОХРАНЕНИЕ: ОШИБКА", NOTICE_S);
}

} // namespace

void autosave(World& world, const OrbitCamera& camera, f32 dt) {
    // A decided game must not replace the last one that can still be played.
    if (world.match || world.referee.result() || !world.host.worker()) return;
    Autosave& state = world.autosave;
    tell_outcome(state);
    state.played_s += dt;
    if (state.played_s < INTERVAL_S) return;
    state.played_s = 0;
    state.outcome = world.host.worker()->request_save({savegame::AUTOSAVE_SLOT,
                                                       "АВТО " + savegame::slot_label(world.snapshot->tick),
                                                       camera.focus, camera.altitude_m});
}

} // namespace vantrel
