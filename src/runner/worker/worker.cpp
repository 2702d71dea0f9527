#include "runner/worker/worker.h"

#include "models/objects.h"
#include "savegame/slots.h"
#include "savegame/world/payload.h"
#include "simulation/commands/schedule.h"
#include "simulation/step.h"
#include "simulation/tick_profile.h"
#include "simulation/world/simulation.h"

#include <thread>

namespace vantrel::sim_thread {
namespace {

using namespace std::chrono_literals;

constexpr auto SLEEP_RUNNING = 2ms;
constexpr auto SLEEP_PAUSED = 10ms;
constexpr u32 CATCH_UP_TICKS = 8; // per pass, so that snapshots keep coming while the world catches up

// Writes each snapshot over one that no reader holds any more.
class SnapshotPool {
public:
    SnapshotPtr snapshot_of(const Simulation& sim) {
        const std::shared_ptr<SimSnapshot>& slot = free_slot();
        // use_count() orders nothing; dropping a reference does, and so puts the last reader before our writes.
        SnapshotPtr{slot}.reset();
        simulation::write_snapshot(sim, *slot);
        return slot;
    }

private:
    const std::shared_ptr<SimSnapshot>& free_slot() {
        for (const auto& slot : slots_)
            if (slot.use_count() == 1) return slot;
        return slots_.emplace_back(std::make_shared<SimSnapshot>());
    }

    std::vector<std::shared_ptr<SimSnapshot>> slots_;
};

class Worker {
public:
    Worker(Simulation world, Exchange& exchange, savegame::SaveThread& writer)
        : sim_(std::move(world)), exchange_(exchange), writer_(writer), tick0_(sim_.tick) {}

    void run() {
        for (Control control = receive(); !control.stop; control = receive()) {
            if (!control.pause_started) advance(control);
            std::this_thread::sleep_for(control.pause_started ? SLEEP_PAUSED : SLEEP_RUNNING);
        }
    }

private:
    // Under one lock, so that a horizon is never seen before the commands that were sent ahead of it.
    Control receive() {
        std::unique_lock lock(exchange_.mutex);
        const Control control = exchange_.control;
        std::vector<TimedCommand> commands = std::exchange(exchange_.commands, {});
        std::vector<PendingSave> saves = std::exchange(exchange_.saves, {});
        lock.unlock();
        schedule_.file(std::move(commands));
        for (PendingSave& pending : saves) save(std::move(pending));
        return control;
    }

    // Orders that wait for their tick would be lost, so they are given now.
    void save(PendingSave pending) {
        schedule_.apply_until(sim_, UINT64_MAX);
        SaveGame game = simulation::to_save_game(sim_);
        game.name = std::move(pending.request.name);
        game.saved_at = savegame::seconds_since_1970();
        game.camera = {pending.request.focus, pending.request.altitude_m};
        writer_.push({pending.request.slot, std::move(game), std::move(pending.outcome)});
    }

    void advance(const Control& control) {
        const u32 steps = control.match_start ? follow_match_clock(control) : follow_real_time(control);
        sample_step_rate(steps);
        if (steps > 0) publish();
    }

    u32 follow_real_time(const Control& control) {
        last_step_ = Clock::now();
        if (control.horizon != NO_HORIZON) return 0;
        follow_spec_editor();
        const u64 target = tick0_ + ticks_in(last_step_ - started_ - control.paused_total);
        u32 steps = 0;
        for (; steps < CATCH_UP_TICKS && sim_.tick < target; ++steps) step();
        return steps;
    }

    u32 follow_match_clock(const Control& control) {
        const auto now = Clock::now();
        const u64 lag = saturating_sub(lock_step_target(now - *control.match_start, control.horizon), sim_.tick);
        if (lag == 0 || now - last_step_ < lock_step_pace(lag)) return 0;
        last_step_ = now;
        step();
        return 1;
    }

    // Never in a network match, where the other machine knows nothing of the edits.
    void follow_spec_editor() {
        if (sim_.specs->generation != objects::spec_generation()) sim_.specs = objects::current_specs();
    }

    void step() {
        schedule_.apply_until(sim_, sim_.tick);
        if (!sim_.config.scale_freeze) simulation::step(sim_);
    }

    void sample_step_rate(u32 steps) {
        rate_count_ += steps;
        const auto now = Clock::now();
        const f32 seconds = std::chrono::duration<f32>(now - rate_window_start_).count();
        if (seconds < 1) return;
        sim_.tick_timing.ticks_per_second = static_cast<f32>(std::exchange(rate_count_, 0)) / seconds;
        rate_window_start_ = now;
    }

    void publish() {
        const auto begun = Clock::now();
        SnapshotPtr snapshot = pool_.snapshot_of(sim_);
        sim_.tick_timing.snapshot_ms = simulation::milliseconds(Clock::now() - begun);
        const std::lock_guard lock(exchange_.mutex);
        exchange_.snapshot.swap(snapshot);
    }

    Simulation sim_;
    Exchange& exchange_;
    savegame::SaveThread& writer_;
    CommandSchedule schedule_;
    SnapshotPool pool_;
    u64 tick0_;
    Clock::time_point started_ = Clock::now();
    Clock::time_point last_step_ = started_;
    Clock::time_point rate_window_start_ = started_;
    u32 rate_count_ = 0;
};

} // namespace

void run(Simulation world, Exchange& exchange, savegame::SaveThread& writer) {
    Worker(std::move(world), exchange, writer).run();
}

} // namespace vantrel::sim_thread
