#include "models/mesh/mesh.h"

#include "base/exact_math.h"
#include "models/mesh/emitters.h"

#include <cmath>

namespace vantrel::mesh {

Extent model_extent(const Mesh& mesh) {
    Extent extent{0.001f, 0.001f};
    for (const MeshVertex& vertex : mesh.vertices) {
        if (is_port_stub(vertex)) continue;
        const Vec3 p = vertex.position;
        extent.radius = max(extent.radius, std::sqrt(p.x * p.x + p.z * p.z));
        extent.height = max(extent.height, p.y);
    }
    return extent;
}

u32 vertex_count(const Mesh& mesh) { return static_cast<u32>(mesh.vertices.size()); }

void stamp(Mesh& mesh, u32 first, f32 Anim::*value, f32 to) {
    for (u32 i = first; i < vertex_count(mesh); ++i) mesh.vertices[i].anim.*value = to;
}

void push_indices(Mesh& mesh, u32 base, std::initializer_list<u32> offsets) {
    for (const u32 offset : offsets) mesh.indices.push_back(base + offset);
}

void index_ribbon(Mesh& mesh, u32 base, u32 segments) {
    for (u32 k = 0; k < segments; ++k) push_indices(mesh, base + 2 * k, {0, 1, 2, 1, 3, 2});
}

void index_rings(Mesh& mesh, u32 base, u32 bands, u32 segments) {
    const u32 ring = segments + 1;
    for (u32 band = 0; band < bands; ++band)
        for (u32 k = 0; k < segments; ++k) push_indices(mesh, base + band * ring + k, {0, ring, 1, ring, ring + 1, 1});
}

f32 turn_step(u32 k, u32 steps) { return static_cast<f32>(k) * TURN / static_cast<f32>(steps); }

Vec3 on_circle(f32 angle, f32 radius) { return {radius * exact::cos(angle), 0, radius * exact::sin(angle)}; }

Vec3 on_sphere(f32 polar, f32 azimuth) {
    const f32 ring = exact::sin(polar);
    return {ring * exact::sin(azimuth), exact::cos(polar), ring * exact::cos(azimuth)};
}

Vec3 unit_or_zero(Vec3 v, f32 least_length) { return v / max(length(v), least_length); }

RingBasis ring_basis(Vec3 axis) {
    const Vec3 reference = std::abs(axis.y) > 0.9f ? Vec3{1, 0, 0} : UP;
    const Vec3 u = unit_or_zero(cross(reference, axis));
    return {u, cross(axis, u)};
}

Vec3 RingBasis::at(f32 angle) const { return u * exact::cos(angle) + w * exact::sin(angle); }

} // namespace vantrel::mesh
