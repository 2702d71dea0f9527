#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour PAD_BASE{0.16f, 0.17f, 0.19f};
constexpr Colour PAD{0.24f, 0.26f, 0.29f};
constexpr Colour SCORCH{0.1f, 0.09f, 0.09f};
constexpr Colour RING{0.3f, 0.33f, 0.35f};
constexpr Colour CYAN{0.2f, 0.85f, 1};
constexpr Colour YELLOW{0.88f, 0.74f, 0.18f};
constexpr Colour STEEL{0.55f, 0.58f, 0.6f};
constexpr Colour TANK{0.62f, 0.8f, 0.92f};
constexpr Colour HOSE{0.2f, 0.26f, 0.3f};

Rows on_diagonals(f32 d, const Rows& rows) { return at({{d, 0, d}, {-d, 0, d}, {d, 0, -d}, {-d, 0, -d}}, rows); }

// A box of the given half extents, or the same turned by a quarter.
Rows bar(Vec3 centre, Vec3 half, bool turned, Colour colour) {
    return box(centre, turned ? Vec3{half.z, half.y, half.x} : half, colour);
}

Rows seam(u32 k) {
    return bar(on_circle(turn_step(k, 8), 5.9f) + UP * 1.01f, {5.6f, 0.02f, 0.1f}, k % 4 == 2, PAD_BASE);
}

Rows edge_panel(u32 k) {
    if (k % 6 == 0) return {}; // the ways to the aprons stay open
    const Vec3 out = on_circle(turn_step(k, 24));
    return bar(out * 11.25f + UP * 1.28f, {1.35f, 0.28f, 0.16f}, std::abs(out.x) > 0.7f, RING);
}

Rows skid_mark(u32 k) {
    return bar(on_circle(0.39f + turn_step(k, 8), 4.6f) + UP * 1.02f, {1.6f, 0.02f, 0.22f}, k % 4 == 1 || k % 4 == 2,
               SCORCH);
}

Rows cross_mark(f32 half_length, f32 half_width, Colour colour) {
    const Vec3 half{half_length, 0.03f, half_width};
    return {bar(UP * 1.04f, half, false, colour), bar(UP * 1.04f, half, true, colour)};
}

// clang-format off
Rows pad() {
    return {
        cylinder({0, 0, 0}, 12, 0.55f, PAD_BASE),
        cylinder({0, 0.55f, 0}, 11.4f, 0.45f, PAD),
        each(8, seam),
        cylinder({0, 1.06f, 0}, 3.1f, 0.03f, SCORCH),
        cylinder({0, 0.96f, 0}, 3.6f, 0.1f, RING),
        around(24, 10.9f, 0, box({0, 1.06f, 0}, {0.28f, 0.1f, 0.28f}, CYAN).glow(0.9f)),
        cross_mark(4.5f, 0.35f, CYAN).glow(0.55f),
        on_diagonals(3.9f, cross_mark(1.1f, 0.16f, YELLOW).glow(0.35f)),
    };
}

Rows light_mast() {
    return {
        on_diagonals(0.2f, box({0, 2, 0}, {0.07f, 2, 0.07f}, STEEL)),
        at_y({0.7f, 1.75f, 2.8f, 3.85f}, box({0, 0, 0}, {0.26f, 0.04f, 0.26f}, RING)),
        box({0, 4.05f, 0}, {0.34f, 0.1f, 0.34f}, STEEL),
        box({0, 4.25f, 0}, {0.22f, 0.16f, 0.22f}, CYAN).glow(0.9f),
    };
}

Rows conduit(f32 x, f32 z) {
    return strut({3.555f * x, 1.1f, 3.555f * z}, {7.9f * x, 1.1f, 7.9f * z}, 0.09f, RING);
}

Rows rim_and_aprons() {
    return {
        each(24, edge_panel),
        each(8, skid_mark),
        conduit(1, 1), conduit(-1, 1), conduit(1, -1), conduit(-1, -1),
        at_x({12.9f, -12.9f}, box({0, 0.28f, 0}, {1.4f, 0.28f, 2.6f}, PAD_BASE)),
        at_z({12.9f, -12.9f}, box({0, 0.28f, 0}, {2.6f, 0.28f, 1.4f}, PAD_BASE)),
    };
}

Rows fuel_dispenser(u32 port) {
    const PortStub& door = port_stubs_for_kind(BuildingKind::LandingPad)[port];
    const f32 s = facing(door);
    return {
        box({0, 1.25f, 4.3f * s}, {0.36f, 1.25f, 0.36f}, STEEL),
        both_x({
            cylinder({1.55f, 0.3f, 3.9f * s}, 0.62f, 2.05f, TANK),
            at_y({0.85f, 1.65f}, cylinder({1.55f, 0, 3.9f * s}, 0.68f, 0.1f, STEEL)),
            frustum({1.55f, 2.35f, 3.9f * s}, {0.62f, 0.24f, 0.42f}, STEEL),
        }),
        strut({0, 2.45f, 4.3f * s}, {0, 2.1f, s}, 0.13f, STEEL),
        strut({0, 2.1f, s}, {0, 1.15f, 0.3f * s}, 0.09f, HOSE),
        box({0.72f, 1.55f, 4.3f * s}, {0.34f, 0.26f, 0.16f}, RING),
        box({0, 2.62f, 4.3f * s}, {0.2f, 0.12f, 0.2f}, CYAN).glow(0.9f),
        at_z({6.2f * s, 7.1f * s, 8 * s}, box({0, 0.58f, 0}, {0.42f, 0.03f, 0.28f}, YELLOW).glow(0.35f)),
        ramp(door),
    };
}
// clang-format on

} // namespace

Mesh landing_pad_mesh() {
    return build({
        pad(),
        phase(0.55f, on_diagonals(7.9f, light_mast())),
        rim_and_aprons(),
        phase(0.75f, each(2, fuel_dispenser)),
    });
}

} // namespace vantrel::mesh
