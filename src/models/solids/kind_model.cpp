#include "models/solids/kind_model.h"

#include <cmath>

#include "base/scalar.h"
#include "models/collision.h"
#include "models/interior.h"
#include "models/mesh/port_stubs.h"
#include "models/solids/building_parts.h"
#include "models/structures.h"

namespace vantrel::mesh {
namespace {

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
