#include "simulation/step.h"

#include "simulation/colony/construction.h"
#include "simulation/colony/economy.h"
#include "simulation/colony/production.h"
#include "simulation/colony/scripted_enemy.h"
#include "simulation/colony/staffing.h"
#include "simulation/combat/damage.h"
#include "simulation/commanders/statistics.h"
#include "simulation/commanders/turns.h"
#include "simulation/gathering/cycle.h"
#include "simulation/gathering/gather.h"
#include "simulation/hoppers/hoppers.h"
#include "simulation/logistics/logistics.h"
#include "simulation/movement/phases.h"
#include "simulation/robot_loop/robot_loop.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/sides.h"
#include "simulation/world/war.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <utility>

namespace vantrel::simulation {
namespace {

// Under which heading a phase's time is shown. The first four are `TickTiming::phase_ms`.
enum class Stretch : u8 { Economy, Upkeep, RobotLoop, Separation, Ai, Rest, Untimed };

// Lets the table hold phases with and without a use for dt.
template <auto PHASE>
void run(Simulation& sim, f32 dt) {
    if constexpr (requires { PHASE(sim, dt); })
        PHASE(sim, dt);
    else
        PHASE(sim);
}

struct Phase {
    Stretch stretch;
    void (*run)(Simulation&, f32 dt);
    bool (*is_due)(const Simulation&) = nullptr; // none: in every tick
};

bool role_statistics_due(const Simulation& sim) { return sim.config.aidbg && sim.tick % 1800 < 8; }

bool staffing_due(const Simulation& sim) { return sim.tick % TICKS_PER_SECOND == 0 && !robots_await_orders(sim); }
bool reports_due(const Simulation& sim) { return sim.tick % 300 == 0; }
bool stores_synced(const Simulation& sim) { return !sim.config.nosync; }
bool enemy_is_scripted(const Simulation& sim) { return run_by(sim, 1) == RunBy::Script; }
bool waves_on(const Simulation& sim) { return sim.enemy_waves; }

bool feet_watched(const Simulation& sim) { return sim.config.footwatch; }
bool moves_counted(const Simulation& sim) { return sim.config.movedbg; }

void clear_activities(Simulation& sim) {
    std::ranges::fill(sim.unit_activity, Activity::None);
    std::ranges::fill(sim.unit_kept_by, KeptBy::Nothing);
}

// Keeps this tick's counters for the snapshot and starts the next tick's at zero.
void close_tick_counters(Simulation& sim) {
    sim.tick_counters = std::exchange(sim.counters, {});
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        sim.tick_counters.moving_units += is_alive(sim, unit) && sim.has_move[unit];
}

void count_tick(Simulation& sim) { ++sim.tick; }

using enum Stretch;

constexpr Phase PHASES[] = {
    {Untimed, run<print_role_statistics>, role_statistics_due},

    // Hoppers.
    {Untimed, run<update_hoppers>},
    {Untimed, run<tow_hoppers>},
    {Untimed, run<fly_cockpit_hoppers>},

    // What each robot knows of its surroundings.
    {Rest, run<clear_activities>},
    {Rest, run<refresh_grids>},
    {Rest, run<refresh_obstacle_caches>},
    {Rest, run<refresh_roughness>},

    // Deposits grow back.
    {Rest, run<sync_deposit_amounts>},

    // Commanders look and decide.
    {Rest, run<glide_ai_cameras>},
    {Ai, run<take_commander_turns>},

    // The colonies work.
    {Economy, run<staff_colonies>, staffing_due},
    {Economy, run<print_gathering_reports>, reports_due},
    {Economy, run<sync_stores>, stores_synced},
    {Economy, run<update_logistics>},
    {Economy, run<run_gatherers>},
    {Economy, run<run_construction_crews>},
    {Economy, run<grow_enemy_base>, enemy_is_scripted},
    {Economy, run<advance_construction>},

    // Robots walk and fight.
    {Upkeep, run<update_group_progress>},
    {Upkeep, run<exchange_walk_targets>},
    {Upkeep, run<update_slope_factors>},
    {Upkeep, run<advance_exit_walks>},
    {Rest, run<prepare_robot_loop>},
    {RobotLoop, run<run_robot_loop>},
    {RobotLoop, run<watch_feet>, feet_watched},
    {Rest, run<resolve_damage>},
    {Rest, run<count_jitter>, moves_counted},
    {Rest, run<update_facing>},
    {Separation, run<separate_robots>},
    {Separation, run<update_gait>},
    {Separation, run<update_ramp_zones>},
    {Separation, run<follow_ground>},
    {Separation, run<count_slides>, moves_counted},

    // Buildings produce.
    {Rest, run<run_side_economies>},
    {Rest, run<produce_robots>},
    {Rest, run<run_extractors>},
    {Rest, run<run_enemy_waves>, waves_on},

    // The tick's outcome.
    {Untimed, run<close_tick_counters>},
    {Untimed, run<handle_stuck_robots>},

    // What commanders are shown.
    {Untimed, run<refresh_kept_views>},
    {Untimed, run<print_aivsai_statistics>},

    // From here on the next tick's number holds.
    {Untimed, run<count_tick>},
    {Untimed, run<judge_match>},
};

// Books the time of one tick to the stretches it passes through.
class TickProfile {
public:
    explicit TickProfile(Simulation& sim) : sim_(sim), tick_(sim.tick) {}

    void enter(Stretch stretch) {
        if (stretch == current_) return;
        const f64 now_ms = sim_.profiling_clock_ms();
        if (current_ != Untimed) spent_ms(current_) += static_cast<f32>(now_ms - entered_ms_);
        current_ = stretch;
        entered_ms_ = now_ms;
    }

    void finish() {
        enter(Untimed);
        TickTiming& timing = sim_.tick_timing;
        timing.tick_ms = std::accumulate(spent_ms_.begin(), spent_ms_.end(), 0.0f);
        timing.tick_ms_peak = tick_ % TICKS_PER_SECOND == 0 ? timing.tick_ms : max(timing.tick_ms_peak, timing.tick_ms);
        std::copy_n(spent_ms_.begin(), timing.phase_ms.size(), timing.phase_ms.begin());
        timing.ai_ms = spent_ms(Ai);
        timing.rest_ms = spent_ms(Rest) + timing.ai_ms;
    }

private:
    f32& spent_ms(Stretch stretch) { return spent_ms_[static_cast<usize>(stretch)]; }

    Simulation& sim_;
    u64 tick_;
    Stretch current_ = Untimed;
    f64 entered_ms_ = 0;
    std::array<f32, static_cast<usize>(Untimed)> spent_ms_{};
};

} // namespace

void step(Simulation& sim, f32 dt) {
    TickProfile profile(sim);
    for (const Phase& phase : PHASES) {
        if (phase.is_due && !phase.is_due(sim)) continue;
        profile.enter(phase.stretch);
        phase.run(sim, dt);
    }
    profile.finish();
}

} // namespace vantrel::simulation
