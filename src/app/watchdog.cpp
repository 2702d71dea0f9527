#include "app/watchdog.h"

#include "base/log.h"
#include "platform/platform.h"
#include "runner/worker/sim_thread.h"

#include <cstdio>
#include <future>
#include <thread>

namespace vantrel {
namespace {

constexpr int WATCHDOG_STATUS = 2;

// The worker may be the very thing that hangs.
void let_saves_finish() {
    std::packaged_task<void()> finish(sim_thread::finish_all);
    const std::future<void> finished = finish.get_future();
    std::thread(std::move(finish)).detach();
    finished.wait_for(std::chrono::seconds(5));
}

void watch(u64 seconds) {
    platform::name_this_thread("watchdog");
    // More would overflow the clock.
    std::this_thread::sleep_for(std::chrono::seconds(std::min<u64>(seconds, UINT32_MAX)));
    log::print("WATCHDOG_EXIT: QORV_EXIT_AFTER={} с истёк — самозавершение", seconds);
    std::fflush(nullptr);
    let_saves_finish();
    std::_Exit(WATCHDOG_STATUS);
}

} // namespace

void spawn_exit_watchdog(u64 seconds) {
    try {
        std::thread(watch, seconds).detach();
    } catch (const std::system_error& error) {
        log::warn("qorv", "the watchdog did not start: {}", error.what());
    }
}

} // namespace vantrel
