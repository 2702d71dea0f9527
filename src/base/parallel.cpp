#include "base/parallel.h"

#include "base/scalar.h"
#include "platform/platform.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

namespace vantrel {
namespace {

#ifdef __SANITIZE_THREAD__
// The sanitizer remembers four readers of a place. With a fifth they push each other out, and a loop takes ten times as
// long.
constexpr usize MAX_THREADS = 4;
#else
constexpr usize MAX_THREADS = 16;
#endif
std::atomic<usize> thread_limit = 0;

struct Loop {
    usize count = 0, grain = 1;
    const void* body = nullptr;
    void (*call)(const void*, usize, usize) = nullptr;
    usize helpers_wanted = 0;
    std::atomic<usize> helpers_busy = 0; // changes under the pool's mutex
    std::atomic<usize> next = 0;
};

void take_chunks(Loop& loop) {
    for (usize begin; (begin = loop.next.fetch_add(loop.grain)) < loop.count;)
        loop.call(loop.body, begin, min(begin + loop.grain, loop.count));
}

// Falling asleep and being woken costs more than most waits between the loops of one tick.
template <class Ready>
void linger_until(const Ready& ready) {
    const auto give_up = std::chrono::steady_clock::now() + std::chrono::microseconds(100);
    while (!ready() && std::chrono::steady_clock::now() < give_up) std::this_thread::yield();
}

class Pool {
public:
    Pool() {
        const usize threads = clamp<usize>(std::thread::hardware_concurrency(), 1, MAX_THREADS);
        open_.reserve(MAX_THREADS);
        for (usize i = 1; i < threads; ++i) std::thread([this] { serve(); }).detach();
    }

    void run(Loop& loop) {
        std::unique_lock lock(mutex_);
        open_.push_back(&loop);
        lock.unlock();
        ++opened_count_;
        opened_.notify_all();
        take_chunks(loop);
        linger_until([&] { return loop.helpers_busy == 0; });
        lock.lock();
        std::erase(open_, &loop);
        left_.wait(lock, [&] { return loop.helpers_busy == 0; });
    }

private:
    [[noreturn]] void serve() {
        platform::name_this_thread("vantrel-pool");
        std::unique_lock lock(mutex_);
        while (true) {
            if (open_.empty()) {
                const u64 seen = opened_count_;
                lock.unlock();
                linger_until([&] { return opened_count_ != seen; });
                lock.lock();
            }
            opened_.wait(lock, [&] { return !open_.empty(); });
            Loop& loop = *open_.back();
            if (++loop.helpers_busy == loop.helpers_wanted) open_.pop_back();
            lock.unlock();
            take_chunks(loop);
            lock.lock();
            std::erase(open_, &loop);
            if (--loop.helpers_busy == 0) left_.notify_all();
        }
    }

    std::mutex mutex_;
    std::condition_variable opened_, left_;
    std::vector<Loop*> open_;
    std::atomic<u64> opened_count_ = 0;
};

} // namespace

void set_thread_limit(usize threads) { thread_limit = threads; }

void run_in_chunks(usize count, usize grain, const void* body, void (*call)(const void*, usize, usize)) {
    const usize limit = thread_limit;
    Loop loop{count, grain, body, call, (limit == 0 ? MAX_THREADS : limit) - 1};
    if (count <= grain || loop.helpers_wanted == 0) return take_chunks(loop);
    // Never destroyed: a worker may still be in a loop while the program ends.
    static Pool& pool = *new Pool;
    pool.run(loop);
}

} // namespace vantrel
