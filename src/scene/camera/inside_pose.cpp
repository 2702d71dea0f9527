#include "scene/camera/inside_pose.h"

#include "base/log.h"
#include "base/sphere.h"
#include "models/interior.h"
#include "models/mesh/port_stubs.h"
#include "models/structures.h"
#include "planet/terrain.h"

#include <algorithm>
#include <tuple>

// Places in a hall are metres along the building's own x and z.
namespace vantrel {
namespace {

constexpr BodyPhases FINISHED{.build = 1};
constexpr f32 EYE_HEIGHT_M = 1.55f;
constexpr f32 ELBOW_ROOM_M = 0.6f;
constexpr f32 SHALLOW_HALL_M = 6;
constexpr f32 BLOCKED_BELOW_M = 2.2f, FAR_ENOUGH_M = 6;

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

struct Outlook {
    Vec3 eye, target;
};

// To the nearest face, as far as it matters; 0 from within a solid.
f32 free_way(std::span<const Vec3> corners, Vec3 from, Vec3 ray) {
    f32 nearest = FAR_ENOUGH_M;
    bool from_behind = false;
    for (usize i = 0; i + 2 < corners.size(); i += 3) {
        const Vec3 edge1 = corners[i + 1] - corners[i], edge2 = corners[i + 2] - corners[i], offset = from - corners[i];
        const Vec3 p = cross(ray, edge2), q = cross(offset, edge1);
        const f32 facing = dot(edge1, p);
        if (std::abs(facing) < 1e-9f) continue;
        const f32 u = dot(offset, p) / facing, v = dot(ray, q) / facing, way = dot(edge2, q) / facing;
        if (u < 0 || v < 0 || u + v > 1 || way < 0 || way >= nearest) continue;
        nearest = way;
        from_behind = facing < 0;
    }
    return from_behind ? 0 : nearest;
}

// The typical depth of the picture, in metres. What stands right before the eye weighs most.
f32 depth_of(std::span<const Vec3> corners, const Outlook& outlook) {
    const Vec3 ahead = normalize(outlook.target - outlook.eye), right = normalize(cross(ahead, Vec3{0, 1, 0}));
    f32 nearness = 0;
    for (const f32 across : {-0.6f, -0.3f, 0.0f, 0.3f, 0.6f})
        for (const f32 up : {-0.3f, 0.0f, 0.3f})
            nearness +=
                1 /
                max(free_way(corners, outlook.eye, normalize(ahead + right * across + cross(right, ahead) * up)), 0.1f);
    return 15 / nearness;
}

// The solids know only the coarse fittings, and a narrow hall is full of pipes and tanks besides. Where those block
// the view, the drawn faces choose another spot.
Outlook unblocked(const SpecTable& specs, BuildingKind kind, const Hall& hall, Outlook best) {
    const ModelScale scale = objects::model_scale(specs, kind);
    std::vector<Vec3> corners;
    for (const Mesh& model : {structures::shipped_building_mesh(kind), interior::interior_mesh(kind).mesh}) {
        for (const u32 index : model.indices) {
            const Vec3 corner = model.vertices[index].position;
            corners.push_back(
                {corner.x * f32(scale.radial), corner.y * f32(scale.vertical), corner.z * f32(scale.radial)});
        }
    }
    f32 deepest = depth_of(corners, best);
    if (deepest >= BLOCKED_BELOW_M) return best;
    for (const f32 along : {0.95f, -0.95f, 0.75f, -0.75f, 0.55f, -0.55f}) {
        for (const f32 aside : {0.0f, 0.6f, -0.6f}) {
            for (const f32 height_m : {1.1f, 1.7f}) {
                const Outlook tried{{aside * hall.half_x, hall.floor + height_m, along * hall.half_z},
                                    {0, hall.floor + 1, 0}};
                const f32 depth = depth_of(corners, tried);
                if (depth > deepest) std::tie(best, deepest) = std::pair(tried, depth);
            }
        }
    }
    return best;
}

} // namespace

ViewPose pose_inside_building(const SpecTable& specs, const StandingBuilding& building, const Terrain& terrain,
                              f64 turn_degrees, f64 step_back_m, bool print) {
    const BuildingKind kind = building.kind;
    const Hall hall = hall_of(specs, kind);
    const auto doors = mesh::port_stubs_for_kind(kind);
    const auto& parts = mesh::building_parts(specs, kind).parts;
    const f32 back_m = std::abs(step_back_m) > 0.001 ? f32(step_back_m) : 0.75f * hall.half_z;
    const Vec2 spot = clear_spot(parts, hall, -door_side(doors, turn_degrees) * back_m),
               sight = sight_in(parts, doors, hall);
    const bool shallow = hall.half_z < SHALLOW_HALL_M;
    Outlook outlook{{spot.x, hall.floor + (shallow ? 0.8f * (hall.ceiling - hall.floor) : EYE_HEIGHT_M), spot.y},
                    {sight.x, hall.floor + (shallow ? 0.4f : 1.0f), sight.y}};
    if (step_back_m == 0) outlook = unblocked(specs, kind, hall, outlook);
    if (print)
        log::print("INSIDE: {} зал полу-x {:.2f} полу-z {:.2f} м, глубина {:.2f}, отход {:.2f}; "
                   "глаз в осях здания x {:.2f} z {:.2f} м",
                   name_of(kind), hall.half_x, hall.half_z, hall.half_z, back_m, outlook.eye.x, outlook.eye.z);

    const BodyFrame frame =
        mesh::building_pose(specs, kind, building.normal, building.heading, terrain, Tilt::WithGround);
    const auto in_world = [&](Vec3 place) {
        return frame.origin + frame.right * f64{place.x} + frame.up * f64{place.y} + frame.forward * f64{place.z};
    };
    return {in_world(outlook.eye), in_world(outlook.target), building.normal, radians(62.0f)};
}

} // namespace vantrel
