#include "runner/worker/worker.h"

#include "base/clock.h"
#include "models/objects.h"
#include "savegame/slots.h"
#include "savegame/world/payload.h"
#include "simulation/step.h"
#include "simulation/world/fingerprint.h"

#include <utility>

namespace vantrel::sim_thread {
namespace {

using namespace std::chrono_literals;

constexpr auto SLEEP_RUNNING = 2ms;
constexpr auto SLEEP_PAUSED = 10ms;
constexpr u32 CATCH_UP_TICKS = 8; // per pass, so that snapshots keep coming while the world catches up
constexpr std::chrono::duration<f32> LONGEST_CATCH_UP{TICK_DT}; // for the same, where ticks take long
constexpr u64 HASH_EVERY_TICKS = 300;
constexpr u64 MOST_TICKS_OWED = TICKS_PER_SECOND;

} // namespace

Worker::Worker(Simulation world, Exchange& exchange, savegame::SaveThread* writer, Clock::time_point now)
    : sim_(std::move(world)), exchange_(exchange), writer_(writer), tick0_(sim_.tick), started_(now), last_step_(now),
      rate_window_start_(now) {}

std::optional<Clock::duration> Worker::pass(Clock::time_point now) {
    const Control control = receive();
    if (control.stop) return std::nullopt;
    if (control.pause_started) return SLEEP_PAUSED;
    const u32 steps = control.match_start ? follow_match_clock(control, now) : follow_real_time(control, now);
    sample_step_rate(steps, now);
    if (steps > 0) publish();
    return SLEEP_RUNNING;
}

// Under one lock, so that a horizon is never seen before the commands that were sent ahead of it.
Control Worker::receive() {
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
void Worker::save(PendingSave pending) {
    schedule_.apply_all(sim_);
    SaveGame game = simulation::to_save_game(sim_);
    game.name = std::move(pending.request.name);
    game.saved_at = savegame::seconds_since_1970();
    game.camera = {pending.request.focus, pending.request.altitude_m};
    savegame::SaveThread::Order order{pending.request.slot, std::move(game), std::move(pending.request.own_autosave),
                                      std::move(pending.outcome)};
    if (writer_)
        writer_->push(std::move(order));
    else
        savegame::SaveThread::write(std::move(order));
}

u32 Worker::follow_real_time(const Control& control, Clock::time_point now) {
    last_step_ = now;
    if (control.horizon != NO_HORIZON) return 0;
    // Never in a network match, where the other machine knows nothing of the spec editor.
    if (sim_.specs->generation != objects::spec_generation()) sim_.specs = objects::current_specs();
    // What the computer slept through, or was too slow for, is not played in a rush.
    const u64 due = tick0_ + ticks_in(now - started_ - control.paused_total) - forgiven_;
    const u64 target = min(due, sim_.tick + MOST_TICKS_OWED);
    forgiven_ += due - target;
    u32 steps = 0;
    while (steps < CATCH_UP_TICKS && sim_.tick < target) {
        step();
        ++steps;
        if (!is_stepped() && Clock::now() - now >= LONGEST_CATCH_UP) break;
    }
    return steps;
}

u32 Worker::follow_match_clock(const Control& control, Clock::time_point now) {
    const u64 lag = saturating_sub(lock_step_target(now - *control.match_start, control.horizon), sim_.tick);
    if (lag == 0 || now - last_step_ < lock_step_pace(lag)) return 0;
    last_step_ = now;
    step();
    if (sim_.tick % HASH_EVERY_TICKS == 0) last_hashed_ = {sim_.tick, simulation::world_hash(sim_)};
    return 1;
}

void Worker::step() {
    schedule_.apply_until(sim_, sim_.tick);
    sim_.profiling_clock_ms = steady_clock_ms;
    if (!sim_.config.scale_freeze) simulation::step(sim_);
}

void Worker::sample_step_rate(u32 steps, Clock::time_point now) {
    rate_count_ += steps;
    const f32 seconds = std::chrono::duration<f32>(now - rate_window_start_).count();
    if (seconds < 1) return;
    sim_.tick_timing.ticks_per_second = static_cast<f32>(std::exchange(rate_count_, 0)) / seconds;
    rate_window_start_ = now;
}

// One that may be written over, since no reader holds it any more. use_count() alone does not promise that the last
// reader's thread has also done with reading. Dropping a reference, as that reader did, does.
const std::shared_ptr<SimSnapshot>& Worker::unread_snapshot() {
    for (const auto& snapshot : snapshots_) {
        if (snapshot.use_count() != 1) continue;
        SnapshotPtr{snapshot}.reset();
        return snapshot;
    }
    return snapshots_.emplace_back(std::make_shared<SimSnapshot>());
}

void Worker::publish() {
    const f64 begun = steady_clock_ms();
    const std::shared_ptr<SimSnapshot>& unread = unread_snapshot();
    simulation::write_snapshot(sim_, *unread);
    unread->last_hashed = last_hashed_;
    sim_.tick_timing.snapshot_ms = static_cast<f32>(steady_clock_ms() - begun);
    SnapshotPtr snapshot = unread;
    const std::lock_guard lock(exchange_.mutex);
    exchange_.snapshot.swap(snapshot);
}

} // namespace vantrel::sim_thread
