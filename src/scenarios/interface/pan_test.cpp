// QORV_PANTEST drags the map sixty times, from different places, in different directions and by different amounts.
// It fails when the camera jumps within one frame, or when all the drags together hardly move it.
#include "app/app.h"
#include "base/env.h"
#include "base/text.h"
#include "runner/start/world_switches.h"
#include "scenarios/harness/steps.h"

namespace vantrel::scenario {
namespace {

constexpr u32 GESTURES = 60, FRAMES_PER_GESTURE = 16, SETTLING_FRAMES = 59;
constexpr f32 AMPLITUDES[] = {0.01f, 0.05f, 0.15f};
constexpr Vec2 DIRECTIONS[] = {{1, 0}, {-1, 0.4f}, {0, -1}, {0.6f, 0.8f}};
constexpr f64 REPORTED_JUMP_M = 500;

// The latitude first, unlike in QORV_FOCUS.
std::optional<DVec3> place_to_pan_at() {
    const std::string value = env::get("QORV_PANAT").value_or("");
    const auto words = text::split(value, ',');
    if (words.size() != 2) return {};
    const auto latitude = text::parse<f64>(text::trim(words[0])), longitude = text::parse<f64>(text::trim(words[1]));
    if (!latitude || !longitude || !std::isfinite(*latitude + *longitude)) return {};
    return from_lon_lat(radians(*longitude), radians(*latitude));
}

struct Gesture {
    explicit Gesture(u32 number)
        : amplitude(AMPLITUDES[number % 3]),
          direction(DIRECTIONS[number / 3 % 4]), start{-0.6f + 0.3f * f32(number % 5),
                                                       -0.6f + 0.3f * f32(number / 5 % 4)} {}

    f32 amplitude;
    Vec2 direction, start;
};

void play_frame(Context& s, const Gesture& gesture, u32 frame, DVec3 place) {
    const auto by_mouse = [&](Command command) { s.app.bus.push(std::move(command), {CommandOrigin::Pc}); };
    if (frame == 0) {
        s.push(cmd::CameraFocus{place});
        by_mouse(cmd::CameraPanBegin{gesture.start});
    } else if (frame <= 12 && frame % 2 == 0) {
        by_mouse(cmd::CameraPanDrag{gesture.start + gesture.direction * (f32(frame / 2) * gesture.amplitude)});
    } else if (frame == 13) {
        by_mouse(cmd::CameraPanEnd{});
    }
    s.drain();
}

} // namespace

Script pan_test(Context& s) {
    // FPTEST needs the camera for itself, and its verdict ends the run.
    if (env::is_set("QORV_FPTEST")) co_return;
    const DVec3 usual = env::is_set("QORV_FOCUS") ? simulation::params_from_env(true).focus
                                                  : from_lon_lat(radians(19.92343), radians(15.05622));
    const DVec3 place = place_to_pan_at().value_or(usual);
    const f64 altitude_m = max(env::number<f64>("QORV_ALT").value_or(326), 5.0);
    co_await start_game(s);
    co_await until([&] { return s.app.view.mode == ViewMode::Orbit; });
    s.look_at(place, altitude_m);
    co_await frames(SETTLING_FRAMES);

    f64 worst_m = 0, total_m = 0;
    for (u32 count = 0; count < GESTURES * FRAMES_PER_GESTURE; ++count) {
        const u32 number = count / FRAMES_PER_GESTURE, frame = count % FRAMES_PER_GESTURE;
        const Gesture gesture(number);
        const DVec3 before = s.camera_focus();
        play_frame(s, gesture, frame, place);
        const f64 step_m = distance_m(before, s.camera_focus());
        if (frame != 0) total_m += step_m;
        if (step_m > max(worst_m, REPORTED_JUMP_M))
            s.say("PANTEST: скачок {:.0f} м (заход {}, шаг {}, amp {}, dir ({},{}))", step_m, number, frame,
                  gesture.amplitude, gesture.direction.x, gesture.direction.y);
        worst_m = max(worst_m, step_m);
        co_await frames(1);
    }

    const f64 tear_m = 8 * altitude_m, alive_m = 3 * altitude_m;
    s.say(
        "PANTEST_RESULT worst_step={:.1f} м (порог срыва {:.1f} м); суммарный сдвиг {:.1f} м (порог живости {:.1f} м); "
        "ground {:.1f} alt {:.1f}",
        worst_m, tear_m, total_m, alive_m, s.app.view.camera.ground_m, s.app.view.camera.altitude_m);
    if (total_m < alive_m) s.end(Verdict::Fail, "PANTEST: ПАНОРАМА НЕ ДВИГАЕТ КАМЕРУ — жесты приняты, фокус на месте");
    s.end(worst_m > tear_m ? Verdict::Fail : Verdict::Ok);
}

} // namespace vantrel::scenario
