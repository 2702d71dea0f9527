#include "scene/globe/cap_mesh.h"

#include "scene/camera/orbit_camera.h"

#include <array>
#include <span>

namespace vantrel::globe {
namespace {

constexpr f64 R = PLANET_RADIUS_M;
constexpr u32 RINGS = CapMesh::RINGS, SECTORS = CapMesh::SECTORS;
constexpr f64 BEYOND_HORIZON = 0.06; // radians; mountains show from behind it
constexpr f64 LEAST_INNER_M = 80;    // the ground has no folds that a finer mesh would find

f64 cap_angle(const CapView& view) { return min(std::acos(R / (R + view.altitude_m)) * 1.05 + BEYOND_HORIZON, 1.62); }

f64 inner_angle(const CapView& view) {
    return min(angle_of_metres(max(view.spread * view.altitude_m, LEAST_INNER_M)), cap_angle(view));
}

f64 ring_growth(const CapMesh& cap) { return std::log1p(cap.cap_angle / cap.inner_angle) / RINGS; }
f64 ring_angle(const CapMesh& cap, u32 ring) { return cap.inner_angle * std::expm1(ring_growth(cap) * ring); }

u32 vertex_index(u32 ring, u32 sector) { return ring * SECTORS + sector % SECTORS; }

using Triangle = std::array<u32, 3>;

std::array<Triangle, 2> triangles_of(u32 ring, u32 sector) {
    const u32 a = vertex_index(ring, sector), b = a + SECTORS, c = vertex_index(ring, sector + 1), d = c + SECTORS;
    return {{{a, b, c}, {b, d, c}}};
}

// The ground without the folds that vertices so far apart would miss.
f64 height_for_spacing(const Terrain& terrain, DVec3 direction, f64 spacing_m) {
    const f64 level = clamp(std::log2(spacing_m / terrain.metres_per_texel), 0.0, f64(terrain.levels->size() - 1));
    const usize finer = usize(level);
    const f64 height = terrain.height_at_lod(direction, finer, 0, spacing_m);
    const f64 share = level - f64(finer);
    return share < 0.001 ? height : mix(height, terrain.height_at_lod(direction, finer + 1, 0, spacing_m), share);
}

// From the vertex's four neighbours.
DVec3 normal_at(std::span<const DVec3> points, u32 ring, u32 sector) {
    const auto at = [&](u32 r, u32 s) { return points[vertex_index(min(r, RINGS), s)]; };
    const DVec3 outer = at(ring + 1, sector);
    const DVec3 inner = ring == 0 ? at(1, sector + SECTORS / 2) : at(ring - 1, sector);
    const DVec3 left = ring == 0 ? at(1, sector + SECTORS / 4) : at(ring, sector + 1);
    const DVec3 right = ring == 0 ? at(1, sector + 3 * SECTORS / 4) : at(ring, sector + SECTORS - 1);
    return normalize(cross(outer - inner, left - right));
}

// How far along the ray the triangle is met, behind its start as well.
std::optional<f64> ray_hit(const CapMesh& cap, const Triangle& triangle, DVec3 start, DVec3 ray) {
    constexpr f64 SLACK = 1e-7;
    const auto corner = [&](usize k) { return to_f64(cap.vertices[triangle[k]].position); };
    const DVec3 edge1 = corner(1) - corner(0), edge2 = corner(2) - corner(0), offset = start - corner(0);
    const DVec3 p = cross(ray, edge2), q = cross(offset, edge1);
    const f64 determinant = dot(edge1, p);
    if (std::abs(determinant) < 1e-12) return std::nullopt;
    const f64 u = dot(offset, p) / determinant, v = dot(ray, q) / determinant;
    if (u < -SLACK || v < -SLACK || u + v > 1 + SLACK) return std::nullopt;
    return dot(edge2, q) / determinant;
}

} // namespace

CapView cap_view(const OrbitCamera& camera, f64 aspect) {
    if (!camera.pose)
        return {camera.focus, camera.altitude_m, camera.ground_m,
                std::hypot(aspect, 1.0) * std::tan(camera.effective_fov() / 2)};
    const DVec3 eye = camera.pose->eye;
    return {normalize(eye), max(length(eye) - R - camera.ground_m, LEAST_INNER_M), camera.ground_m, 1};
}

bool needs_rebuild(const CapView& built, const CapView& wanted) {
    return chord(built.focus, wanted.focus) > 0.3 * inner_angle(wanted) ||
           std::abs(wanted.altitude_m - built.altitude_m) > 0.3 * built.altitude_m + 1 ||
           std::abs(wanted.ground_m - built.ground_m) > 40;
}

CapMesh build_cap_mesh(const Terrain& terrain, CapView view) {
    view.altitude_m = max(view.altitude_m, 0.0);
    // On the ground, so that the nearest vertices have the smallest numbers.
    const DVec3 origin = view.focus * (R + view.ground_m);
    CapMesh cap{std::vector<GlobeVertex>((RINGS + 1) * SECTORS), origin, view.focus, inner_angle(view),
                cap_angle(view)};

    const auto [first, second] = tangent_basis(view.focus);
    std::array<DVec3, SECTORS> spokes;
    for (u32 sector = 0; sector < SECTORS; ++sector)
        spokes[sector] = first * std::cos(TAU * sector / SECTORS) + second * std::sin(TAU * sector / SECTORS);

    std::vector<DVec3> points(cap.vertices.size());
    for (u32 ring = 0; ring <= RINGS; ++ring) {
        const f64 angle = ring_angle(cap, ring), sine = std::sin(angle), cosine = std::cos(angle);
        const f64 spacing_m = R * max(ring_angle(cap, ring + 1) - angle, sine * TAU / SECTORS);
        for (u32 sector = 0; sector < SECTORS; ++sector) {
            const DVec3 direction = spokes[sector] * sine + view.focus * cosine;
            const u32 index = vertex_index(ring, sector);
            points[index] = direction * (R + height_for_spacing(terrain, direction, spacing_m)) - origin;
            cap.vertices[index] = {.position = to_f32(points[index]), .spacing_m = f32(spacing_m)};
        }
    }
    for (u32 ring = 0; ring <= RINGS; ++ring)
        for (u32 sector = 0; sector < SECTORS; ++sector)
            cap.vertices[vertex_index(ring, sector)].normal = to_f32(normal_at(points, ring, sector));
    return cap;
}

std::vector<u32> cap_indices() {
    std::vector<u32> indices;
    for (u32 ring = 0; ring < RINGS; ++ring)
        for (u32 sector = 0; sector < SECTORS; ++sector)
            for (const Triangle& triangle : triangles_of(ring, sector))
                indices.insert(indices.end(), triangle.begin(), triangle.end());
    return indices;
}

std::optional<f64> surface_height(const CapMesh& cap, DVec3 direction) {
    const DVec3 ray = normalize_or(direction, cap.focus);
    const f64 angle = central_angle(ray, cap.focus);
    if (angle > cap.cap_angle) return std::nullopt;
    const auto [first, second] = tangent_basis(cap.focus);
    const u32 sector = u32(wrap(std::atan2(dot(ray, second), dot(ray, first)), TAU) / TAU * SECTORS);
    const u32 ring = u32(std::log1p(angle / cap.inner_angle) / ring_growth(cap));
    for (const u32 r : {ring, ring + 1, ring - 1}) {
        if (r >= RINGS) continue;
        for (const u32 s : {sector, sector + 1, sector + SECTORS - 1})
            for (const Triangle& triangle : triangles_of(r, s))
                if (const auto hit = ray_hit(cap, triangle, ray * R - cap.origin, ray)) return hit;
    }
    return std::nullopt;
}

} // namespace vantrel::globe
