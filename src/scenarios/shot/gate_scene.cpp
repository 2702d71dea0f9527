#include "scenarios/shot/gate_scene.h"

#include "base/env.h"
#include "base/log.h"
#include "models/mesh/port_stubs.h"
#include "scene/placed_bodies.h"
#include "simulation/snapshot/snapshot.h"

#include <algorithm>

namespace vantrel::shot {
namespace {

constexpr f64 HERO_REACH_M = 60, EYE_M = 2.4;

struct Hall {
    // A negative depth lies outdoors.
    DVec3 behind(const PortStub& door, f64 depth_m, f64 aside_m = 0) const {
        return normalize(body.frame.origin + body.frame.right * (scale * door.x + aside_m) +
                         body.frame.forward * (scale * door.z - mesh::facing(door) * depth_m));
    }

    PlacedBody body;
    f64 scale = 1;
    std::span<const PortStub> doors;
    InteriorBox room;
};

BuildingKind wanted_kind() {
    const auto word = env::get("QORV_GATEKIND");
    if (word == "hq") return BuildingKind::MainBase;
    if (word == "factory") return BuildingKind::RoboFactory;
    return word == "workshop" ? BuildingKind::Fabricator : BuildingKind::Warehouse;
}

std::optional<f64> metres_of(const char* variable) {
    const auto metres = env::number<f64>(variable);
    return metres && std::abs(*metres) < 1e6 ? metres : std::nullopt;
}

// With its doors as far open as the robots before them ask.
std::optional<Hall> find_hall(const Stage& stage, BuildingKind kind) {
    ShownBuildings shown;
    const SpecTable& specs = *stage.sim.specs;
    refresh_buildings(shown, *simulation::snapshot(stage.sim), specs, 10);
    const auto found = std::ranges::find(shown.list, kind, &ShownBuilding::kind);
    if (found == shown.list.end()) return std::nullopt;
    return Hall{mesh::building_body(specs, kind, found->pose, gate_openings(*found)),
                objects::model_scale(specs, kind).radial, mesh::port_stubs_for_kind(kind),
                *mesh::interior_box(specs, kind)};
}

RobotIndex nearest_player_robot(const Simulation& sim, DVec3 site, f64 reach_m) {
    RobotIndex nearest;
    for (u32 unit = 0; unit < sim.unit_pos.size(); ++unit) {
        if (sim.unit_side[unit] != 0 || sim.unit_state[unit] == UnitState::Dead) continue;
        if (const f64 metres = distance_m(sim.unit_pos[unit], site); metres < reach_m) {
            reach_m = metres;
            nearest = unit;
        }
    }
    return nearest;
}

f64 floor_m(const Stage& stage, const PlacedBody& body, DVec3 place) {
    return max(stage.terrain().height_at(place), mesh::deck_height_all({&body, 1}, place).value_or(-INF));
}

// Facing into the hall.
void put_hero(Stage& stage, RobotIndex hero, const Hall& hall, const PortStub& door, DVec3 place) {
    stage.sim.unit_pos[hero] = place;
    stage.sim.unit_heading[hero] = tangent_or_east(place, hall.body.frame.forward * f64{-mesh::facing(door)});
    stage.sim.ground_height[hero] = stage.terrain().height_at(place);
    stage.run_ticks(3);
}

// Looks behind every door for a floor that lies higher while the doors are shut, and tries the hero on the worst.
void scan_hall(Stage& stage, RobotIndex hero, const Hall& hall, f64 depth_otherwise_m) {
    PlacedBody shut = hall.body;
    shut.phases.doors = {};
    struct {
        f64 step_m = 0, depth_m = 0;
        const PortStub* door = nullptr;
        DVec3 place{};
    } worst{.depth_m = depth_otherwise_m};
    for (const PortStub& door : hall.doors) {
        for (int row = 0; row < 30; ++row) {
            for (int aside = -6; aside <= 6; ++aside) {
                const f64 depth_m = 0.3 + 0.2 * row;
                const DVec3 place = hall.behind(door, depth_m, 0.35 * aside);
                const f64 step_m = floor_m(stage, shut, place) - floor_m(stage, hall.body, place);
                if (step_m > worst.step_m) worst = {step_m, depth_m, &door, place};
            }
        }
    }
    log::print("GATEFP: худшая точка зала — старый путь выше нового на {:.3f} м{:34}({:.2f} м вглубь)", worst.step_m,
               "", worst.depth_m);
    if (worst.door) put_hero(stage, hero, hall, *worst.door, worst.place);
}

void aim_camera(Stage& stage, const Hall& hall, DVec3 subject, bool inside) {
    const BodyFrame& frame = hall.body.frame;
    const f64 headroom_m = inside ? 0.8 * (hall.room.ceiling - hall.room.floor) * hall.room.vertical_scale : INF;
    const f64 eye_m = metres_of("QORV_GATEEYE").value_or(min(EYE_M, headroom_m)),
              side_m = metres_of("QORV_GATESIDE").value_or(8);
    // Past the door and its porch, since nobody holds it open for the camera.
    const f64 porch_m = (std::abs(hall.doors[0].z) - hall.room.half_depth) * hall.scale;
    const DVec3 viewer =
        inside ? hall.behind(hall.doors[0], porch_m + 0.3)
               : offset_on_sphere(subject, frame.right, frame.forward, angle_of_metres(side_m), angle_of_metres(2));
    const auto under = [&](DVec3 place) {
        return inside ? floor_m(stage, hall.body, place) : stage.terrain().height_at(place);
    };
    if (inside)
        log::print("GATEFP внутри зала: пол под героем {:.2f} м, под камерой {:.2f} м", under(subject), under(viewer));
    // Decks are kept only near a low camera's focus.
    stage.camera.focus = subject;
    stage.hover_at(20);
    stage.camera.pose = ViewPose{viewer * (PLANET_RADIUS_M + under(viewer) + eye_m),
                                 subject * (PLANET_RADIUS_M + under(subject) + 1 + 0.75 * (eye_m - EYE_M)),
                                 normalize(frame.origin), radians(50.0f)};
}

} // namespace

void look_at_gate(Stage& stage) {
    if (!env::is_set("QORV_GATEFP")) return;
    const BuildingKind kind = wanted_kind();
    const std::optional<Hall> hall = find_hall(stage, kind);
    if (!hall) return log::print("GATEFP: здание {} в сейве НЕ найдено", name_of(kind));
    const DVec3 site = normalize(hall->body.frame.origin);
    const RobotIndex hero = nearest_player_robot(stage.sim, site, env::is_set("QORV_GATEINSIDE") ? INF : HERO_REACH_M);
    const f64 hero_m = hero ? distance_m(stage.sim.unit_pos[hero], site) : -1;

    const PortStub& door = hall->doors[0];
    const std::optional<f64> depth_m = metres_of("QORV_GATEINSIDE");
    if (hero && depth_m) {
        scan_hall(stage, hero, *hall, *depth_m);
        put_hero(stage, hero, *hall, door, hall->behind(door, *depth_m));
    }
    if (hero && env::is_set("QORV_GATEONRAMP"))
        put_hero(stage, hero, *hall, door, hall->behind(door, -metres_of("QORV_GATEONRAMP").value_or(3)));
    aim_camera(stage, *hall, hero ? stage.sim.unit_pos[hero] : site, depth_m.has_value());
    log::print("GATEFP: {} найден; герой-вантрела в {:.1f} м от здания", name_of(kind), hero_m);
}

} // namespace vantrel::shot
