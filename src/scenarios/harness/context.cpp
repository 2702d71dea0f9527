#include "scenarios/harness/context.h"

#include "app/app.h"
#include "app/commands/drain.h"
#include "app/input/clicks.h"
#include "app/world/world.h"
#include "base/files.h"
#include "base/log.h"

#include <algorithm>
#include <cstdio>

namespace vantrel::scenario {

Context::Context(App& played, std::string_view own_tag, std::string switch_value, std::string own_folder)
    : app(played), tag(own_tag), value(std::move(switch_value)), folder(std::move(own_folder)),
      started_s_(app.clock.now_s) {}

void Context::push(Command command) { app.bus.push(std::move(command), origin); }
void Context::drain() { drain_bus(app); }
bool Context::press(UiButton button) { return ui_press(app, button); }

void Context::look_at(DVec3 focus, f64 altitude_m) {
    push(cmd::CameraFocus{focus});
    push(cmd::CameraSetAltitude{altitude_m});
}

StateReading Context::state() {
    std::optional<StateReading> read = read_state(ask(query::State{}).json);
    if (!read) fail("Query::State не разобран");
    return std::move(*read);
}

std::vector<UiElement> Context::ui_list() { return read_ui_list(ask(query::UiList{}).json); }
bool Context::is_on_screen(UiButton button) const { return app.menu.layout.find(button) != nullptr; }
bool Context::is_playing() const { return is_game_running(app); }

const SimSnapshot& Context::snapshot() const {
    static const SimSnapshot EMPTY{};
    return app.world ? *app.world->snapshot : EMPTY;
}

u64 Context::tick() const { return snapshot().tick; }
DVec3 Context::camera_focus() const { return app.view.camera.focus; }

f64 Context::unit_distance_to(DVec3 point, RobotIndex unit) {
    return unit.in(snapshot().unit_pos) ? distance_m(ask(query::UnitPose{unit}).normal, point) : -1;
}

bool Context::building_ready_near(DVec3 point) { return ask(query::BuildingNear{point, 4}).operational; }

usize Context::deposits_near_focus() const {
    const auto is_near = [this](const Deposit& deposit) { return distance_m(deposit.normal, camera_focus()) < 12'000; };
    return usize(std::ranges::count_if(snapshot().deposits, is_near));
}

f32 Context::dt() const { return app.clock.dt; }
f64 Context::since_start_s() const { return app.clock.now_s - started_s_; }

Context::Watch Context::watch(std::function<void()> look, Hook hook) { return {watchers_, {std::move(look), hook}}; }

std::string Context::shot(std::string_view file_name) {
    return last_shot_ = ask(query::Screenshot{fmt::format("{}/{}", folder, file_name)}).path;
}

std::string Context::numbered_shot(std::string_view name) { return shot(fmt::format("{:02}_{}.png", shots++, name)); }

void Context::print(const std::string& line) { log::print("{}", line); }

std::string Context::verdict_line(Verdict verdict, std::string_view details) const {
    constexpr std::string_view WORDS[] = {"OK", "FAIL", "NODATA"};
    return fmt::format("{}_RESULT {}: {}{}", tag, WORDS[usize(verdict)], details,
                       verdict == Verdict::Fail ? fail_suffix : "");
}

void Context::end_with(Verdict verdict, std::string_view details) { end(verdict, verdict_line(verdict, details)); }
void Context::end(Verdict verdict, std::string line) { throw Ending{verdict, std::move(line)}; }

void Context::report(Verdict verdict, const std::string& line) {
    owes_verdict = false;
    if (worst_ != Verdict::Fail && verdict != Verdict::Ok) worst_ = verdict;
    if (line.empty()) return;
    if (verdict == Verdict::Ok ? ok_to_stdout : fail_to_stdout) {
        std::puts(line.c_str());
        std::fflush(stdout);
    } else {
        print(line);
    }

    if (result_file.empty()) return;
    const std::filesystem::path place = files::path_from_utf8(folder);
    std::error_code ignored; // the write says what is wrong
    std::filesystem::create_directories(place, ignored);
    if (const Status written = files::write_text(place / files::path_from_utf8(result_file), line + '\n'); !written) {
        print(verdict_line(Verdict::Fail, "файл итога не записан: " + to_string(written.error())));
        worst_ = Verdict::Fail;
    }
}

Script game_playing(Context& s) {
    while (!s.is_playing()) co_await frames(1);
}

Script start_game(Context& s) {
    if (!s.app.world) s.push(cmd::UiPress{UiButton::MenuPlay});
    co_await game_playing(s);
}

} // namespace vantrel::scenario
