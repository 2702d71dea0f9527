#include "scene/things/structure_models.h"

#include "models/interior.h"
#include "models/solids/building_layout.h"
#include "models/structures.h"
#include "scene/things/sky_cover.h"

#include <algorithm>
#include <utility>

namespace vantrel::structures {
namespace {

// In anim.w, beside the spin markers. A leaf gets the height of its top there, as a number below both.
constexpr f32 INDOORS = 3, LEAF_FROM = -1;
constexpr f32 PILLAR_DEPTH = 0.4f; // of the radius
constexpr f32 WALL_MARGIN = 0.3f;

usize door_nearest(std::span<const PortStub> doors, Vec3 point) {
    const auto away = [&](const PortStub& door) { return length(Vec2{door.x - point.x, door.z - point.z}); };
    return usize(std::ranges::min_element(doors, {}, away) - doors.begin());
}

// Gives each leaf the number of its door from 1, and tells it where to vanish into its lintel.
void fit_doors(BuildingKind kind, Mesh& hull, StructureModels::Shape& shape) {
    const std::span<const PortStub> doors = mesh::port_stubs_for_kind(kind);
    const auto hall = interior::hall(kind);
    const auto is_leaf = [&](const MeshVertex& vertex) { return hall && vertex.anim.z >= mesh::FACTORY_GATE; };
    std::array<f32, MOST_DOORS> tops{};
    for (const MeshVertex& vertex : hull.vertices)
        if (is_leaf(vertex)) {
            f32& top = tops[door_nearest(doors, vertex.position)];
            top = max(top, vertex.position.y);
        }
    for (MeshVertex& vertex : hull.vertices)
        if (is_leaf(vertex)) {
            const usize door = door_nearest(doors, vertex.position);
            vertex.anim.z = f32(door + 1);
            vertex.anim.w = LEAF_FROM - tops[door];
        }
    for (usize i = 0; hall && kind < BuildingKind::FuelPlant && i < doors.size(); ++i) {
        const PortStub& door = doors[i];
        const f32 inner = (hall->half_depth - WALL_MARGIN) * mesh::facing(door);
        const f32 outer = door.z + WALL_MARGIN * mesh::facing(door), half = door.half_width - 0.05f;
        shape.doorway_low[i] = {door.x - half, hall->floor + 0.04f, min(inner, outer)};
        shape.doorway_high[i] = {door.x + half, tops[i] - 0.05f, max(inner, outer)};
    }
}

Mesh pillars(f32 radius) {
    Mesh four = mesh::building_pillars();
    for (MeshVertex& vertex : four.vertices) {
        vertex.position *= radius;
        vertex.position.y *= PILLAR_DEPTH;
    }
    return four;
}

} // namespace

StructureModels::StructureModels() {
    Mesh all;
    std::array<Shape, BUILDING_KIND_COUNT> kind_shapes;
    std::vector<u8> covers;
    for (const BuildingKind kind : BUILDING_KINDS) {
        Mesh outside = build_building_mesh(kind), hall = interior::interior_mesh(kind).mesh;
        const mesh::Extent extent = mesh::model_extent(outside);
        Shape& shape = kind_shapes[index_of(kind)];
        shape.radius_height_lift = {extent.radius, extent.height,
                                    kind == BuildingKind::RoboFactory ? mesh::FACTORY_GATE_LIFT : mesh::DOOR_LIFT};
        fit_doors(kind, outside, shape);
        join(outside, pillars(extent.radius));
        // The plants of the fuel chain have an open gallery for a hall.
        if (kind >= BuildingKind::FuelPlant) join(outside, std::exchange(hall, {}));
        for (MeshVertex& vertex : hall.vertices) vertex.anim.w = INDOORS;

        kinds[index_of(kind)] = {join(all, outside), join(all, hall)};
        append_sky_cover(covers, outside, extent);
    }
    model.emplace("structures", all);
    gpu::write(shapes, kind_shapes);
    cover = gpu::make_texture({.label = "structure-cover",
                               .format = gpu::Format::R8,
                               .width = COVER_SIDE,
                               .height = COVER_SIDE,
                               .depth = COVER_LEVELS * BUILDING_KIND_COUNT,
                               .shape = gpu::Shape::Volume});
    gpu::write_level(cover, 0, covers);
}

void StructureModels::bind(gpu::Pass& pass) const {
    gpu::bind(pass, 3, shapes);
    gpu::bind(pass, 1, cover, sampler);
}

} // namespace vantrel::structures
