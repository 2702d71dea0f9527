#include "app/world/intake.h"

#include "bus/command.h"
#include "scene/placed_bodies.h"

#include <fmt/core.h>

namespace vantrel {
namespace {

constexpr f32 WAR_NOTICE_S = 6;

} // namespace

f64 deposit_reach_m(f64 altitude_m) { return clamp(2.5 * altitude_m + 2500, 3000.0, 60'000.0); }

f64 least_visible_cosine(f64 altitude_m) {
    const f64 horizon = PLANET_RADIUS_M / (max(altitude_m, 1.0) + PLANET_RADIUS_M);
    return max(horizon, std::cos(angle_of_metres(deposit_reach_m(altitude_m))));
}

void keep_deposits_near(DepositArea& area, const OrbitCamera& camera, BusQueue& bus) {
    const f64 reach_m = deposit_reach_m(camera.altitude_m);
    const f64 climb = camera.altitude_m / max(area.altitude_m, 1.0);
    if (distance_m(camera.focus, area.focus) <= 0.35 * reach_m && climb <= 1.6 && climb >= 0.6) return;
    bus.push(cmd::RegenDeposits{camera.focus, reach_m}, {CommandOrigin::System});
    area = {camera.focus, camera.altitude_m};
}

void take_in(World& world, SnapshotPtr snapshot, Notice& notice) {
    world.selection.carry_over(*world.snapshot, *snapshot);
    world.snapshot = std::move(snapshot);
    const Refusal& refusal = world.snapshot->last_refusal[world.local_side];
    if (!refusal.reason.empty() && refusal.tick > world.shown_refusal_tick) {
        notice = {.text = "СТРОЙКА ОТКЛОНЕНА: " + refusal.reason, .left_s = 3, .by_world = true};
        world.shown_refusal_tick = refusal.tick;
    }
    const u32 freed = world.snapshot->gave_up_count[world.local_side];
    // One line for all of them, when many come free one after the other.
    if (freed > world.shown_freed_robots && world.news.empty()) {
        add_news(world.news,
                 {fmt::format("СИСТЕМА РАЗЖАЛА ЗАСТРЯВШИХ ВАНТРЕЛ: {}", freed - world.shown_freed_robots), 3});
        world.shown_freed_robots = freed;
    }
    if (world.snapshot->at_war && !std::exchange(world.knows_of_war, true) && !world.match)
        add_news(world.news, {"НАЧАЛАСЬ ВОЙНА", WAR_NOTICE_S});
}

void place_things(World& world, const OrbitCamera& camera, f32 dt) {
    refresh_buildings(world.buildings, *world.snapshot, *world.specs, dt);
    place_bodies(world.bodies, *world.snapshot, *world.specs, camera, world.buildings.list);
}

} // namespace vantrel
