// QORV_SHADOWSTRESS=count puts a crowd under the camera and checks that no shadow is lost for lack of room. It takes
// two pictures from QORV_STRESSALT metres, and ends the program with its verdict unless QORV_SHADOWSOAK is set.

#include "app/app.h"
#include "app/display.h"
#include "base/env.h"
#include "base/log.h"
#include "scenarios/harness/context.h"
#include "scene/renderers.h"

namespace vantrel::scenario {
namespace {

constexpr u32 ROBOTS_PER_BATCH = 1000;
constexpr u32 MOST_ROBOTS = 100'000;

struct Coverage {
    u32 missing() const { return in_range - min(shadowed, in_range); }

    u32 in_range = 0, shadowed = 0;
};

// Each of its worst frame.
struct Worst {
    Coverage units, buildings;
    u32 blobs = 0, blobs_dropped = 0;
    u32 map_units = 0, map_boxes = 0, map_dropped = 0;
};

void keep_worse(Coverage& worst, Coverage now) {
    if (std::pair(now.missing(), now.in_range) > std::pair(worst.missing(), worst.in_range)) worst = now;
}

void note_frame(Worst& worst, const Shadows& shadows) {
    const ShadowCounts& counts = shadows.counts;
    keep_worse(worst.units, {counts.units_in_range, counts.units_shadowed});
    keep_worse(worst.buildings, {counts.buildings_in_range, counts.buildings_shadowed});
    worst.blobs = max(worst.blobs, u32(shadows.blobs.size()));
    worst.blobs_dropped = max(worst.blobs_dropped, shadows.blobs.refused());
    worst.map_units = max(worst.map_units, counts.map_units);
    worst.map_boxes = max(worst.map_boxes, counts.map_boxes);
    worst.map_dropped = max(worst.map_dropped, counts.map_refused);
}

void spawn_crowd(Context& s) {
    const u32 robots = clamp(text::parse<u32>(text::trim(s.value)).value_or(4000), 1u, MOST_ROBOTS);
    const DVec3 centre = point_on_ring(s.camera_focus(), 150, 0);
    for (u32 done = 0; done < robots; done += ROBOTS_PER_BATCH)
        s.push(cmd::DebugSpawn{centre, min(robots - done, ROBOTS_PER_BATCH), 0});
    s.push(cmd::CameraFocus{centre});
    s.say("SHADOWSTRESS: заказано {} вантрел у фокуса камеры, камера наведена туда же", robots);
}

void judge(Context& s, const Worst& worst) {
    s.say("SHADOWSTRESS: юнитов в мире {} · пятен принято {} (отброшено {}) · в карте вантрел {} и коробок {} "
          "(отброшено {})",
          s.snapshot().unit_pos.size(), worst.blobs, worst.blobs_dropped, worst.map_units, worst.map_boxes,
          worst.map_dropped);
    s.say("SHADOWSTRESS полнота (худший кадр): вантрел в радиусе {} — с тенью {} · зданий в радиусе {} — с тенью {}",
          worst.units.in_range, worst.units.shadowed, worst.buildings.in_range, worst.buildings.shadowed);
    const bool passed = worst.blobs > 0 && worst.blobs_dropped == 0 && worst.map_dropped == 0 &&
                        worst.units.missing() == 0 && worst.buildings.missing() == 0;
    const std::string line = fmt::format("SHADOWSTRESS_RESULT {}", passed ? "OK" : "FAIL");
    log::info("qorv::demo_gates", "{}", line);
    s.report(passed ? Verdict::Ok : Verdict::Fail, line);
    if (!env::is_set("QORV_SHADOWSOAK")) s.end(passed ? Verdict::Ok : Verdict::Fail);
}

} // namespace

Script shadow_stress(Context& s) {
    s.origin = {CommandOrigin::Replay};
    co_await game_playing(s);
    co_await seconds(3);
    spawn_crowd(s);
    co_await seconds(2);
    s.push(cmd::CameraSetAltitude{clamp(env::number<f64>("QORV_STRESSALT").value_or(160), 12.0, 4000.0)});

    Worst worst;
    const auto watch =
        s.watch([&] { note_frame(worst, s.app.display->scene.renderers().shadows); }, Hook::AfterPresent);
    for (u32 picture = 0; picture < 2; ++picture) {
        co_await seconds(2.5);
        s.shot(fmt::format("shadowstress_{}.png", picture));
        co_await picture_written();
    }
    judge(s, worst);
}

} // namespace vantrel::scenario
