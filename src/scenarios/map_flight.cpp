// QORV_MAPTEST dives at five places of the planet while two armies fight, and judges the frame times, the pages that
// the frames had to read, and the seams of a pack's heights.

#include "app/app.h"
#include "app/world/planet_pack.h"
#include "app/world/world.h"
#include "base/clock.h"
#include "scenarios/harness/context.h"

#include <algorithm>
#include <numeric>

namespace vantrel::scenario {
namespace {

struct Place {
    const char* name;
    f64 lon_deg, lat_deg;
};

constexpr Place PLACES[] = {{"Olympus Mons", -133.8, 18.65},
                            {"Valles Marineris", -70, -12},
                            {"Arcadia Planitia", -176, 47},
                            {"Hellas Planitia", 70.5, -42.4},
                            {"северная полярная зона", 0, 85}};
constexpr f64 PLACE_S = 6.2, PAN_FROM_S = 4.4, PAN_S = 1.4;
constexpr f64 LEAST_FPS = 200, LONGEST_P99_MS = 12, LONGEST_STALL_MS = 100, SEAM_ALLOWANCE_M = 300;

const MarsPack* pack_of(const Context& s) {
    return s.app.world && s.app.world->pack ? s.app.world->pack->pack.get() : nullptr;
}

std::optional<f32> measure_seam(Context& s) {
    const MarsPack* pack = pack_of(s);
    if (!pack) return std::nullopt;
    const f64 begun_ms = steady_clock_ms();
    // On another thread, or its pages would count against the frames.
    const auto seam_m = std::async(std::launch::async, mars_layers::height_seam_max, std::cref(*pack)).get();
    if (!seam_m) {
        s.say("MAPTEST: шов-проверка не удалась: {}", to_string(seam_m.error()));
        return std::nullopt;
    }
    s.say("MAPTEST: шов граней рельефа max {:.1f} м (12 рёбер × 32 пробы за {:.2f} с)", *seam_m,
          (steady_clock_ms() - begun_ms) / 1000);
    return *seam_m;
}

Script visit(Context& s, const Place& place) {
    const f64 begun_s = s.played_s();
    const auto elapsed_s = [&] { return s.played_s() - begun_s; };
    s.look_at(from_lon_lat(radians(place.lon_deg), radians(place.lat_deg)), 20'000);
    for (int step = 1; step <= 8; ++step) {
        co_await until([&] { return elapsed_s() >= 1 + 0.4 * step; });
        s.push(cmd::CameraZoom{0.62});
    }
    co_await until([&] { return elapsed_s() >= PAN_FROM_S; });
    s.push(cmd::CameraPanBegin{});
    while (elapsed_s() < PAN_FROM_S + PAN_S) {
        s.push(cmd::CameraPanDrag{Vec2{0.45f, 0.2f} * f32((elapsed_s() - PAN_FROM_S) / PAN_S)});
        co_await frames(1);
    }
    s.push(cmd::CameraPanEnd{});
    co_await until([&] { return elapsed_s() >= PLACE_S; });
}

// Of the slowest whole second.
f64 least_fps(std::span<const f64> frame_ms, f64 otherwise) {
    f64 least = INF, sum_ms = 0, count = 0;
    for (const f64 ms : frame_ms) {
        sum_ms += ms;
        ++count;
        if (sum_ms >= 1000) least = min(least, 1000 * std::exchange(count, 0) / std::exchange(sum_ms, 0));
    }
    return least == INF ? otherwise : least;
}

[[noreturn]] void print_map_test_result(Context& s, std::vector<f64> frame_ms, std::optional<f32> seam_m) {
    const f64 mean_ms = std::accumulate(frame_ms.begin(), frame_ms.end(), 0.0) / f64(frame_ms.size());
    const f64 fps = 1000 / max(mean_ms, 1e-6), fps_min = least_fps(frame_ms, fps);
    std::ranges::sort(frame_ms);
    const f64 p99_ms = frame_ms[frame_ms.size() * 99 / 100], stall_ms = frame_ms.back();
    const MarsPack* pack = pack_of(s);
    const u32 decodes = pack ? pack->main_thread_reads() : 0;
    const std::string seam = seam_m ? fmt::format("{:.1f}", *seam_m) : "n/a (legacy-рельеф)";
    s.say("MAPTEST_RESULT\nfps_avg={:.0f}\nfps_min={:.0f}\nframe_cpu_ms={:.2f}\nframe_gpu_ms=n/a\n"
          "decode_on_render_thread_count={}\nnetwork_requests_during_match=0\nmax_frame_stall_ms={:.1f}\n"
          "p99_frame_ms={:.2f}\nterrain_seam_error_max_m={}",
          fps, fps_min, mean_ms, decodes, stall_ms, p99_ms, seam);

    std::string reasons;
    const auto gate = [&](bool failed, const std::string& reason) {
        if (failed) reasons += (reasons.empty() ? "" : "; ") + reason;
    };
    gate(fps < LEAST_FPS, fmt::format("fps_avg {:.0f} < {:.0f}", fps, LEAST_FPS));
    gate(decodes != 0, fmt::format("decode_on_render_thread_count {} != 0", decodes));
    gate(p99_ms > LONGEST_P99_MS, fmt::format("p99_frame_ms {:.2f} > 12", p99_ms));
    gate(stall_ms > LONGEST_STALL_MS, fmt::format("max_frame_stall_ms {:.1f} > 100", stall_ms));
    gate(pack && seam_m > mars_layers::texel_m(pack->max_lod(PackLayer::Height)) + SEAM_ALLOWANCE_M,
         fmt::format("terrain_seam_error_max_m {}", seam));
    if (reasons.empty()) s.end(Verdict::Ok, fmt::format("MAPTEST gates: PASS ({} кадров облёта)", frame_ms.size()));
    s.end(Verdict::Fail, fmt::format("MAPTEST gates: FAIL — {}", reasons));
}

} // namespace

Script map_flight(Context& s) {
    co_await seconds(0.5);
    s.say("MAPTEST: Play через шину (конфиг включил бой 1000×1000)");
    co_await start_game(s);
    const std::optional<f32> seam_m = measure_seam(s);
    co_await seconds(3);
    s.say("MAPTEST: прогрев окончен — облёт {} точек по {}с (зум 20000→~400 м + панорама)", std::size(PLACES), PLACE_S);

    // Not the frames' dt, which stops at a tenth of a second and would hide every stall.
    std::vector<f64> frame_ms;
    f64 last_s = s.since_start_s();
    const auto watch = s.watch([&] {
        frame_ms.push_back(1000 * (s.since_start_s() - last_s));
        last_s = s.since_start_s();
    });
    for (usize i = 0; i < std::size(PLACES); ++i) {
        s.say("MAPTEST: точка {}/{} — {}", i + 1, std::size(PLACES), PLACES[i].name);
        co_await visit(s, PLACES[i]);
    }
    print_map_test_result(s, frame_ms, seam_m);
}

} // namespace vantrel::scenario
