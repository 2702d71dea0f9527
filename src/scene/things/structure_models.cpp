#include "scene/things/structure_models.h"

#include "models/interior.h"
#include "models/solids/building_layout.h"
#include "models/structures.h"
#include "scene/things/sky_cover.h"

#include <algorithm>
#include <utility>

namespace vantrel::structures {
namespace {

static_assert(BUILDING_KIND_COUNT == 11, "structure_kind.glsl needs the new number of kinds too");

// In anim.w, beside the spin markers; as in structure.glsl. A leaf has LEAF_FROM less the height of its top there.
constexpr f32 INDOORS = 3, PLATED = 4, TRIM = 5, TANK = 6, SOLAR = 7, LEAF_FROM = -1;
constexpr f32 PILLAR_DEPTH = 0.4f;   // of the radius
constexpr f32 PILLAR_SPREAD = 0.75f; // keeps them under the smallest foundation
constexpr f32 FOUNDATION_TOP = 1.1f;
constexpr f32 HALO_FROM_GLOW = 0.3f, LARGEST_LIGHT = 1.3f;
constexpr i32 BOX_VERTICES = 24; // the fewest of a whole part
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
    for (usize i = 0; has_closed_hall(kind) && i < doors.size(); ++i) {
        const PortStub& door = doors[i];
        const f32 inner = (hall->half_depth - WALL_MARGIN) * mesh::facing(door);
        const f32 outer = door.z + WALL_MARGIN * mesh::facing(door), half = door.half_width - 0.05f;
        shape.doorway_low[i] = {door.x - half, hall->floor + 0.04f, min(inner, outer)};
        shape.doorway_high[i] = {door.x + half, tops[i] - 0.05f, max(inner, outer)};
    }
}

// What a triangle is made of follows from its shape: the broad ones are plated, the upper bevels bear the side's
// colour.
f32 finish_of(const MeshVertex& a, const MeshVertex& b, const MeshVertex& c) {
    const Vec3 ab = b.position - a.position, ac = c.position - a.position;
    const f32 longest = std::max({length(ab), length(ac), length(ac - ab), 1e-6f});
    const f32 width = length(cross(ab, ac)) / longest;
    if (a.normal != b.normal || a.normal != c.normal) return width > 0.25f && std::abs(a.normal.y) < 0.3f ? TANK : 0;
    if (std::abs(a.normal.y - std::sqrt(0.5f)) < 0.01f && width > 0.12f && longest > 1.5f && a.position.y > 1)
        return TRIM;
    if (width > 0.5f && a.normal.y > 0.99f && a.colour.z > 3.5f * a.colour.x) return SOLAR; // nothing else is so blue
    return width > 0.6f ? PLATED : 0;
}

void choose_finishes(Mesh& hull) {
    for (usize i = 0; i + 2 < hull.indices.size(); i += 3) {
        const auto corner = [&](usize k) -> MeshVertex& { return hull.vertices[hull.indices[i + k]]; };
        const f32 finish = finish_of(corner(0), corner(1), corner(2));
        for (usize k = 0; k < 3; ++k)
            if (corner(k).anim.w == 0 && corner(k).anim.y < 0.15f) corner(k).anim.w = finish;
    }
}

// Where a plant without a hull has a band painted around its foundation; 0 for the others.
f32 rim_radius(BuildingKind kind, const Mesh& plant) {
    if (has_closed_hall(kind)) return 0;
    f32 diagonal = 0;
    for (const MeshVertex& vertex : plant.vertices)
        if (const Vec3 p = vertex.position;
            p.y < FOUNDATION_TOP && vertex.normal.y > 0.99f && !mesh::is_port_stub(vertex))
            diagonal = max(diagonal, (std::abs(p.x) + std::abs(p.z)) * std::sqrt(0.5f));
    return 0.88f * diagonal;
}

// One quad for each small bright light: a run of glowing vertices that lie close together.
Mesh halos(const Mesh& hull) {
    const auto is_light = [](const MeshVertex& vertex) { return vertex.anim.y >= HALO_FROM_GLOW; };
    Mesh quads;
    for (auto first = hull.vertices.begin(), end = first; first != hull.vertices.end(); first = end) {
        end = std::find_if(first + 1, hull.vertices.end(), [&](const MeshVertex& vertex) {
            return vertex.anim != first->anim || length(vertex.position - first->position) > LARGEST_LIGHT;
        });
        if (!is_light(*first) || end - first < BOX_VERTICES) continue;
        Vec3 centre;
        for (auto vertex = first; vertex != end; ++vertex) centre += vertex->position / f32(end - first);
        const f32 radius_m = first->anim.y > 1 ? 2.0f : 1.3f;
        Mesh quad{.indices = {0, 1, 2, 2, 1, 3}};
        for (const Vec2 corner : {Vec2{-1, -1}, {1, -1}, {-1, 1}, {1, 1}})
            quad.vertices.push_back({centre, {corner.x, corner.y, radius_m}, first->colour, first->anim});
        join(quads, quad);
    }
    return quads;
}

Mesh pillars(f32 radius) {
    Mesh four = mesh::building_pillars();
    for (MeshVertex& vertex : four.vertices) {
        const Vec3 p = vertex.position;
        vertex.position = Vec3{PILLAR_SPREAD * p.x, PILLAR_DEPTH * p.y, PILLAR_SPREAD * p.z} * radius;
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
        shape.radius_height_lift_rim = {extent.radius, extent.height,
                                        kind == BuildingKind::RoboFactory ? mesh::FACTORY_GATE_LIFT : mesh::DOOR_LIFT,
                                        rim_radius(kind, outside)};
        fit_doors(kind, outside, shape);
        choose_finishes(outside);
        join(outside, pillars(extent.radius));
        if (!has_closed_hall(kind))
            join(outside, std::exchange(hall, {})); // an open gallery
        else if (const auto room = interior::hall(kind))
            shape.hall = {room->half_width, room->ceiling, room->half_depth, 0};
        for (MeshVertex& vertex : hall.vertices) vertex.anim.w = INDOORS;

        kinds[index_of(kind)] = {join(all, outside), join(all, hall), join(all, halos(outside))};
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
