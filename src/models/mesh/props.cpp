#include "base/exact_math.h"
#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr u32 ROCK_BANDS = 5;
constexpr u32 ROCK_SEGMENTS = 8;

// 0..1
f32 rock_noise(u32 seed) {
    const u32 mixed = (seed ^ (seed >> 13)) * 1274126177u;
    return static_cast<f32>((mixed & 0xFFFF) ^ (mixed >> 16)) / 65535;
}

MeshVertex rock_vertex(u32 ring, u32 column) {
    const bool is_pole = ring == 0 || ring == ROCK_BANDS;
    const u32 ring_seed = ring * 73856093u;
    const u32 column_seed = is_pole ? 0 : (column % ROCK_SEGMENTS) * 19349663u;
    const f32 shade = rock_noise((ring_seed + 516992651u) ^ (column_seed + 58048989u)) * 0.2f + 0.82f;
    const f32 radius = rock_noise(ring_seed ^ column_seed) * 0.42f + 0.72f;

    const Vec3 out = on_sphere(turn_step(ring, 2 * ROCK_BANDS), turn_step(column, ROCK_SEGMENTS));
    const f32 dust = exact::pow(max(out.y, 0.0f), 0.7f);
    const Colour colour{0.1f + 0.085f * dust, 0.082f + 0.013f * dust, 0.07f - 0.028f * dust};
    return {{out.x * radius, max(out.y * radius * 0.62f + 0.4f, 0.0f), out.z * radius}, out, colour * shade, {}};
}

// Normals from the faces around each vertex, also across the seam.
void smooth_rock(Mesh& rock) {
    std::vector<Vec3> sums(rock.vertices.size());
    for (u32 i = 0; i < rock.indices.size(); i += 3) {
        const auto corner = [&](u32 k) { return rock.vertices[rock.indices[i + k]].position; };
        const Vec3 normal = cross(corner(1) - corner(0), corner(2) - corner(0));
        for (u32 k = 0; k < 3; ++k) sums[rock.indices[i + k]] += normal;
    }
    for (u32 first = 0; first < sums.size(); first += ROCK_SEGMENTS + 1) {
        sums[first] += sums[first + ROCK_SEGMENTS];
        sums[first + ROCK_SEGMENTS] = sums[first];
    }
    for (u32 i = 0; i < sums.size(); ++i)
        if (length(sums[i]) > 1e-6f) rock.vertices[i].normal = sums[i] / length(sums[i]);
}

} // namespace

Mesh rock_mesh() {
    Mesh rock;
    for (u32 ring = 0; ring <= ROCK_BANDS; ++ring)
        for (u32 column = 0; column <= ROCK_SEGMENTS; ++column) rock.vertices.push_back(rock_vertex(ring, column));
    index_rings(rock, 0, ROCK_BANDS, ROCK_SEGMENTS);
    smooth_rock(rock);
    return rock;
}

Mesh obstacle_cylinder() {
    constexpr u32 SEGMENTS = 14;
    constexpr f32 HEIGHT = 1.3f;
    Mesh mesh;
    push_cone_side(mesh, {}, {1, 1, HEIGHT}, SEGMENTS, {0.42f, 0.4f, 0.46f}, 0);
    push_disc(mesh, UP * HEIGHT, 1, UP, SEGMENTS, {0.55f, 0.54f, 0.6f}, 0);
    return mesh;
}

Mesh progress_ring() {
    constexpr u32 SEGMENTS = 96;
    constexpr Colour CYAN{0.2f, 0.85f, 1};
    Mesh mesh;
    for (u32 k = 0; k <= SEGMENTS; ++k) {
        const f32 share = static_cast<f32>(k) / SEGMENTS;
        const Vec3 out{exact::sin(share * TURN), 0, exact::cos(share * TURN)};
        mesh.vertices.push_back({out * 0.82f, UP, CYAN, {share, 0}});
        mesh.vertices.push_back({out, UP, CYAN, {share, 1}});
    }
    index_ribbon(mesh, 0, SEGMENTS);
    return mesh;
}

Mesh building_pillars() {
    return build(both_x(at_z({-0.42f, 0.42f}, box({0.42f, -0.5f, 0}, {0.055f, 0.5f, 0.055f}, {0.24f, 0.26f, 0.29f}))));
}

} // namespace vantrel::mesh
