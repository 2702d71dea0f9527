// A pad with its hopper, which the switch's value then puts into a pose before a camera of its own.

#include "scenarios/colonies/hopper_scenes.h"

#include "app/app.h"
#include "base/env.h"
#include "base/log.h"
#include "models/solids/placed_body.h"
#include "runner/start/world_start.h"
#include "scenarios/colonies/seeded_colony.h"
#include "scenarios/harness/context.h"
#include "simulation/colony/registry.h"
#include "simulation/commands/apply.h"
#include "simulation/step.h"
#include "simulation/world/hopper_stance.h"

#include <fmt/format.h>

namespace vantrel::scenario {
namespace {

using namespace simulation;

struct Set {
    Hopper& hopper() const { return sim.hoppers.front(); }
    f64 ground_m(DVec3 place) const { return sim.terrain->height_at(place); }
    DVec3 above(DVec3 place, f64 height_m) const { return place * (PLANET_RADIUS_M + ground_m(place) + height_m); }
    f64 sill_m() const { return hopper().ground_m + HOPPER_HINGE_HEIGHT_M; }
    // Along the ground, turned from the hopper's heading.
    DVec3 bearing(f64 degrees) const {
        return turned_about(hopper().pos, hopper_axes(hopper()).forward, radians(degrees));
    }

    Simulation& sim;
    OrbitCamera& camera;
    DVec3 pad;
    DVec3 east = tangent_basis(pad).first;
};

f64 number(const char* name, f64 otherwise) { return env::number<f64>(name).value_or(otherwise); }

// It lands by itself on open ground, so that legs and ramp stand as they would in a game.
void put_down(const Set& set, u32 ticks) {
    Hopper& hopper = set.hopper();
    hopper.pos = hopper.body_up = point_beside(hopper.pos, 260, 120);
    hopper.state = HopperState::Manual;
    hopper.autopilot = true;
    hopper.altitude_m = 40;
    stand_robots_on_ground(set.sim);
    for (u32 tick = 0; tick < ticks; ++tick) step(set.sim);
}

void hang_in_the_air(Hopper& hopper, f64 altitude_m, f32 throttle, f32 rcs, f64 pitch) {
    hopper.state = HopperState::Manual;
    hopper.altitude_m = altitude_m;
    hopper.throttle = throttle;
    hopper.rcs = rcs;
    hopper.pitch = pitch;
}

// Bearing in degrees, distance, height of the eye and height of the aim.
std::array<f64, 4> side_view_numbers() {
    const std::optional<std::string> given = env::get("QORV_HOPSHOT");
    if (!given) return {0, 70, 18, 25};
    std::array<f64, 4> numbers{0, 120, 20, 25};
    usize count = 0;
    for (const std::string_view piece : text::split(*given, ','))
        if (const auto value = text::parse<f64>(text::trim(piece)); value && std::isfinite(*value) && count < 4)
            numbers[count++] = *value;
    return numbers;
}

void side(const Set& set) {
    Hopper& hopper = set.hopper();
    hang_in_the_air(hopper, 45, 1, 1, number("QORV_HOPPITCH", 0.7));
    hopper.body_up = great_circle_step(set.bearing(0), hopper.pos, hopper.pitch);
    const auto [bearing, distance, eye, aim] = side_view_numbers();
    const DVec3 target = set.above(set.pad, hopper.altitude_m + aim);
    set.camera.pose = {target + eye * set.pad + distance * turned_about(set.pad, set.east, radians(bearing)), target,
                       std::abs(eye) > 1.5 * distance ? set.east : set.pad, radians(30.0f)};
}

void inside(const Set& set) {
    put_down(set, 900);
    const DVec3 up = set.hopper().pos;
    const f64 depth_m = number("QORV_INSIDEZ", 2);
    const DVec3 eye = set.above(up, set.sill_m() + 1) - depth_m * set.bearing(0);
    const DVec3 look =
        great_circle_step(set.bearing(number("QORV_INSIDEAZ", 180)), up, radians(number("QORV_INSIDEPITCH", -3.4)));
    // A target this close keeps the near plane from cutting the walls open.
    set.camera.pose = {eye, eye + look, up, radians(70.0f)};
    log::info("qorv", "HOPINSIDE: порог {:.2f} м, глаз на {:.2f} м, вглубь {:.1f} м", set.sill_m(), set.sill_m() + 1,
              depth_m);
}

void ramp(const Set& set) {
    put_down(set, 900);
    Hopper& hopper = set.hopper();
    if (const auto opening = env::number<f32>("QORV_RAMPT")) {
        hopper.ramp = clamp(*opening, 0.0f, 1.0f);
        hopper.ramp_drive = 0;
    }
    const DVec3 up = hopper.pos;
    set.camera.pose = {set.above(up, number("QORV_RAMPLIFT", 6)) +
                           number("QORV_RAMPDIST", 26) * set.bearing(number("QORV_RAMPAZ", 0)),
                       set.above(up, 0.7 * set.sill_m() + 1.5) + 2.0 * set.bearing(0), up, radians(48.0f)};
    log::info("qorv", "HOPRAMP: трап {:.2f} · порог {:.2f} м · стойка {:.2f} м · alt {:.2f} м", hopper.ramp,
              set.sill_m(), hopper.ground_m, hopper.altitude_m);
}

void on_the_ramp(const Set& set) {
    constexpr f64 RAMP_M = 16, BEYOND_FOOT_M = 4, STRIDE_M = 1.4, EYE_M = 1.1;
    put_down(set, 900);
    const Hopper& hopper = set.hopper();
    const auto body = mesh::hopper_body(
        {hopper.pos, hopper.body_up, hopper.heading, hopper.ground_m, hopper.sill_m, hopper.ramp, hopper.leg_lengths},
        set.ground_m(hopper.pos));
    if (!body) return;
    const DVec3 axis = normalize(hopper.body_up), ahead = tangent_or_east(axis, hopper.heading);
    const f64 drop_m = limit_ramp_drop(hopper.sill_m), share = clamp(number("QORV_RAMPFPT", 0), 0.0, 1.0);
    const DVec3 hinge = set.above(hopper.pos, hopper.ground_m) + HOPPER_HINGE_HEIGHT_M * axis;
    const DVec3 sill = hinge + HOPPER_HINGE_OFFSET_M * ahead;
    const DVec3 foot = hinge + (ramp_end_m(drop_m) + BEYOND_FOOT_M) * ahead - drop_m * axis;
    const DVec3 viewer = normalize((1 - share) * foot + share * sill), toward = tangent_toward(viewer, hopper.pos);

    const auto deck_m = [&](DVec3 place) { return mesh::deck_height_all({&*body, 1}, place); };
    const auto floor_m = [&](DVec3 place) { return max(set.ground_m(place), deck_m(place).value_or(-INF)); };
    const f64 support_m = max(floor_m(viewer), floor_m(great_circle_step(viewer, toward, angle_of_metres(STRIDE_M))));
    set.camera.pose = ViewPose::standing(viewer, toward, support_m, 0, f32(radians(number("QORV_RAMPFPPITCH", 0))));
    log::info("qorv",
              "RAMPFP: доля {:.2f} · опора {:.2f} м · глаз {:.2f} м над грунтом ·                              "
              "уклон трапа {:.0f}° · на настиле {} · порог {:.2f} м",
              share, support_m, support_m + EYE_M - set.ground_m(viewer), degrees(exact::asin(drop_m / RAMP_M)),
              deck_m(viewer) ? "да" : "нет", set.sill_m());
}

void stand(const Set& set) {
    put_down(set, 600);
    const Hopper& hopper = set.hopper();
    const DVec3 up = hopper.pos;
    set.camera.pose = {set.above(up, 9) + 30.0 * tangent_basis(up).first, set.above(up, hopper.ground_m + 2), up,
                       radians(44.0f)};
    log::info("qorv", "HOPSTAND: опоры [{}] · стойка {:.2f} м · alt {:.2f} м · уклон {:.3f}/{:.3f}",
              fmt::to_string(fmt::join(hopper.leg_lengths, ", ")), hopper.ground_m, hopper.altitude_m,
              hopper.body_tilt[0], hopper.body_tilt[1]);
}

void legs(const Set& set) {
    hang_in_the_air(set.hopper(), 9, 0.35f, 0.6f, 1.553);
    set.camera.pose = {set.above(set.pad, 39) + 118.0 * set.east, set.above(set.pad, 25), set.pad, radians(50.0f)};
}

void crash(const Set& set) {
    Hopper& wreck = set.hopper();
    wreck.pos = point_beside(set.pad, 180, 0);
    wreck.state = HopperState::Crashed;
    wreck.wreck_time = number("QORV_WRECKT", 0.3);
    wreck.altitude_m = 0;
    wreck.body_up = wreck_axis(wreck);
    set.camera.pose = {set.above(wreck.pos, 14) + 32.0 * set.east, set.above(wreck.pos, 2), wreck.pos, radians(34.0f)};
}

void fly(const Set& set) {
    put_up(set.sim, far_pad_of(set.pad), {BuildingKind::LandingPad});
    set.sim.buildings.back().stores[MAIN_OUTPUT] = HOPPER_TANK_KG; // for the way back
    put_up(set.sim, set.pad, {BuildingKind::FuelPlant, 55, 0});
    put_up(set.sim, set.pad, {BuildingKind::Reactor, -75, 0});
    apply_command(set.sim, cmd::DebugSpawn{point_beside(set.pad, 0, -40), 5, 0}); // a lone robot fetches no water
}

void tow(const Set& set) {
    Hopper& hopper = set.hopper();
    hopper.state = HopperState::LandedWild;
    hopper.pos = point_beside(set.pad, 150, 0);
    apply_command(set.sim, cmd::DebugSpawn{hopper.pos, 6, 0});
    set.camera.set_focus(point_beside(set.pad, 75, 0));
    set.camera.set_altitude(220);
}

constexpr std::pair<std::string_view, void (*)(const Set&)> SCENES[] = {
    {"side", side},   {"inside", inside}, {"ramp", ramp}, {"rampfp", on_the_ramp}, {"stand", stand}, {"legs", legs},
    {"crash", crash}, {"fly", fly},       {"tow", tow}};

} // namespace

void hopper_scene(Context& s, WorldSetup& setup, StartedWorld& world) {
    if (env::is_set("QORV_HOPFP") && !setup.network_match) return;
    const Set set{world.sim, s.app.view.camera, world.start_point};
    put_up(set.sim, set.pad, {BuildingKind::LandingPad});
    set.camera.set_altitude(60);
    for (const auto& [name, arrange] : SCENES)
        if (name == s.value) arrange(set);
    rebuild_buildings(set.sim); // a hopper that was moved is in the way somewhere else
}

} // namespace vantrel::scenario
