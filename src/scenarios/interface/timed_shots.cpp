// QORV_F12TEST presses the screenshot key once, after QORV_F12AT seconds. QORV_F12_EVERY=n presses it every n seconds.
#include "app/app.h"
#include "base/env.h"
#include "base/text.h"
#include "scenarios/harness/context.h"

namespace vantrel::scenario {
namespace {

constexpr f64 FIRST_SHOT_S = 5;

// Another script's picture of this frame goes first.
Script press_screenshot_key(Context& s) {
    co_await until([&] { return !s.app.screenshot; });
    s.app.screenshot.emplace();
}

} // namespace

Script timed_shot(Context& s) {
    s.owes_verdict = false;
    const f64 at_s = env::number<f64>("QORV_F12AT").value_or(FIRST_SHOT_S);
    co_await at(Hook::AfterLayout);
    co_await until([&] { return s.since_start_s() > at_s; });
    co_await press_screenshot_key(s);
}

Script periodic_shots(Context& s) {
    s.owes_verdict = false;
    const f64 period_s = text::parse<f64>(s.value).value_or(0);
    const auto period = [&] { return saturate_cast<u32>(s.since_start_s() / period_s); };
    co_await at(Hook::AfterLayout);
    for (u32 last = 0; period_s >= 1; last = period()) {
        co_await until([&] { return period() > last && s.since_start_s() > FIRST_SHOT_S; });
        co_await press_screenshot_key(s);
    }
}

} // namespace vantrel::scenario
