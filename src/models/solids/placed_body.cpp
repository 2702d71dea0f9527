#include "models/solids/placed_body.h"

#include "base/sphere.h"
#include "models/solids/hopper_parts.h"
#include "planet/terrain.h"

namespace vantrel::mesh {
namespace {

constexpr f64 GROUND_GAP_M = 0.05;
constexpr f64 MAX_TILT_SLOPE = 0.5773502691896257; // 30 degrees
constexpr f64 MAX_CAMERA_ALTITUDE_M = 800;
constexpr f64 MAX_FOCUS_DISTANCE_M = 3000;

BodyFrame frame_at(DVec3 origin, DVec3 up, DVec3 heading) {
    const DVec3 forward = tangent_toward(up, heading);
    return {origin, cross(up, forward), up, forward};
}

DVec3 ground_normal(const BodyFrame& upright, f64 radius_m, const Terrain& terrain) {
    const auto slope_along = [&](DVec3 axis) {
        const DVec3 step = axis * (radius_m / PLANET_RADIUS_M);
        return (terrain.height_at(normalize(upright.up + step)) - terrain.height_at(normalize(upright.up - step))) /
               (2 * radius_m);
    };
    const DVec3 gradient = upright.right * slope_along(upright.right) + upright.forward * slope_along(upright.forward);
    return normalize_or(upright.up - clamp_length(gradient, MAX_TILT_SLOPE), upright.up);
}

} // namespace

BodyFrame building_pose(const SpecTable& table, BuildingKind kind, DVec3 site, DVec3 heading, const Terrain& terrain,
                        Tilt tilt) {
    const DVec3 origin = site * (PLANET_RADIUS_M + terrain.height_at(site) + GROUND_GAP_M);
    const BodyFrame upright = frame_at(origin, site, heading);
    if (tilt == Tilt::Upright) return upright;
    return frame_at(origin, ground_normal(upright, objects::spec(table, kind).radius, terrain), upright.forward);
}

PlacedBody building_body(const SpecTable& table, const StandingBuilding& building, const Terrain& terrain) {
    return building_body(
        table, building.kind,
        building_pose(table, building.kind, building.normal, building.heading, terrain, Tilt::WithGround),
        building.phases);
}

PlacedBody building_body(const SpecTable& table, BuildingKind kind, const BodyFrame& pose, const BodyPhases& phases) {
    const auto& solids = table.models[index_of(kind)].solids;
    return {pose, solids->half_extent, phases, kind, solids};
}

bool decks_show(DVec3 site, DVec3 camera_focus, f64 camera_altitude_m) {
    return camera_altitude_m <= MAX_CAMERA_ALTITUDE_M && is_within(site, camera_focus, MAX_FOCUS_DISTANCE_M);
}

std::optional<PlacedBody> hopper_body(const HopperStance& stance, f64 ground_height_m) {
    if (!(stance.ramp >= HOPPER_RAMP_OPEN)) return std::nullopt;
    const DVec3 origin = stance.pos * (PLANET_RADIUS_M + ground_height_m + stance.ground_m);
    const BodyPhases phases{
        .legs = stance.leg_lengths, .ramp = stance.ramp, .all_legs = 1, .build = 1, .hinge = stance.sill_m};
    return PlacedBody{frame_at(origin, normalize_or(stance.body_up, stance.pos), stance.heading),
                      collision::shapes_extent(hopper_parts()->parts, phases), phases, std::nullopt, hopper_parts()};
}

} // namespace vantrel::mesh
