#include "runner/worker/sim_thread.h"

#include "base/result.h"
#include "platform/platform.h"
#include "runner/worker/worker.h"
#include "simulation/world/simulation.h"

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

// Keeps each worker's thread until it has ended, so that no handle has to wait for one.
class Workers {
public:
    ~Workers() {
        for (const Entry& entry : entries_)
            if (const auto exchange = entry.exchange.lock()) tell_to_stop(*exchange);
    }

    void start(Simulation world, const std::shared_ptr<Exchange>& exchange) {
        const std::lock_guard lock(mutex_);
        entries_.remove_if([](const Entry& entry) { return entry.ended.load(); });
        Entry& entry = entries_.emplace_back();
        entry.exchange = exchange;
        entry.thread = std::jthread([this, &entry, exchange, world = std::move(world)]() mutable {
            platform::name_this_thread("vantrel-sim");
            sim_thread::run(std::move(world), *exchange, writer_);
            entry.ended = true;
        });
    }

private:
    struct Entry {
        std::weak_ptr<Exchange> exchange; // its last snapshot holds the whole terrain
        std::atomic<bool> ended = false;
        std::jthread thread;
    };

    savegame::SaveThread writer_; // outlives the workers, whose last saves it writes
    std::mutex mutex_;
    std::list<Entry> entries_;
};

} // namespace

SimThread::SimThread(Simulation world, u64 horizon) : exchange_(std::make_shared<Exchange>()) {
    exchange_->snapshot = simulation::snapshot(world);
    exchange_->control.horizon = horizon;
    static Workers workers;
    try {
        workers.start(std::move(world), exchange_);
    } catch (const std::system_error&) {
        fatal("не удалось запустить поток симуляции");
    }
}

SimThread::~SimThread() { tell_to_stop(*exchange_); }

SnapshotPtr SimThread::snapshot() const {
    const std::lock_guard lock(exchange_->mutex);
    return exchange_->snapshot;
}

void SimThread::send_commands(std::vector<TimedCommand> batch) {
    const std::lock_guard lock(exchange_->mutex);
    std::move(batch.begin(), batch.end(), std::back_inserter(exchange_->commands));
}

std::future<Status> SimThread::request_save(SaveRequest request) {
    const std::lock_guard lock(exchange_->mutex);
    return exchange_->saves.emplace_back(sim_thread::PendingSave{std::move(request)}).outcome.get_future();
}

void SimThread::set_paused(bool paused) {
    const std::lock_guard lock(exchange_->mutex);
    auto& control = exchange_->control;
    if (paused == control.pause_started.has_value()) return;
    if (paused)
        control.pause_started = Clock::now();
    else
        control.paused_total += Clock::now() - *std::exchange(control.pause_started, std::nullopt);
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
