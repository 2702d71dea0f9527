#include "scene/camera/inside_pose.h"

#include "base/log.h"
#include "base/sphere.h"
#include "models/mesh/port_stubs.h"
#include "planet/terrain.h"

#include <algorithm>

// Places in a hall are metres along the building's own x and z.
namespace vantrel {
namespace {

constexpr BodyPhases FINISHED{.build = 1};
constexpr f32 EYE_HEIGHT_M = 1.55f;
constexpr f32 ELBOW_ROOM_M = 0.6f;
constexpr f32 SHALLOW_HALL_M = 6;

struct Hall {
    f32 half_x = 2, half_z = 2;
    f32 floor = 0.05f, ceiling = 3.05f;
};

Hall hall_of(const SpecTable& specs, BuildingKind kind) {
    const auto& box = mesh::interior_box(specs, kind);
    if (!box) return {};
    return {box->half_width * box->radial_scale, box->half_depth * box->radial_scale,
            box->floor * box->vertical_scale + 0.05f, box->ceiling * box->vertical_scale};
}

f32 door_side(std::span<const PortStub> doors, f64 turn_degrees) {
    if (doors.empty()) return 1;
    const f64 share = turn_degrees / 360 - std::floor(turn_degrees / 360);
    return mesh::facing(doors[min(saturate_cast<usize>(share * f64(doors.size())), doors.size() - 1)]);
}

Vec2 clear_spot(std::span<const CollisionPart> parts, const Hall& hall, f32 back_z) {
    for (const f32 aside : {0.6f, -0.6f, 0.35f, -0.35f, 0.8f, -0.8f, 0.0f}) {
        for (const f32 back : {1.0f, 0.8f, 0.6f}) {
            const Vec3 eye{aside * hall.half_x, hall.floor + EYE_HEIGHT_M, back * back_z};
            const auto is_away = [eye](const CollisionPart& part) {
                return part.signed_distance(eye, FINISHED) <= -ELBOW_ROOM_M;
            };
            if (std::ranges::all_of(parts, is_away)) return {eye.x, eye.z};
        }
    }
    return {0.6f * hall.half_x, back_z};
}

f32 floor_area(const CollisionPart& part) {
    if (part.shape == PartShape::Box) return part.dims.x * part.dims.z;
    return part.dims.x * (part.shape == PartShape::Slab ? part.dims.y : part.dims.x);
}

// Half way to where most of the solids are, but never into a doorway.
Vec2 sight_in(std::span<const CollisionPart> parts, std::span<const PortStub> doors, const Hall& hall) {
    Vec3 sum;
    f32 area = 0;
    for (const CollisionPart& part : parts) {
        sum += part.animated_pose(FINISHED).centre * floor_area(part);
        area += floor_area(part);
    }
    if (area <= 0.001f) return {};
    Vec3 sight = sum * (0.5f / area);
    for (const PortStub& door : doors)
        if (std::abs(sight.x - door.x) < door.half_width && sight.z * mesh::facing(door) > 0)
            sight.x = door.x + std::copysign(1.6f * door.half_width, sight.x - door.x);
    return {clamp(sight.x, -0.8f * hall.half_x, 0.8f * hall.half_x),
            clamp(sight.z, -0.8f * hall.half_z, 0.8f * hall.half_z)};
}

} // namespace

ViewPose pose_inside_building(const SpecTable& specs, const StandingBuilding& building, const Terrain& terrain,
                              f64 turn_degrees, f64 step_back_m, bool print) {
    const BuildingKind kind = building.kind;
    const Hall hall = hall_of(specs, kind);
    const auto doors = mesh::port_stubs_for_kind(kind);
    const auto& parts = mesh::building_parts(specs, kind).parts;
    const f32 back_m = std::abs(step_back_m) > 0.001 ? f32(step_back_m) : 0.75f * hall.half_z;
    const Vec2 eye = clear_spot(parts, hall, -door_side(doors, turn_degrees) * back_m);
    if (print)
        log::print("INSIDE: {} зал полу-x {:.2f} полу-z {:.2f} м, глубина {:.2f}, отход {:.2f}; "
                   "глаз в осях здания x {:.2f} z {:.2f} м",
                   name_of(kind), hall.half_x, hall.half_z, hall.half_z, back_m, eye.x, eye.y);

    const BodyFrame frame =
        mesh::building_pose(specs, kind, building.normal, building.heading, terrain, Tilt::WithGround);
    const auto in_world = [&](Vec2 place, f32 above_floor_m) {
        return frame.origin + frame.right * f64{place.x} + frame.forward * f64{place.y} +
               frame.up * f64{hall.floor + above_floor_m};
    };
    const bool shallow = hall.half_z < SHALLOW_HALL_M;
    return {in_world(eye, shallow ? 0.8f * (hall.ceiling - hall.floor) : EYE_HEIGHT_M),
            in_world(sight_in(parts, doors, hall), shallow ? 0.4f : 1.0f), building.normal, radians(62.0f)};
}

} // namespace vantrel
