#pragma once

#include "base/types.h"

#include <concepts>
#include <coroutine>
#include <exception>
#include <functional>
#include <optional>
#include <string>
#include <utility>

// A scenario is a coroutine that runs on the main thread, inside the frame, and gives the frame back whenever it
// waits. It may await other scripts, which may return a value.
//
// g++ 12 miscompiles some uses of co_await. Keep to these rules:
// - co_await stands first in a statement or right of a plain `=`; never in a condition, a `?:`, `&&` or `||`;
// - a lambda written inside a co_await captures by reference only, and is no coroutine itself;
// - no braced value that owns memory (a string, a vector) is written inside a co_await: name it first.
namespace vantrel::scenario {

class Context;

// The places in a frame where a script can run, in their order. A script begins before the drain.
enum class Hook : u8 { BeforeDrain, AfterLayout, AfterPresent };

struct PromiseBase {
    struct BackToCaller : std::suspend_always {
        template <class Promise>
        std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> ended) noexcept {
            return ended.promise().caller;
        }
    };

    std::suspend_always initial_suspend() noexcept { return {}; }
    BackToCaller final_suspend() noexcept { return {}; }
    void unhandled_exception() { thrown = std::current_exception(); }

    Context* context = nullptr;
    std::coroutine_handle<> caller = std::noop_coroutine();
    std::exception_ptr thrown;
};

template <class T>
struct Returns : PromiseBase {
    void return_value(T given) { value = std::move(given); }
    T take() { return std::move(*value); }
    std::optional<T> value;
};

template <>
struct Returns<void> : PromiseBase {
    void return_void() {}
    void take() {}
};

// A script that gives a T. It does nothing until it is awaited.
template <class T>
class [[nodiscard]] Task {
public:
    struct promise_type : Returns<T> {
        Task get_return_object() { return Task(Handle::from_promise(*this)); }
    };
    using Handle = std::coroutine_handle<promise_type>;

    Task(Task&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
    ~Task() {
        if (handle_) handle_.destroy();
    }

    Handle handle() const { return handle_; }

    bool await_ready() const { return false; }
    template <class Promise>
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> caller) {
        handle_.promise().context = caller.promise().context;
        handle_.promise().caller = caller;
        return handle_;
    }
    T await_resume() {
        if (handle_.promise().thrown) std::rethrow_exception(handle_.promise().thrown);
        return handle_.promise().take();
    }

private:
    explicit Task(Handle handle) : handle_(handle) {}

    Handle handle_;
};

using Script = Task<void>;

struct [[nodiscard]] Wait {
    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> script) const {
        return park(*script.promise().context, script);
    }
    void await_resume() const {}

    // False when there is nothing to wait for.
    bool park(Context& context, std::coroutine_handle<> script) const;

    f64 seconds = 0;
    u64 frames = 0;
    std::optional<Hook> hook;
};

// Seconds are the frames' own, of which a long frame counts a tenth at most.
inline Wait seconds(f64 count) { return {.seconds = count}; }
inline Wait frames(u64 count) { return {.frames = count}; }
// Goes on at this place in the frame, and stays there for all later waits.
inline Wait at(Hook hook) { return {.hook = hook}; }

// How long a condition may take: a number of seconds, or ticks(n) of the world.
struct Limit {
    Limit(f64 count) : seconds(count) {}

    f64 seconds;
    u64 ticks = UINT64_MAX;
};
Limit ticks(u64 count);

// A text, or a lambda that makes it when the time is up.
struct Reason {
    Reason(const char* fixed) : Reason(std::string(fixed)) {}
    Reason(std::string fixed);
    template <std::invocable Make>
    Reason(Make make) : text(std::move(make)) {}

    std::function<std::string()> text;
};

// Each asks at once, and then in every frame.
using Condition = std::function<bool()>;
Script until(Condition holds);
Script until(Condition holds, Limit limit, Reason failure);
Task<bool> comes_true(Condition holds, Limit limit);

// The ticks of the world that is shown.
Script world_ticks(u64 count);

// Until the picture that was asked for is written. A picture that cannot be written fails the run.
Script picture_written();

} // namespace vantrel::scenario
