#include "scenarios/harness/runner.h"

#include "app/app.h"
#include "base/env.h"
#include "base/log.h"
#include "runner/start/world_setup.h"
#include "scenarios/harness/context.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

constexpr f64 ROUNDING_S = 1e-6; // thirty thirtieths are a second

} // namespace

struct Runner::Running {
    Running(App& app, const Chosen& chosen) : row(*chosen.row), context(app, row.tag, chosen.value, chosen.folder) {
        context.owes_verdict = row.script != nullptr;
        if (!row.script) return;
        script.emplace(row.script(context));
        script->handle().promise().context = &context;
        context.parked_.script = script->handle();
    }

    // A verdict arrives as an exception, so that a script can give it from any depth.
    template <class Work>
    void attempt(const Work& work) {
        try {
            work();
        } catch (const Context::Ending& given) {
            if (!ended) end(given);
        } catch (const std::exception& error) {
            fail(error.what());
        }
    }

    // The script is kept, for it may be running: its own press can start the world whose seed fails.
    void end(Context::Ending given) {
        ended = true;
        ending = std::move(given);
    }

    void fail(std::string_view reason) { end({Verdict::Fail, context.verdict_line(Verdict::Fail, reason)}); }

    const Row& row;
    Context context;
    std::optional<Script> script;
    bool ended = false;
    std::optional<Context::Ending> ending; // not announced yet
};

std::vector<Chosen> chosen_by_env() {
    std::vector<Chosen> chosen;
    for (const Row& row : table()) {
        const auto value = env::get(row.switch_name);
        if (!value) continue;
        const std::string folder = row.folder_switch ? env::get(row.folder_switch).value_or("") : "";
        chosen.push_back({&row, *value, folder.empty() ? "works/" + std::string(row.folder) : folder});
    }
    return chosen;
}

Runner::Runner(App& app, std::span<const Chosen> chosen) : app_(app), intro_forced_(env::is_set("QORV_INTRO")) {
    if (chosen.empty()) return;
    for (const Chosen& one : chosen) running_.emplace_back(app, one);
    app.hooks.world_start = [this](WorldSetup& setup, StartedWorld& world) { seed(setup, world); };
    app.hooks.before_drain = [this](App&) { run(Hook::BeforeDrain); };
    app.hooks.after_layout = [this](App&) { run(Hook::AfterLayout); };
    app.hooks.after_present = [this](App&) { run(Hook::AfterPresent); };
}

Runner::~Runner() { app_.hooks = {}; }

std::optional<std::string_view> Runner::tag_with(Trait trait) const {
    for (const Running& running : running_)
        if (running.row.traits & trait) return running.row.tag;
    return std::nullopt;
}

int Runner::status() const {
    for (const Verdict verdict : {Verdict::Fail, Verdict::NoData})
        for (const Running& running : running_)
            if (running.context.worst_ == verdict) return int(verdict);
    return int(Verdict::Ok);
}

void Runner::call_time() {
    for (Running& running : running_)
        if (!running.ended && running.context.owes_verdict) running.fail("прогон окончен раньше вердикта");
    announce_endings();
}

void Runner::seed(WorldSetup& setup, StartedWorld& world) {
    if (tag_with(NO_OPPONENT) && setup.opponent != Opponent::ColonyMatch) setup.opponent = Opponent::None;
    if (tag_with(SCRIPTED_BASE) && setup.opponent == Opponent::ByGameMode) setup.opponent = Opponent::ScriptedBase;
    if (tag_with(NO_INTRO) && !intro_forced_ && !app_.screenshot) setup.intro = false;
    std::shared_ptr<const TestColony> colony; // the first to ask orders it for all
    for (Running& running : running_) {
        running.context.colony = colony;
        if (running.row.seed) running.attempt([&] { running.row.seed(running.context, setup, world); });
        colony = running.context.colony;
    }
    announce_endings();
}

void Runner::run(Hook hook) {
    if (hook == Hook::AfterPresent && !app_.display) pass_over_picture();
    fail_for_lost_picture();
    for (Running& running : running_)
        if (running.script && !running.ended) running.attempt([&] { step(running, hook); });
    // No OK is printed ahead of a picture that may yet fail.
    if (!app_.screenshot) announce_endings();
}

void Runner::step(Running& running, Hook hook) {
    Context& s = running.context;
    if (hook == Hook::BeforeDrain) {
        ++s.frame_;
        s.played_s_ += s.dt();
    }
    for (const Context::Watcher& watcher : s.watchers_)
        if (watcher.hook == hook) watcher.look();
    if (hook != s.hook_ || s.frame_ < s.parked_.until_frame || s.played_s_ + ROUNDING_S < s.parked_.until_s) return;

    s.parked_.script.resume();
    if (!running.script->handle().done()) return;
    running.script->await_resume();
    running.script.reset();
    s.owes_verdict = false;
}

// The story goes on as if it were written.
void Runner::pass_over_picture() {
    if (!app_.screenshot) return;
    app_.screenshot.reset();
    if (!std::exchange(told_of_no_pictures_, true)) log::print("No pictures are written: there is no window.");
}

void Runner::fail_for_lost_picture() {
    const std::optional<std::string> path = std::exchange(app_.lost_picture, std::nullopt);
    if (!path) return;
    const auto asker = std::ranges::find_if(running_, [&](const Running& r) { return r.context.last_shot_ == *path; });
    (asker == running_.end() ? running_.front() : *asker).fail("кадр не записан: " + *path);
}

void Runner::announce_endings() {
    for (Running& running : running_) {
        if (!running.ending) continue;
        running.context.report(running.ending->verdict, running.ending->line);
        running.ending.reset();
        app_.exit_status = status();
    }
}

} // namespace vantrel::scenario
