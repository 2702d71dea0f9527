#include "models/mesh/emitters.h"

#include <cmath>

namespace vantrel::mesh {
namespace {

constexpr u32 ROUND_SEGMENTS = 18;
constexpr u32 SPHERE_BANDS = 4;
constexpr f32 LEAST_SIZE = 0.0001f;

// One bottom and one top vertex of a cone's side.
void push_column(Mesh& mesh, Vec3 base, Cone cone, f32 angle, f32 slope, Colour colour, f32 glow) {
    const Vec3 out = on_circle(angle);
    const Vec3 normal = Vec3{out.x, slope, out.z} / std::sqrt(slope * slope + 1);
    mesh.vertices.push_back({base + out * cone.bottom_radius, normal, colour, {RIGID, glow}});
    mesh.vertices.push_back({base + out * cone.top_radius + UP * cone.height, normal, colour, {RIGID, glow}});
}

// The same triangles as `index_ribbon`, with every second one starting at another corner.
void index_band(Mesh& mesh, u32 base, u32 segments) {
    for (u32 k = 0; k < segments; ++k) push_indices(mesh, base + 2 * k, {0, 1, 2, 2, 1, 3});
}

// Makes one vertex from each direction of a coarse sphere.
template <class MakeVertex>
void push_sphere(Mesh& mesh, u32 segments, MakeVertex make_vertex) {
    index_rings(mesh, vertex_count(mesh), SPHERE_BANDS, segments);
    for (u32 ring = 0; ring <= SPHERE_BANDS; ++ring)
        for (u32 k = 0; k <= segments; ++k)
            mesh.vertices.push_back(make_vertex(on_sphere(turn_step(ring, 2 * SPHERE_BANDS), turn_step(k, segments))));
}

} // namespace

void push_cone_side(Mesh& mesh, Vec3 base, Cone cone, u32 segments, Colour colour, f32 glow) {
    const f32 slope = (cone.bottom_radius - cone.top_radius) / max(cone.height, LEAST_SIZE);
    index_ribbon(mesh, vertex_count(mesh), segments);
    for (u32 k = 0; k <= segments; ++k) push_column(mesh, base, cone, turn_step(k, segments), slope, colour, glow);
}

void push_disc(Mesh& mesh, Vec3 centre, f32 radius, Vec3 normal, u32 segments, Colour colour, f32 glow) {
    const u32 base = vertex_count(mesh);
    mesh.vertices.push_back({centre, normal, colour, {RIGID, glow}});
    for (u32 k = 0; k <= segments; ++k)
        mesh.vertices.push_back({centre + on_circle(turn_step(k, segments), radius), normal, colour, {RIGID, glow}});
    for (u32 k = 1; k <= segments; ++k) push_indices(mesh, base, {0, k, k + 1});
}

void push_cylinder(Mesh& mesh, Vec3 base, f32 radius, f32 height, Colour colour, f32 glow) {
    push_cone_side(mesh, base, {radius, radius, height}, ROUND_SEGMENTS, colour, glow);
    push_disc(mesh, base + UP * height, radius, UP, ROUND_SEGMENTS, colour, glow);
}

void push_frustum(Mesh& mesh, Vec3 base, Cone cone, Colour colour, f32 glow) {
    push_cone_side(mesh, base, cone, ROUND_SEGMENTS, colour, glow);
    if (cone.bottom_radius >= LEAST_SIZE) push_disc(mesh, base, cone.bottom_radius, -UP, ROUND_SEGMENTS, colour, glow);
    if (cone.top_radius >= LEAST_SIZE)
        push_disc(mesh, base + UP * cone.height, cone.top_radius, UP, ROUND_SEGMENTS, colour, glow);
}

void push_tube(Mesh& mesh, Vec3 base, f32 radius, f32 height, Colour colour) {
    push_cone_side(mesh, base, {radius, radius, height}, ROUND_SEGMENTS, colour, 0);
}

void push_cone_band(Mesh& mesh, f32 base_y, Cone cone, Arc arc, Colour colour) {
    constexpr u32 SEGMENTS = 14;
    const f32 slope = (cone.bottom_radius - cone.top_radius) / max(cone.height, 0.001f);
    index_band(mesh, vertex_count(mesh), SEGMENTS);
    for (u32 k = 0; k <= SEGMENTS; ++k) {
        const f32 angle = arc.start + static_cast<f32>(k) / SEGMENTS * (arc.end - arc.start);
        push_column(mesh, UP * base_y, cone, angle, slope, colour, 0);
    }
}

void push_pipe(Mesh& mesh, Vec3 start, Vec3 end, f32 radius, Colour colour) {
    constexpr u32 SEGMENTS = 8;
    const Vec3 axis = unit_or_zero(end - start, LEAST_SIZE);
    const Vec3 u = unit_or_zero(cross(axis, std::abs(axis.y) < 0.9f ? UP : Vec3{1, 0, 0}), LEAST_SIZE);
    const RingBasis ring{u, cross(axis, u)};
    index_band(mesh, vertex_count(mesh), SEGMENTS);
    for (u32 k = 0; k <= SEGMENTS; ++k) {
        const Vec3 normal = ring.at(turn_step(k, SEGMENTS));
        for (const Vec3 centre : {start, end}) mesh.vertices.push_back({centre + normal * radius, normal, colour, {}});
    }
}

void push_strut(Mesh& mesh, Vec3 start, Vec3 end, f32 radius, Colour colour) {
    constexpr u32 SEGMENTS = 6;
    const RingBasis ring = ring_basis(unit_or_zero(end - start));
    index_rings(mesh, vertex_count(mesh), 1, SEGMENTS);
    for (const Vec3 centre : {start, end}) {
        for (u32 k = 0; k <= SEGMENTS; ++k) {
            const Vec3 normal = ring.at(turn_step(k, SEGMENTS));
            mesh.vertices.push_back({centre + normal * radius, normal, colour, {}});
        }
    }
}

void push_ellipsoid(Mesh& mesh, Vec3 centre, Vec3 radii, Colour colour) {
    push_sphere(mesh, 6, [&](Vec3 d) {
        return MeshVertex{centre + Vec3{radii.x * d.x, radii.y * d.y, radii.z * d.z},
                          unit_or_zero({d.x / radii.x, d.y / radii.y, d.z / radii.z}),
                          colour,
                          {}};
    });
}

void push_joint_sphere(Mesh& mesh, f32 leg, RobotPart joint, Colour colour) {
    push_sphere(mesh, 8, [&](Vec3 d) { return MeshVertex{d, d, colour, {leg, code(joint)}}; });
}

void push_bone_tube(Mesh& mesh, f32 leg, RobotPart bone, u32 segments, Vec2 offset, f32 radius_scale, Colour colour) {
    index_rings(mesh, vertex_count(mesh), 1, segments);
    for (const f32 along : {0.0f, 1.0f})
        for (u32 k = 0; k <= segments; ++k)
            mesh.vertices.push_back(
                {{offset.x, offset.y, radius_scale}, UP, colour, {leg, code(bone), along, turn_step(k, segments)}});
}

} // namespace vantrel::mesh
