// QORV_SHADOWZOOM films a robot's shadow while the camera leaves it and comes back, and tells the camera's longest
// step.

#include "app/app.h"
#include "scenarios/harness/context.h"
#include "simulation/snapshot/snapshot.h"

namespace vantrel::scenario {
namespace {

Script rest(Context& s, std::string_view name) {
    co_await seconds(1.2);
    s.numbered_shot(name);
    co_await frames(1);
}

Script zoom(Context& s, f64 factor, std::string_view name) {
    constexpr f64 ZOOM_S = 1.6, BETWEEN_PICTURES_S = 0.25;
    constexpr u32 PICTURES = 4;
    const f64 begun_s = s.played_s();
    for (u32 taken = 0; s.played_s() - begun_s <= ZOOM_S;) {
        s.push(cmd::CameraZoom{factor});
        if (taken < PICTURES && s.played_s() - begun_s > (taken + 1) * BETWEEN_PICTURES_S) {
            s.numbered_shot(name);
            ++taken;
        }
        co_await frames(1);
    }
}

} // namespace

Script shadow_zoom(Context& s) {
    co_await seconds(0.5);
    co_await start_game(s);
    co_await seconds(1.5);
    const std::vector<DVec3>& robots = s.snapshot().unit_pos;
    s.look_at(robots.empty() ? s.camera_focus() : robots.front(), 60);
    co_await rest(s, "покой-низко");

    // Only from here on: the leap to the robot is no step of the zoom.
    f64 longest_step_m = 0;
    DVec3 last_eye = s.app.view.camera.eye();
    const auto watch = s.watch([&] {
        const DVec3 eye = s.app.view.camera.eye();
        longest_step_m = max(longest_step_m, length(eye - std::exchange(last_eye, eye)));
    });
    co_await zoom(s, 1.035, "отъезд");
    co_await rest(s, "покой-высоко");
    co_await zoom(s, 0.967, "наезд");
    co_await rest(s, "покой-итог");
    s.end(Verdict::Ok, fmt::format("SHADOWZOOM_RESULT кадров {} · самый быстрый шаг камеры {:.1f} м/кадр · папка {}",
                                   s.shots, longest_step_m, s.folder));
}

} // namespace vantrel::scenario
