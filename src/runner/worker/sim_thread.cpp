#include "runner/worker/sim_thread.h"

#include "base/result.h"
#include "platform/platform.h"
#include "runner/worker/worker.h"
#include "vocabulary/constants.h"

#include <atomic>
#include <list>
#include <thread>

namespace vantrel {
namespace {

using sim_thread::Clock;
using sim_thread::Exchange;

void tell_to_stop(Exchange& exchange) {
    const std::lock_guard lock(exchange.mutex);
    exchange.control.stop = true;
}

void run(Simulation world, Exchange& exchange, savegame::SaveThread& writer) {
    sim_thread::Worker worker(std::move(world), exchange, &writer, Clock::now());
    while (const auto rest = worker.pass(Clock::now())) std::this_thread::sleep_for(*rest);
}

Clock::time_point instant_of(f64 seconds) {
    return Clock::time_point(std::chrono::round<Clock::duration>(std::chrono::duration<f64>(seconds)));
}

// Keeps each worker's thread until it has ended, so that no handle has to wait for one.
class Workers {
public:
    ~Workers() { finish(); }

    void finish() {
        const std::lock_guard lock(mutex_);
        for (const Entry& entry : entries_)
            if (const auto exchange = entry.exchange.lock()) tell_to_stop(*exchange);
        entries_.clear();
        writer_.reset();
    }

    void start(Simulation world, const std::shared_ptr<Exchange>& exchange) {
        const std::lock_guard lock(mutex_);
        entries_.remove_if([](const Entry& entry) { return entry.ended.load(); });
        if (!writer_) writer_.emplace();
        Entry& entry = entries_.emplace_back();
        entry.exchange = exchange;
        entry.thread = std::jthread([this, &entry, exchange, world = std::move(world)]() mutable {
            platform::name_this_thread("vantrel-sim");
            run(std::move(world), *exchange, *writer_);
            entry.ended = true;
        });
    }

private:
    struct Entry {
        std::weak_ptr<Exchange> exchange; // its last snapshot holds the whole terrain
        std::atomic<bool> ended = false;
        std::jthread thread;
    };

    std::optional<savegame::SaveThread> writer_; // outlives the workers, whose last saves it writes
    std::mutex mutex_;
    std::list<Entry> entries_;
};

Workers& workers() {
    static Workers all;
    return all;
}

} // namespace

void sim_thread::finish_all() { workers().finish(); }

SimThread::SimThread(Simulation world, u64 horizon) : exchange_(std::make_shared<Exchange>()) {
    exchange_->snapshot = simulation::snapshot(world);
    exchange_->control.horizon = horizon;
    try {
        workers().start(std::move(world), exchange_);
    } catch (const std::system_error&) {
        fatal("не удалось запустить поток симуляции");
    }
}

SimThread::SimThread(Simulation world, Stepped stepped, u64 horizon)
    : exchange_(std::make_shared<Exchange>()), stepped_now_(instant_of(stepped.now_s)) {
    exchange_->snapshot = simulation::snapshot(world);
    exchange_->control.horizon = horizon;
    // Ticks fall due midway between frames that are a tick apart, so that no rounding gives one frame two of them.
    const Clock::time_point begun = instant_of(stepped.now_s - TICK_DT / 2);
    stepped_ = std::make_unique<sim_thread::Worker>(std::move(world), *exchange_, nullptr, begun);
}

SimThread::~SimThread() {
    tell_to_stop(*exchange_);
    if (stepped_) stepped_->pass(stepped_now_); // for the saves that wait
}

Clock::time_point SimThread::now() const { return stepped_ ? stepped_now_ : Clock::now(); }

void SimThread::advance_to(f64 now_s) {
    if (!stepped_) return;
    const Clock::time_point end = std::max(instant_of(now_s), stepped_now_);
    u64 tick = stepped_->world().tick;
    while (const auto rest = stepped_->pass(stepped_now_)) {
        if (after_step && stepped_->world().tick != tick) after_step(stepped_->world());
        tick = stepped_->world().tick;
        if (stepped_now_ == end) break;
        stepped_now_ = std::min(stepped_now_ + *rest, end);
    }
}

const Simulation* SimThread::stepped_world() const { return stepped_ ? &stepped_->world() : nullptr; }

SnapshotPtr SimThread::snapshot() const {
    const std::lock_guard lock(exchange_->mutex);
    return exchange_->snapshot;
}

void SimThread::send_commands(std::vector<TimedCommand> batch) {
    const std::lock_guard lock(exchange_->mutex);
    std::move(batch.begin(), batch.end(), std::back_inserter(exchange_->commands));
}

std::future<SaveOutcome> SimThread::request_save(SaveRequest request) {
    const std::lock_guard lock(exchange_->mutex);
    return exchange_->saves.emplace_back(sim_thread::PendingSave{std::move(request)}).outcome.get_future();
}

void SimThread::set_paused(bool paused) {
    const std::lock_guard lock(exchange_->mutex);
    auto& control = exchange_->control;
    if (paused == control.pause_started.has_value()) return;
    if (paused)
        control.pause_started = now();
    else
        control.paused_total += now() - *std::exchange(control.pause_started, std::nullopt);
}

void SimThread::start_clock(Clock::time_point match_start) {
    const std::lock_guard lock(exchange_->mutex);
    exchange_->control.match_start = match_start;
}

void SimThread::set_horizon(u64 tick) {
    const std::lock_guard lock(exchange_->mutex);
    exchange_->control.horizon = tick;
}

} // namespace vantrel
