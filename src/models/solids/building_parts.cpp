#include "models/solids/building_parts.h"

#include "base/scalar.h"
#include "models/collision.h"
#include "models/interior.h"
#include "models/mesh/port_stubs.h"
#include "models/solids/building_layout.h"
#include "models/solids/mesh_boxes.h"
#include "models/structures.h"

#include <cmath>

namespace vantrel::mesh {
namespace {

bool is_hull(const MeshVertex& vertex) { return !is_port_stub(vertex) && !(vertex.anim.z > 0.5f); }

void lay_door_panel(BuildingLayout& layout, const Mesh& model, u8 door) {
    const f32 marker = door == 0 ? FIRST_DOOR : SECOND_DOOR;
    const Bounds leaf =
        bounds_where(model, [&](const MeshVertex& vertex) { return std::round(vertex.anim.z) == marker; });
    if (!leaf.empty()) layout.door_panel(door, leaf.half(), leaf.centre());
}

void lay_from_mesh(BuildingLayout& layout, const Mesh& model) {
    for (const Bounds& hull : piece_boxes(model, connected_pieces(model), is_hull, BoxTies::ByPiece)) {
        layout.box(hull.half(), hull.centre());
    }
    layout.interior_floor();

    const auto rows = port_stubs_for_kind(layout.kind);
    const bool has_doors = layout.kind != BuildingKind::LandingPad;
    for (u8 door = 0; has_doors && door < rows.size(); ++door) lay_door_panel(layout, model, door);
    for (const PortStub& row : rows) {
        if (has_doors) layout.passage(row);
        layout.ramp(row);
    }
}

constexpr f64 FOOTPRINT_MARGIN_M = 1;

ModelScale fit_scale(const Mesh& model, const BuildingSpec& spec) {
    const auto extent = model_extent(model);
    return {spec.radius / extent.radius, spec.height / extent.height};
}

f64 measure_door_clearance(BuildingKind kind, ModelScale scale) {
    f64 farthest = 0;
    for (const PortStub& row : port_stubs_for_kind(kind)) farthest = max(farthest, f64{std::abs(row.z)});
    return farthest * scale.radial;
}

std::optional<InteriorBox> measure_interior(BuildingKind kind, ModelScale scale) {
    const auto hall = interior::hall(kind);
    if (!hall) return std::nullopt;
    return InteriorBox{hall->half_width,
                       hall->half_depth,
                       hall->floor,
                       hall->ceiling,
                       static_cast<f32>(scale.radial),
                       static_cast<f32>(scale.vertical)};
}

std::optional<Footprint> measure_footprint(std::vector<CollisionPart> parts, f64 radius) {
    std::erase_if(parts, [](const CollisionPart& part) {
        return part.surface != PartSurface::Solid || part.category == PartCategory::Ramp;
    });
    const Vec3 reach = collision::shapes_extent(parts, {.build = 1});
    if (!(reach.x > 0 && reach.z > 0)) return std::nullopt;
    return Footprint{min(reach.x + FOOTPRINT_MARGIN_M, radius), min(reach.z + FOOTPRINT_MARGIN_M, radius)};
}

} // namespace

std::vector<CollisionPart> make_building_parts(BuildingKind kind, const Mesh& model, ModelScale scale) {
    BuildingLayout layout{kind, static_cast<f32>(scale.radial), static_cast<f32>(scale.vertical)};
    switch (kind) {
    case BuildingKind::Fabricator: lay_fabricator(layout); break;
    case BuildingKind::RoboFactory: lay_robofactory(layout); break;
    case BuildingKind::Warehouse: lay_warehouse(layout); break;
    default: lay_from_mesh(layout, model);
    }
    return std::move(layout.parts);
}

KindModel measure_kind(const BuildingSpec& spec) {
    const Mesh model = structures::shipped_building_mesh(spec.kind);
    const ModelScale scale = fit_scale(model, spec);
    std::vector<CollisionPart> parts = make_building_parts(spec.kind, model, scale);

    BodyPhases all_open{.build = 1};
    all_open.doors.fill(1);
    const Vec3 half_extent = collision::shapes_extent(parts, all_open);
    return {.scale = scale,
            .door_clearance = measure_door_clearance(spec.kind, scale),
            .footprint = measure_footprint(parts, spec.radius),
            .interior = measure_interior(spec.kind, scale),
            .solids = std::make_shared<const PartList>(PartList{half_extent, std::move(parts)})};
}

} // namespace vantrel::mesh
