// Runs that only measure, and end the program with one line of figures.
//   QORV_PERFTEST   what the simulation costs while five thousand robots march through the enemy's base
//   QORV_AUTOPLAY   the frame rate over two armies, while the camera pans and zooms; QORV_BENCH makes them fight
//   QORV_PERFSTAND  what a frame costs while nothing moves; other switches build the scene

#include "app/app.h"
#include "app/world/world.h"
#include "base/env.h"
#include "base/log.h"
#include "runner/worker/sim_thread.h"
#include "scenarios/harness/steps.h"
#include "scenarios/march.h"

#include <algorithm>
#include <numeric>

namespace vantrel::scenario {
namespace {

struct Series {
    void add(f64 value) {
        least = count == 0 ? value : min(least, value);
        most = max(most, value);
        sum += value;
        ++count;
    }
    f64 mean() const { return sum / max(count, 1u); }

    f64 least = 0, most = 0, sum = 0;
    u32 count = 0;
};

// Gives the frame's whole length, where its dt stops at a tenth of a second and would flatter a slow machine.
Task<f64> next_frame_s(Context& s) {
    const f64 begun_s = s.since_start_s();
    co_await frames(1);
    co_return s.since_start_s() - begun_s;
}

[[noreturn]] void end_with_figures(Context& s, const std::string& line) {
    log::info("qorv", "{}", line);
    s.end(Verdict::Ok, line);
}

void print_second(const Context& s, int second) {
    const TickTiming& time = s.snapshot().tick_timing;
    const TickCounters& work = s.snapshot().tick_counters;
    s.say("PERF t={:>3}с wfps={:>4.0f} tps={:>5.1f} шаг={:>6.2f}мс макс={:>6.2f} сним={:>5.2f} | роли={:.2f} "
          "якорь={:.2f} движ={:.2f} разд={:.2f} проч={:.2f} | марш={} лос={}/{}к авойд={}к кламп={}к сосед={}к",
          second, s.app.clock.rate_average, time.ticks_per_second, time.tick_ms, time.tick_ms_peak, time.snapshot_ms,
          time.phase_ms[0], time.phase_ms[1], time.phase_ms[2], time.phase_ms[3], time.rest_ms, work.moving_units,
          work.route_checks, work.route_obstacle_tests / 1000, work.steer_obstacle_tests / 1000,
          work.pushout_obstacle_tests / 1000, work.separation_neighbours / 1000);
}

void send_everyone_east(Context& s, f64 angle) {
    cmd::RobotList everyone;
    for (u32 unit = 0; unit < s.snapshot().unit_pos.size(); ++unit) everyone.push_back(unit);
    s.push(cmd::Select{std::move(everyone)});
    s.push(cmd::Move{great_circle_step(s.camera_focus(), tangent_basis(s.camera_focus()).first, angle)});
}

// The frame's own sums begin anew once a second, so the frame in which they do is left out.
struct StageMeans {
    void note_frame(const FrameStats& stats) {
        if (stats.frames > 0) {
            snapshot.add(stats.stages.snapshot - seen.snapshot);
            drawing.add(stats.stages.drawing - seen.drawing);
            present.add(stats.stages.present - seen.present);
        }
        seen = stats.stages;
    }

    StageTimes seen;
    Series snapshot{}, drawing{}, present{};
};

} // namespace

Script march_cost(Context& s) {
    constexpr f64 FROM_BASE_M = 500;
    constexpr int SETTLING_S = 2, MARCH_S = 32;
    co_await seconds(0.5);
    s.say("PERFTEST: Play через шину");
    co_await start_game(s);
    const std::optional<DVec3> base = s.app.world->opponent_start;
    if (!base) s.fail("вражеской базы нет (QORV_NOENEMY выключи)");
    s.look_at(point_beside(*base, -FROM_BASE_M, 0), 700);
    s.say("PERFTEST: камера в 500 м от вражеской базы (высота 700 м), через шину");
    if (s.app.ui.hud_collapsed) s.say("PERFTEST: разворачиваю debug-блок HUD");
    co_await raise_army(s, 5);

    const std::vector<u32> army = live_units(s);
    s.push(cmd::Select{cmd::RobotList(army.begin(), army.end())});
    s.push(cmd::Move{point_beside(*base, FROM_BASE_M, 0)});
    s.say("PERFTEST: {} вантрел выделено, Move ЧЕРЕЗ базу (цель в 500 м за ней)", army.size());

    Series rate, tick_ms, snapshot_ms;
    for (int second = 1; second <= MARCH_S; ++second) {
        co_await seconds(1);
        print_second(s, second);
        if (second <= SETTLING_S) continue;
        const TickTiming& time = s.snapshot().tick_timing;
        rate.add(time.ticks_per_second);
        tick_ms.add(time.tick_ms_peak);
        snapshot_ms.add(time.snapshot_ms);
    }
    s.end(Verdict::Ok, fmt::format("PERFTEST_RESULT tps_min={:.1f} tps_avg={:.1f} шаг_макс={:.2f}мс сним_макс={:.2f}мс "
                                   "wfps={:.0f} (5000 вантрел маршем через вражескую базу)",
                                   rate.least, rate.mean(), tick_ms.most, snapshot_ms.most, s.app.clock.rate_average));
}

Script restless_camera(Context& s) {
    constexpr f64 SETTLING_S = 3, MEASURED_S = 30, PAN_S = 1.2, ZOOM_S = 0.8, ZOOM_STEP = 0.14 * 0.22;
    co_await game_playing(s);
    s.push(cmd::CameraSetAltitude{2500});
    if (const auto far_degrees = env::number<f64>("QORV_TRAJFAR")) send_everyone_east(s, radians(*far_degrees));

    Series fps;
    const f64 begun_s = s.since_start_s();
    f64 pan_begun_s = 0;
    s.push(cmd::CameraPanBegin{});
    for (f64 t = 0; t <= SETTLING_S + MEASURED_S; t = s.since_start_s() - begun_s) {
        if (t - pan_begun_s >= PAN_S) {
            s.push(cmd::CameraPanEnd{});
            s.push(cmd::CameraPanBegin{});
            pan_begun_s = t;
        }
        s.push(cmd::CameraPanDrag{{f32(0.5 * std::sin(3.1 * t)), f32(0.38 * std::sin(4.3 * t))}});
        s.push(cmd::CameraZoom{std::exp(int(t / ZOOM_S) % 2 == 0 ? -ZOOM_STEP : ZOOM_STEP)});
        const f64 frame_s = co_await next_frame_s(s);
        if (t > SETTLING_S && frame_s > 0.0001) fps.add(1 / frame_s);
    }
    end_with_figures(s, fmt::format("AUTOPLAY_RESULT min={:.0f} max={:.0f} avg={:.1f} frames={} "
                                    "(бой 1000x1000 + панорама + зум, {} c)",
                                    fps.least, fps.most, fps.mean(), fps.count, MEASURED_S));
}

Script frame_cost(Context& s) {
    const f64 altitude_m = env::number<f64>("QORV_PERFALT").value_or(175);
    const u32 warm_up = env::number<u32>("QORV_PERFWARM").value_or(600);
    const u32 count = max(env::number<u32>("QORV_PERFN").value_or(400), 1u);
    std::optional<f64>& time_of_day = s.app.switches.time_of_day;
    time_of_day = time_of_day.value_or(0.5);
    // A world gets its worker only during its first frame, and may start later than the stand.
    const auto freeze = s.watch(
        [&] {
            if (s.app.world && s.app.world->host.worker()) s.app.world->host.worker()->set_paused(true);
        },
        Hook::AfterLayout);
    s.say("PERFSTAND: sim заморожен, высота {:.0f} м, время суток {:.2f}; прогрев {} кадров, замер {}", altitude_m,
          *time_of_day, warm_up, count);
    for (u64 frame = 0; frame <= warm_up; ++frame) {
        if (frame > 0) co_await frames(1);
        s.push(cmd::CameraSetAltitude{altitude_m});
    }

    std::vector<f64> frame_ms;
    StageMeans stages{s.app.stats.stages};
    while (frame_ms.size() < count) {
        const f64 frame_s = co_await next_frame_s(s);
        frame_ms.push_back(1000 * frame_s);
        stages.note_frame(s.app.stats);
    }
    std::ranges::sort(frame_ms);
    const f64 median_ms = frame_ms[count / 2], mean_ms = std::reduce(frame_ms.begin(), frame_ms.end()) / count;
    // A frame is drawn into a target of our own, so there is never a wait for the window's.
    end_with_figures(s, fmt::format("PERFSTAND_RESULT тик={} высота={:.0f}м кадров={} медиана={:.2f}мс ({:.1f} FPS) "
                                    "среднее={:.2f}мс p95={:.2f}мс | снимок={:.2f} захват=0.00 отрисовка={:.2f} "
                                    "present={:.2f}",
                                    s.tick(), altitude_m, count, median_ms, 1000 / max(median_ms, 0.001), mean_ms,
                                    frame_ms[frame_ms.size() * 95 / 100], stages.snapshot.mean(), stages.drawing.mean(),
                                    stages.present.mean()));
}

} // namespace vantrel::scenario
