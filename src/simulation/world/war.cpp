#include "simulation/world/war.h"

#include "base/log.h"
#include "simulation/world/sides.h"

namespace vantrel::simulation {

void start_war(Simulation& sim, Side initiator, std::string_view reason) {
    if (sim.at_war) return;
    sim.at_war = true;
    log::info(LOG_TARGET, "ВОЙНА: инициатор — сторона {}, причина — {} (тик {})", initiator, reason, sim.tick);
}

PerSide<u32> live_counts(const Robots& robots) {
    u32 all = 0;
    u32 of_side_1 = 0;
    for (u32 unit = 0; unit < unit_count(robots); ++unit) {
        all += is_alive(robots, unit);
        of_side_1 += is_alive(robots, unit) * robots.unit_side[unit];
    }
    return {all - of_side_1, of_side_1};
}

void judge_match(Simulation& sim) {
    if (!is_judged(sim) || sim.verdict) return;
    const PerSide<u32> alive = live_counts(sim);
    const bool both_alive = alive[0] > 0 && alive[1] > 0;
    sim.both_seen |= both_alive;
    const bool wiped_out = sim.both_seen && !both_alive;
    if (!wiped_out && sim.tick < sim.config.match_limit) return;
    sim.verdict = Verdict{sim.tick, alive};
    log::info(LOG_TARGET, "МАТЧ: вердикт зафиксирован sim на тике {} — живых {}:{}", sim.tick, alive[0], alive[1]);
}

} // namespace vantrel::simulation
