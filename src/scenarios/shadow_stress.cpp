#include "scenarios/shadow_stress.h"

#include "app/app.h"
#include "app/display.h"
#include "app/world/world.h"
#include "base/env.h"
#include "base/log.h"
#include "bus/command.h"
#include "scene/renderers.h"

namespace vantrel {
namespace {

using Stage = ShadowStressGate::Stage;
using Coverage = ShadowStressGate::Coverage;

constexpr CommandOrigin SCRIPT{CommandOrigin::Replay};
constexpr u32 ROBOTS_PER_BATCH = 1000;
constexpr u32 MOST_ROBOTS = 100'000;
constexpr u32 SHOTS = 2;

bool has_waited(ShadowStressGate& gate, f32 seconds) {
    if (gate.timer_s < seconds) return false;
    gate.timer_s = 0;
    return true;
}

Stage spawn(ShadowStressGate& gate, App& app) {
    if (!has_waited(gate, 3)) return Stage::Spawn;
    const DVec3 centre = point_on_ring(app.view.camera.focus, 150, 0);
    for (u32 done = 0; done < gate.robots; done += ROBOTS_PER_BATCH)
        app.bus.push(cmd::DebugSpawn{centre, min(gate.robots - done, ROBOTS_PER_BATCH), 0}, SCRIPT);
    app.bus.push(cmd::CameraFocus{centre}, SCRIPT);
    log::print("SHADOWSTRESS: заказано {} вантрел у фокуса камеры, камера наведена туда же", gate.robots);
    return Stage::Climb;
}

Stage climb(ShadowStressGate& gate, App& app) {
    if (!has_waited(gate, 2)) return Stage::Climb;
    const f64 altitude_m = env::number<f64>("QORV_STRESSALT").value_or(160);
    app.bus.push(cmd::CameraSetAltitude{clamp(altitude_m, 12.0, 4000.0)}, SCRIPT);
    return Stage::Watch;
}

void keep_worse(Coverage& worst, Coverage now) {
    const auto badness = [](Coverage c) { return std::pair(c.in_range - min(c.shadowed, c.in_range), c.in_range); };
    if (badness(now) > badness(worst)) worst = now;
}

Stage watch(ShadowStressGate& gate, App& app) {
    const Shadows& shadows = app.display->scene.renderers().shadows;
    const ShadowCounts& counts = shadows.counts;
    keep_worse(gate.units, {counts.units_in_range, counts.units_shadowed});
    keep_worse(gate.buildings, {counts.buildings_in_range, counts.buildings_shadowed});
    gate.blobs = max(gate.blobs, u32(shadows.blobs.size()));
    gate.blobs_dropped = max(gate.blobs_dropped, shadows.blobs.refused());
    gate.map_units = max(gate.map_units, counts.map_units);
    gate.map_boxes = max(gate.map_boxes, counts.map_boxes);
    gate.map_dropped = max(gate.map_dropped, counts.map_refused);
    if (has_waited(gate, 2.5f)) app.screenshot = {fmt::format("{}/shadowstress_{}.png", gate.folder, gate.shots++)};
    return gate.shots < SHOTS ? Stage::Watch : Stage::Judge;
}

Stage judge(const ShadowStressGate& gate, App& app) {
    log::print("SHADOWSTRESS: юнитов в мире {} · пятен принято {} (отброшено {}) · в карте вантрел {} и коробок {} "
               "(отброшено {})",
               app.world->snapshot->unit_pos.size(), gate.blobs, gate.blobs_dropped, gate.map_units, gate.map_boxes,
               gate.map_dropped);
    log::print(
        "SHADOWSTRESS полнота (худший кадр): вантрел в радиусе {} — с тенью {} · зданий в радиусе {} — с тенью {}",
        gate.units.in_range, gate.units.shadowed, gate.buildings.in_range, gate.buildings.shadowed);
    const bool passed = gate.blobs > 0 && gate.blobs_dropped == 0 && gate.map_dropped == 0 &&
                        gate.units.shadowed >= gate.units.in_range &&
                        gate.buildings.shadowed >= gate.buildings.in_range;
    log::info("qorv::demo_gates", "SHADOWSTRESS_RESULT {}", passed ? "OK" : "FAIL");
    log::print("SHADOWSTRESS_RESULT {}", passed ? "OK" : "FAIL");
    if (!env::is_set("QORV_SHADOWSOAK")) app.exit_status = passed ? EXIT_SUCCESS : EXIT_FAILURE;
    return Stage::Soak;
}

} // namespace

std::optional<ShadowStressGate> ShadowStressGate::from_env() {
    if (!env::is_set("QORV_SHADOWSTRESS")) return std::nullopt;
    const std::string folder = env::get("QORV_SHADOWSTRESSDIR").value_or("");
    return ShadowStressGate{clamp(env::number<u32>("QORV_SHADOWSTRESS").value_or(4000), 1u, MOST_ROBOTS),
                            folder.empty() ? "works/screenshots/shadowstress" : folder};
}

void ShadowStressGate::step(App& app) {
    if (!app.world) return;
    timer_s += app.clock.dt;
    switch (stage) {
    case Stage::Spawn: stage = spawn(*this, app); break;
    case Stage::Climb: stage = climb(*this, app); break;
    case Stage::Watch: stage = watch(*this, app); break;
    case Stage::Judge: stage = judge(*this, app); break;
    case Stage::Soak: break;
    }
}

} // namespace vantrel
