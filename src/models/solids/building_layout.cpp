#include "models/solids/building_layout.h"

#include "base/exact_math.h"
#include "base/scalar.h"
#include "models/interior.h"
#include "models/solids/building_parts.h"
#include "models/solids/mesh_boxes.h"
#include "models/solids/robot_parts.h"

#include <cmath>

namespace vantrel::mesh {
namespace {

constexpr f32 FLOOR_THICKNESS_M = 0.2f;
constexpr f32 GATEWAY_MARGIN_M = 0.3f;

CollisionPart floor_slab(f32 half_x, f32 half_z, f32 x, f32 top, f32 z) {
    return static_part(PartShape::Slab, {half_x, half_z, FLOOR_THICKNESS_M}, {{x, top - FLOOR_THICKNESS_M / 2, z}},
                       PartCategory::Ramp, PartSurface::Deck);
}

} // namespace

CollisionPart& BuildingLayout::box(Vec3 half, Vec3 centre, PartCategory category) {
    const auto scaled = [&](Vec3 v) { return Vec3{v.x * sx, v.y * sy, v.z * sx}; };
    return parts.emplace_back(static_part(PartShape::Box, scaled(half), {scaled(centre)}, category));
}

void BuildingLayout::cylinder(f32 radius, f32 half_height, Vec3 centre, PartCategory category) {
    box({radius, half_height, 0}, centre, category).shape = PartShape::Cylinder;
}

void BuildingLayout::door_panel(u8 door, Vec3 half, Vec3 centre, f32 lift) {
    CollisionPart& panel = box(half, centre, PartCategory::Door);
    panel.category_index = door;
    panel.phase = PartPhase::Door;
    panel.pose1.centre.y += lift * sy;
}

void BuildingLayout::niche(u8 door, Vec3 half, Vec3 centre) {
    CollisionPart& recess = box(half, centre, PartCategory::Niche);
    recess.category_index = door;
    recess.surface = PartSurface::Decor;
}

void BuildingLayout::interior_floor() {
    if (const auto hall = interior::hall(kind)) {
        parts.push_back(floor_slab(hall->half_width * sx, hall->half_depth * sx, 0, hall->floor * sy, 0));
    }
}

void BuildingLayout::passage(const PortStub& row) {
    const f32 outward = facing(row);
    const f32 x = row.x * sx;
    const f32 half_width = row.half_width * sx;
    const f32 door = row.z * sx;
    const f32 inner = door - clamp(std::abs(door) - 0.5f, 1.0f, 6.0f) * outward;

    const f32 outer = door + GATEWAY_MARGIN_M * outward;
    const f32 half_height = (robot_height() + GATEWAY_MARGIN_M) / 2;
    parts.push_back(static_part(PartShape::Box, {half_width, half_height, std::abs(outer - inner) / 2},
                                {{x, row.sill * sy + half_height, (inner + outer) / 2}}, PartCategory::Gateway,
                                PartSurface::Void));

    const auto hall = interior::hall(kind);
    const f32 ramp_top = door - RAMP_INSET * outward * sx;
    parts.push_back(floor_slab(half_width, std::abs(ramp_top - inner) / 2, x, (hall ? hall->floor : row.sill) * sy,
                               (inner + ramp_top) / 2));
}

void BuildingLayout::ramp(const PortStub& row) { port_ramp_part(row, sx, sy, parts); }

void port_ramp_part(const PortStub& row, f32 sx, f32 sy, std::vector<CollisionPart>& parts) {
    const f32 z_in = (row.z - RAMP_INSET * facing(row)) * sx;
    const f32 z_out = (row.z + RAMP_REACH * facing(row)) * sx;
    const f32 y_in = row.sill * sy;
    const f32 y_out = (row.sill - RAMP_DROP) * sy;
    const f32 fall = y_in - y_out;
    const f32 run = z_out - z_in;
    const f32 pitch = exact::atan2(fall, std::abs(run));
    const f32 half_length = 0.5f * std::sqrt(fall * fall + run * run);

    // `depth` is measured vertically, as in the mesh; `lift` is from the walking surface to the centre.
    const auto add = [&](PartShape shape, f32 x, f32 half_width, f32 depth, f32 lift) {
        const f32 thickness = depth * sy * exact::cos(pitch);
        const f32 half_run = half_length + depth / 2 * sy * exact::sin(pitch);
        const PartPose pose{
            {row.x * sx + x * sx, (y_in + y_out) / 2 + lift * sy, (z_in + z_out) / 2}, run >= 0 ? 0 : PI_F, pitch};
        const bool deck = shape == PartShape::Slab;
        const Vec3 dims =
            deck ? Vec3{half_width * sx, half_run, thickness} : Vec3{half_width * sx, thickness / 2, half_run};
        parts.push_back(
            static_part(shape, dims, pose, PartCategory::Ramp, deck ? PartSurface::Deck : PartSurface::Solid));
    };
    constexpr f32 rail_half_width = 0.09f;
    const f32 rail_x = row.half_width - rail_half_width;
    add(PartShape::Slab, 0, row.half_width, 0.4f, -0.2f);
    add(PartShape::Slab, -rail_x, rail_half_width, 0.14f, 0.03f);
    add(PartShape::Slab, rail_x, rail_half_width, 0.14f, 0.03f);
    add(PartShape::Box, 0, row.half_width, 5, -2.88f);
}

} // namespace vantrel::mesh
