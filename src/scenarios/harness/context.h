#pragma once

#include "app/commands/queries.h"
#include "bus/command.h"
#include "bus/ui_button.h"
#include "scenarios/harness/readings.h"
#include "scenarios/harness/script.h"

#include <fmt/core.h>
#include <list>
#include <memory>
#include <string_view>

namespace vantrel {
struct SimSnapshot;
}

namespace vantrel::scenario {

struct TestColony;

// Each is the program's exit status.
enum class Verdict : u8 { Ok = 0, Fail = 1, NoData = 2 };

// A script's hands and eyes: it acts as a player does, through the bus, and sees through queries. This is the one
// header that a script needs.
class Context {
public:
    Context(App& played, std::string_view own_tag, std::string switch_value, std::string own_folder);

    // Acting
    void push(Command command); // for the next drain
    void drain();
    bool press(UiButton button);               // a click on its middle, drained at once; false when it is not on screen
    void look_at(DVec3 focus, f64 altitude_m); // pushed, not drained

    // Seeing
    template <class Query>
    auto ask(const Query& asked) {
        return answer_query(app, asked);
    }
    StateReading state();
    std::vector<UiElement> ui_list();
    bool is_on_screen(UiButton button) const;
    bool is_playing() const;             // there is a world, and no menu holds it up
    const SimSnapshot& snapshot() const; // the one that is shown; an empty one without a world
    u64 tick() const;
    DVec3 camera_focus() const;
    f64 unit_distance_to(DVec3 point, RobotIndex unit); // in metres; -1 when there is no such robot
    bool building_ready_near(DVec3 point);
    usize deposits_near_focus() const;

    // Time
    f32 dt() const;
    f64 played_s() const { return played_s_; } // the sum of all dt
    f64 since_start_s() const;                 // with long frames at their full length

    // Calls `look` once in every frame, whatever the script is waiting for, as long as the result is kept.
    class Watch;
    [[nodiscard]] Watch watch(std::function<void()> look, Hook hook = Hook::BeforeDrain);

    // Pictures of this frame, in the scenario's folder. Both give the path. A frame takes one picture only, the last
    // that was asked for: see picture_written().
    std::string shot(std::string_view file_name);
    std::string numbered_shot(std::string_view name); // "02_name.png"

    // Lines on standard error, as they are given.
    template <class... Args>
    void say(fmt::format_string<Args...> format, Args&&... arguments) const {
        print(fmt::vformat(format, fmt::make_format_args(arguments...)));
    }

    // These print "TAG_RESULT OK: ..." and its like, and end the script and the program, from any depth of calls.
    template <class... Args>
    [[noreturn]] void pass(fmt::format_string<Args...> format, Args&&... arguments) {
        end_with(Verdict::Ok, fmt::vformat(format, fmt::make_format_args(arguments...)));
    }
    template <class... Args>
    [[noreturn]] void fail(fmt::format_string<Args...> format, Args&&... arguments) {
        end_with(Verdict::Fail, fmt::vformat(format, fmt::make_format_args(arguments...)));
    }
    template <class... Args>
    [[noreturn]] void nodata(fmt::format_string<Args...> format, Args&&... arguments) {
        end_with(Verdict::NoData, fmt::vformat(format, fmt::make_format_args(arguments...)));
    }
    // For a verdict line of another form, given whole; an empty one prints nothing. After report() all goes on.
    [[noreturn]] void end(Verdict verdict, std::string line = {});
    void report(Verdict verdict, const std::string& line);

    App& app; // for what no query tells
    std::string tag;
    const std::string value; // of the scenario's switch
    std::string folder;
    std::shared_ptr<const TestColony> colony; // of the present world, if a seed has ordered one
    CommandOrigin origin{CommandOrigin::System};
    u32 shots = 0;           // the next numbered one
    std::string fail_suffix; // ends every FAIL line
    std::string result_file; // in the folder; takes the verdict line too
    bool ok_to_stdout = false, fail_to_stdout = false;
    bool owes_verdict = true; // a script that only watches, without end, clears this

private:
    friend struct Wait;
    friend class Runner;

    struct Ending {
        Verdict verdict;
        std::string line;
    };
    struct Parked {
        std::coroutine_handle<> script;
        f64 until_s = 0;
        u64 until_frame = 0;
    };
    struct Watcher {
        std::function<void()> look;
        Hook hook;
    };

    static void print(const std::string& line);
    std::string verdict_line(Verdict verdict, std::string_view details) const;
    [[noreturn]] void end_with(Verdict verdict, std::string_view details);

    f64 started_s_;
    f64 played_s_ = 0;
    u64 frame_ = 0;
    Hook hook_ = Hook::BeforeDrain;
    Parked parked_;
    std::list<Watcher> watchers_;
    std::string last_shot_;
    Verdict worst_ = Verdict::Ok;
};

class Context::Watch {
public:
    Watch(std::list<Watcher>& all, Watcher own) : all_(all), own_(all.insert(all.end(), std::move(own))) {}
    Watch(const Watch&) = delete;
    ~Watch() { all_.erase(own_); }

private:
    std::list<Watcher>& all_;
    std::list<Watcher>::iterator own_;
};

// Until a game is being played; the second presses Play for it, unless there is a world already.
Script game_playing(Context& s);
Script start_game(Context& s);

} // namespace vantrel::scenario
