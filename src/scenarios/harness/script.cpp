#include "scenarios/harness/script.h"

#include "app/app.h"
#include "base/scalar.h"
#include "scenarios/harness/context.h"

namespace vantrel::scenario {
namespace {

// Awaiting this gives a script its context without letting the frame go on.
struct OwnContext {
    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> script) {
        context = script.promise().context;
        return false;
    }
    Context* await_resume() const { return context; }

    Context* context = nullptr;
};

} // namespace

bool Wait::park(Context& context, std::coroutine_handle<> script) const {
    if (seconds <= 0 && frames == 0 && hook.value_or(context.hook_) == context.hook_) return false;
    context.hook_ = hook.value_or(context.hook_);
    context.parked_ = {script, context.played_s_ + seconds, context.frame_ + frames};
    return true;
}

Limit ticks(u64 count) {
    Limit limit(INF);
    limit.ticks = count;
    return limit;
}

Reason::Reason(std::string fixed) : text([fixed = std::move(fixed)] { return fixed; }) {}

Task<bool> comes_true(Condition holds, Limit limit) {
    const Context* s = co_await OwnContext();
    const f64 begun_s = s->played_s();
    const u64 begun_tick = s->tick();
    while (!holds()) {
        if (s->played_s() - begun_s > limit.seconds || saturating_sub(s->tick(), begun_tick) >= limit.ticks)
            co_return false;
        co_await frames(1);
    }
    co_return true;
}

Script until(Condition holds) {
    while (!holds()) co_await frames(1);
}

Script until(Condition holds, Limit limit, Reason failure) {
    Context* s = co_await OwnContext();
    const bool held = co_await comes_true(std::move(holds), limit);
    if (!held) s->fail("{}", failure.text());
}

Script world_ticks(u64 count) {
    const Context* s = co_await OwnContext();
    for (const u64 end = s->tick() + count; s->tick() < end;) co_await frames(1);
}

Script picture_written() {
    const Context* s = co_await OwnContext();
    while (s->app.screenshot) co_await frames(1);
}

} // namespace vantrel::scenario
