#include "scenarios/shot/building_scene.h"

#include "base/env.h"
#include "base/log.h"
#include "planet/site_relief.h"
#include "scene/camera/inside_pose.h"
#include "simulation/colony/registry.h"
#include "simulation/world/buildings.h"

#include <algorithm>

namespace vantrel::shot {
namespace {

constexpr f64 HOPPER_HEIGHT_M = 51;

struct Words {
    std::string_view word(usize index) const { return index < parts.size() ? text::trim(parts[index]) : ""; }
    f64 number(usize index, f64 otherwise) const {
        const auto value = text::parse<f64>(word(index));
        return value && std::abs(*value) < 1e12 ? *value : otherwise;
    }

    std::vector<std::string_view> parts;
};

DVec3 choose_site(const Stage& stage, const BuildingSpec& spec) {
    if (env::get("QORV_BSHOT_FLAT") == "0") return stage.camera.focus;
    const Spot level = best_spot(stage.camera.focus, 6, 45, [&](DVec3 place, f64 cells) {
        const HeightSpan span = terrain::ring_height_span(place, spec.radius, PLANET_RADIUS_M, stage.terrain());
        return 0.02 * cells + (span.highest - span.lowest);
    });
    log::print("QORV_BSHOT: площадка найдена, перепад {:.2f} м", level.score);
    return level.place;
}

void put_up(Simulation& sim, BuildingKind kind, DVec3 site) {
    const f32 progress = env::number<f32>("QORV_BSHOT_PROGRESS").value_or(1);
    const Side side = min<Side>(env::number<u8>("QORV_BSHOT_FACTION").value_or(0), 1);
    // A hopper turns its steel to the morning sun, and not its heat shield.
    const DVec3 heading = bearing_at(site, kind == BuildingKind::LandingPad ? 180 : 0);
    Building building =
        simulation::make_building(*sim.specs, kind, side, site, heading,
                                  progress < 1 ? BuildingState::UnderConstruction : BuildingState::Operational);
    building.progress = clamp(progress, 0.0f, 1.0f);
    simulation::add_building(sim, building);
    simulation::enable_all_buildings(sim);
}

ViewPose seen_from(const Stage& stage, f64 bearing, f64 distance_m, f64 eye_m, f64 target_m, f32 fov_degrees) {
    const DVec3 site = stage.camera.focus;
    const DVec3 viewer = great_circle_step(site, bearing_at(site, bearing), angle_of_metres(distance_m));
    return {stage.above_ground(viewer, eye_m), stage.above_ground(site, target_m), site, radians(fov_degrees)};
}

// A pad is seen with its hopper.
bool has_hopper(const Stage& stage) {
    return std::ranges::any_of(stage.sim.hoppers,
                               [&](const Hopper& one) { return is_within(one.pos, stage.camera.focus, 1); });
}

void frame_building(Stage& stage, const BuildingSpec& spec, const Words& words) {
    const std::string_view kind = name_of(spec.kind), view = words.word(1);
    const bool tall = has_hopper(stage);
    const f64 height_m = tall ? HOPPER_HEIGHT_M : spec.height;
    if (view == "in" || view == "inside") {
        const f64 turn = words.number(2, 0), back_m = words.number(3, 0);
        const Building& building = stage.sim.buildings.back();
        stage.hover_at(8);
        stage.camera.pose = pose_inside_building(*stage.sim.specs, {spec.kind, building.normal, building.heading},
                                                 stage.terrain(), turn, back_m, env::is_set("QORV_INSIDEDBG"));
        log::print("QORV_BSHOT: {} inside az={}° отход={:.1f} м", kind, turn, back_m);
    } else if (view == "side") {
        const f64 bearing = words.number(2, tall ? 130 : 0),
                  distance_m = words.number(3, tall ? 1.3 * height_m : 2.6 * spec.radius);
        stage.camera.pose =
            seen_from(stage, bearing, distance_m, 1.8, tall ? min(0.42 * height_m, 0.33 * distance_m) : 2.5, 50);
        log::print("QORV_BSHOT: {} side az={}° dist={:.1f} м", kind, bearing, distance_m);
    } else if (view == "hero") {
        const f64 bearing = words.number(2, tall ? 150 : 35),
                  distance_m = words.number(3, max(2.4 * spec.radius, (tall ? 1.7 : 1.9) * height_m));
        stage.camera.pose = seen_from(stage, bearing, distance_m, 0.55 * height_m + 3, 0.42 * height_m, 42);
        log::print("QORV_BSHOT: {} hero az={}° dist={:.1f} м высота {:.1f} м", kind, bearing, distance_m, height_m);
    } else {
        stage.hover_at(words.number(2, tall ? 150 : 60));
        // From right above, the hopper is only its nose.
        if (tall)
            stage.camera.focus =
                point_beside(stage.camera.focus, 0.13 * stage.camera.altitude_m, -0.04 * stage.camera.altitude_m);
        log::print("QORV_BSHOT: {} top alt={} м", kind, stage.camera.altitude_m);
    }
}

} // namespace

void show_building(Stage& stage) {
    if (!env::is_set("QORV_BSHOT")) return;
    const std::string value = text::ascii_lower(*env::get("QORV_BSHOT"));
    const Words words{text::split(value, ',')};
    const BuildingKind kind = building_kind_from_name(words.word(0)).value_or(BuildingKind::MainBase);
    const BuildingSpec& spec = objects::spec(*stage.sim.specs, kind);
    stage.camera.focus = choose_site(stage, spec);
    put_up(stage.sim, kind, stage.camera.focus);
    frame_building(stage, spec, words);
}

} // namespace vantrel::shot
