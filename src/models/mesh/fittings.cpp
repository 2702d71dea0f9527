#include "models/mesh/fittings.h"

#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr u32 DISH_RINGS = 3;
constexpr u32 DISH_SEGMENTS = 12;

void push_bowl(Mesh& mesh, Vec3 apex, Vec3 axis, f32 radius, f32 depth, Colour colour, f32 glow) {
    const RingBasis basis = ring_basis(axis);
    const u32 base = vertex_count(mesh);
    mesh.vertices.push_back({apex, axis, colour, {RIGID, glow}});
    for (u32 ring = 1; ring <= DISH_RINGS; ++ring) {
        const f32 share = static_cast<f32>(ring) / DISH_RINGS;
        const f32 distance = radius * share;
        const f32 slope = 2 * depth * distance / max(radius * radius, 0.00001f);
        for (u32 k = 0; k <= DISH_SEGMENTS; ++k) {
            const Vec3 out = basis.at(turn_step(k, DISH_SEGMENTS));
            mesh.vertices.push_back({apex + axis * (depth * share * share) + out * distance,
                                     unit_or_zero(axis - out * slope),
                                     colour,
                                     {RIGID, glow}});
        }
    }
    for (u32 k = 1; k <= DISH_SEGMENTS; ++k) push_indices(mesh, base, {0, k, k + 1});
    index_rings(mesh, base + 1, DISH_RINGS - 1, DISH_SEGMENTS);
}

} // namespace

void push_door_portal(Mesh& mesh, const PortStub& door, f32 marker, Colour trim, Colour leaf) {
    constexpr Colour FLOOR{0.2f, 0.22f, 0.24f};
    constexpr Colour WALL{0.28f, 0.3f, 0.33f};
    constexpr Colour FRAME{0.16f, 0.18f, 0.21f};
    const f32 s = facing(door);
    const f32 w = door.half_width;
    // clang-format off
    append(mesh, at({{door.x, door.sill, door.z}}, {
        box({0, 0.05f, -0.775f * s}, {w, 0.06f, 0.775f}, FLOOR),
        both_x(box({w - 0.06f, 1.05f, -0.775f * s}, {0.07f, 1, 0.775f}, WALL)),
        both_x(box({w - 0.03f, 1.05f, -1.55f * s}, {0.09f, 1.05f, 0.09f}, FRAME)),
        box({0, 2.02f, -1.55f * s}, {w + 0.06f, 0.12f, 0.09f}, FRAME),
        box({0, 2.1f, -0.425f * s}, {w + 0.3f, 0.1f, 1.175f}, WALL), // canopy
        both_x(box({w - 0.22f, 1.94f, -0.8525f * s}, {0.05f, 0.03f, 0.651f}, trim).glow(0.65f)),
        both_x(box({w + 0.18f, 1.05f, 0}, {0.16f, 1.05f, 0.22f}, trim).glow(0.18f)),
        bevel_box({0, 2.22f, 0}, {w + 0.34f, 0.18f, 0.22f}, 0.06f, trim).glow(0.35f),
        gate(marker, {
            bevel_box({0, 1.02f, 0.02f * s}, {w - 0.02f, 1, 0.1f}, 0.08f, leaf),
            steps(4, {0, 0.46f, 0}, box({0, 0.34f, 0.13f * s}, {w - 0.1f, 0.035f, 0.03f}, trim).glow(0.2f)),
        }),
    }));
    // clang-format on
}

void push_ramp_slab(Mesh& mesh, const RampSlab& slab, Colour colour, f32 glow) {
    const f32 run = slab.z1 - slab.z0;
    const f32 onward = std::signbit(run) ? -1.0f : 1.0f;
    const Vec3 normal = unit_or_zero({0, std::abs(run), -(slab.y1 - slab.y0) * onward}, 0.000001f);
    const Vec3 left0{slab.x - slab.half_width, slab.y0, slab.z0};
    const Vec3 right0{slab.x + slab.half_width, slab.y0, slab.z0};
    const Vec3 left1{left0.x, slab.y1, slab.z1};
    const Vec3 right1{right0.x, slab.y1, slab.z1};
    const Vec3 down{0, -slab.thickness, 0};
    const auto quad = [&](const std::array<Vec3, 4>& corners, Vec3 outward) {
        push_quad(mesh, {}, corners, outward, colour, {RIGID, glow});
    };
    quad({left0, right0, right1, left1}, normal);
    quad({left1 + down, right1 + down, right0 + down, left0 + down}, -normal);
    quad({left0, left1, left1 + down, left0 + down}, {-1, 0, 0});
    quad({right1, right0, right0 + down, right1 + down}, {1, 0, 0});
    quad({right0, left0, left0 + down, right0 + down}, {0, 0, -onward});
    quad({left1, right1, right1 + down, left1 + down}, {0, 0, onward});
}

void push_dish(Mesh& mesh, Vec3 apex, Vec3 axis, f32 radius, f32 depth, Colour colour, f32 glow) {
    const Vec3 opening = unit_or_zero(axis);
    push_bowl(mesh, apex, opening, radius, depth, colour, glow);
    const RingBasis basis = ring_basis(opening);
    const auto rim = [&](u32 k) { return apex + opening * depth + basis.at(turn_step(k, DISH_SEGMENTS)) * radius; };
    for (u32 k = 0; k < DISH_SEGMENTS; ++k) push_strut(mesh, rim(k), rim(k + 1), 0.045f * radius, colour);
    push_strut(mesh, apex, apex + opening * (depth + 0.62f * radius), 0.055f * radius, colour);
}

} // namespace vantrel::mesh
