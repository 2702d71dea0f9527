// HOPDEMO=fly: the hopper flies to a pad 200 km away, fills its tank there, flies home and is refuelled from the
// colony's water. The camera follows it, and the game goes on after the verdict.
#include "app/app.h"
#include "app/pilot/seats.h"
#include "app/world/world.h"
#include "base/env.h"
#include "scenarios/colonies/hopper_scenes.h"
#include "scenarios/harness/context.h"
#include "vocabulary/hopper.h"

namespace vantrel::scenario {
namespace {

constexpr f64 PAD_REACH_M = 30;

struct Trip {
    const HopperView& hopper() const {
        static constexpr HopperView NONE{.state = HopperState::Crashed};
        const HopperView* own = own_hopper(s.snapshot().hoppers);
        return own ? *own : NONE;
    }
    f32 water() const { return s.snapshot().resources[0].water; }
    bool is_flying() const { return hopper().state == HopperState::Flying; }
    bool stands_on(DVec3 pad) const {
        return hopper().state == HopperState::Ready && distance_m(hopper().pos, pad) < PAD_REACH_M;
    }

    Context& s;
    DVec3 home;
    u32 stage = 0;
    u64 seen_tick = 0;
};

void show_home_pad(const Trip& trip) {
    trip.s.look_at(trip.home, 180);
    const std::vector<BuildingView>& buildings = trip.s.snapshot().buildings;
    for (usize i = 0; i < buildings.size(); ++i)
        if (buildings[i].kind == BuildingKind::LandingPad && distance_m(buildings[i].pos, trip.home) < PAD_REACH_M)
            return trip.s.push(cmd::SelectBuilding{BuildingIndex(i)});
}

void follow_and_report(Trip& trip) {
    Context& s = trip.s;
    const HopperView& hopper = trip.hopper();
    const u64 before = std::exchange(trip.seen_tick, s.tick());
    if (s.tick() / 60 != before / 60)
        s.say("HOPDEMO: stage={} state={} alt={:.0f} fuel={:.1f} water={:.1f} refuel={:.1f}", trip.stage,
              u8(hopper.state), hopper.altitude_m, hopper.fuel_kg, trip.water(), hopper.refuel_kg_s);
    if (s.tick() / 30 == before / 30 || !trip.is_flying() || hopper.altitude_m <= 2000) return;
    s.look_at(normalize_or(hopper.pos + hopper.launch_to, hopper.pos),
              clamp(1.1 * distance_m(hopper.pos, hopper.launch_to), 2000.0, 20'000.0));
    const reply::Camera camera = s.ask(query::CameraPose{});
    s.say("HOPDEMO_CAMERA Camera {{ lon: {}, lat: {}, altitude_m: {} }}", camera.lon, camera.lat, camera.altitude_m);
}

} // namespace

Script out_and_back(Context& s) {
    s.owes_verdict = s.value == "fly" && !env::is_set("QORV_HOPFP");
    if (!s.owes_verdict) co_return;
    co_await game_playing(s);
    Trip trip{s, s.app.world->start_point};
    const DVec3 far = far_pad_of(trip.home);
    const auto reporter = s.watch([&] { follow_and_report(trip); });

    co_await until([&] { return s.since_start_s() > 2; });
    s.push(cmd::GrantResources{0, 0, 0, 2000});
    show_home_pad(trip);
    s.say("HOPDEMO 1: вода и камера исходного пада — через BUS");
    ++trip.stage;
    co_await until([&] { return s.since_start_s() > 5; });
    s.push(cmd::HopperLaunch{0, far});
    s.say("HOPDEMO 2: старт к дальнему паду через BUS");
    ++trip.stage;
    co_await until([&] { return trip.is_flying(); });
    ++trip.stage;
    co_await until([&] { return trip.stands_on(far) && trip.hopper().fuel_kg >= HOPPER_TANK_KG - 10; });
    s.push(cmd::HopperLaunch{0, trip.home});
    s.say("HOPDEMO 3: дальний пад, возврат через BUS");
    ++trip.stage;
    co_await until([&] { return trip.is_flying(); });
    ++trip.stage;
    co_await until([&] { return trip.stands_on(trip.home); });

    const f32 fuel_before = trip.hopper().fuel_kg, water_before = trip.water();
    show_home_pad(trip);
    s.say("HOPDEMO 4: возврат, бак={:.1f} вода={:.1f}", fuel_before, water_before);
    ++trip.stage;
    co_await until([&] {
        return trip.hopper().refuel_kg_s > 0 && trip.hopper().fuel_kg >= fuel_before + 200 &&
               trip.water() < water_before;
    });
    ++trip.stage;
    s.report(
        Verdict::Ok,
        fmt::format(
            "HOPDEMO_RESULT ok BUS_ONLY=1 OUT_AND_BACK=1 REFUEL=1 fuel_before={:.1f} fuel_after={:.1f} water_before={:.1f} water_after={:.1f} rate={:.1f}",
            fuel_before, trip.hopper().fuel_kg, water_before, trip.water(), trip.hopper().refuel_kg_s));
    co_await until([] { return false; });
}

} // namespace vantrel::scenario
