// QORV_MATCH: a picture now and then, and a word when nothing changes any more, until the referee has decided.

#include "app/app.h"
#include "app/world/world.h"
#include "base/env.h"
#include "runner/referee.h"
#include "scenarios/harness/context.h"

namespace vantrel::scenario {

Script match_watch(Context& s) {
    s.owes_verdict = false;
    const bool with_pictures = !env::is_set("QORV_HOPNETTEST");
    simulation::StallWatch stalls;
    for (u64 picture_tick = 30;;) {
        co_await frames(1);
        // A network match has this watch of its own.
        if (!s.is_playing() || s.app.world->match || s.app.world->referee.result()) continue;
        const SimSnapshot& world = s.snapshot();
        stalls.watch(world.tick, simulation::score_of(world));
        if (!with_pictures || world.tick < picture_tick) continue;
        s.shot(fmt::format("t{:06}.png", world.tick));
        picture_tick = world.tick + 600;
    }
}

} // namespace vantrel::scenario
