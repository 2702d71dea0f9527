#include "models/solids/robot_parts.h"

#include "base/exact_math.h"
#include "base/scalar.h"
#include "models/solids/mesh_boxes.h"

#include <cmath>

namespace vantrel::mesh {
namespace {

constexpr f64 METRES_PER_PART_UNIT = 0.36;
constexpr f32 FOOT_DEPTH = 0.128f; // below the mesh origin, in mesh units
constexpr f32 LEG_RADIUS = 0.095f;
constexpr f32 LEG_HALF_LENGTH = 0.2114413f;
constexpr f32 LEG_SPLAY_RAD = 0.2053954f;
constexpr Vec3 LEG_CENTRES[] = {
    {-0.2975f, 0.3f, 0.33f}, {0.2975f, 0.3f, -0.33f}, {0.2975f, 0.3f, 0.33f}, {-0.2975f, 0.3f, -0.33f}};

struct RobotMeasures {
    Bounds body;
    Bounds other_chains;
    f32 top = 0;
    f32 largest_extent = 0;
};

RobotMeasures measure_robot() {
    const Mesh model = robot_mesh(true);
    const Bounds whole = bounds_where(model, [](const MeshVertex&) { return true; });
    const Vec3 size = whole.high - whole.low;
    return {.body = bounds_where(model, [](const MeshVertex& vertex) { return vertex.anim.x < 0; }),
            .other_chains = bounds_where(model, [](const MeshVertex& vertex) { return vertex.anim.x > 3.5f; }),
            .top = whole.high.y,
            .largest_extent = max(max(size.x, size.y), max(size.z, 0.001f))};
}

const RobotMeasures& measures() {
    static const RobotMeasures measured = measure_robot();
    return measured;
}

CollisionPart leg_capsule(u8 leg, f32 k) {
    const Vec3 centre = LEG_CENTRES[leg];
    CollisionPart capsule =
        static_part(PartShape::Capsule, {LEG_RADIUS * k, LEG_HALF_LENGTH * k, 0},
                    {.centre = centre * k, .roll = std::copysign(LEG_SPLAY_RAD, centre.x)}, PartCategory::Leg);
    capsule.category_index = leg;
    return capsule;
}

} // namespace

std::vector<CollisionPart> robot_parts() {
    const RobotMeasures& robot = measures();
    const f32 k = 2 / robot.largest_extent;
    const auto box = [k](const Bounds& bounds, PartCategory category) {
        return static_part(PartShape::Box, bounds.half() * k, {bounds.centre() * k}, category);
    };
    std::vector<CollisionPart> parts{box(robot.body, PartCategory::Hull)};
    for (u8 leg = 0; leg < std::size(LEG_CENTRES); ++leg) parts.push_back(leg_capsule(leg, k));
    if (!robot.other_chains.empty()) parts.push_back(box(robot.other_chains, PartCategory::Mast));
    return parts;
}

RobotSize robot_scale_and_reach() {
    f32 reach = 0;
    for (const CollisionPart& part : robot_parts()) {
        if (part.category != PartCategory::Leg) continue;
        reach = max(reach, part.dims.x + std::abs(part.pose0.centre.x + exact::sin(part.pose0.roll) * part.dims.y));
    }
    return {METRES_PER_PART_UNIT * 2 / measures().largest_extent, reach};
}

f32 robot_metres_per_unit() { return 2 / measures().largest_extent; }

f32 robot_height() { return (measures().top + FOOT_DEPTH) * 2 / measures().largest_extent; }

} // namespace vantrel::mesh
