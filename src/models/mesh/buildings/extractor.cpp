#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour BASE{0.14f, 0.17f, 0.18f};
constexpr Colour DARK{0.2f, 0.24f, 0.24f};
constexpr Colour STEEL{0.58f, 0.62f, 0.59f};
constexpr Colour HULL{0.34f, 0.39f, 0.38f};
constexpr Colour ROOF{0.48f, 0.53f, 0.5f};
constexpr Colour BLACK{0.018f, 0.025f, 0.024f};
constexpr Colour SOOT{0.055f, 0.075f, 0.075f};
constexpr Colour ORANGE{0.79f, 0.38f, 0.13f};
constexpr Colour YELLOW{0.96f, 0.72f, 0.16f};
constexpr Colour OXIDE_DARK{0.36f, 0.16f, 0.065f};
constexpr Colour OXIDE{0.48f, 0.2f, 0.075f};
constexpr Colour TEAL{0.18f, 0.76f, 0.82f};
constexpr Colour LAMP{1, 0.84f, 0.56f};
constexpr Colour BEACON_RED{1, 0.3f, 0.12f};

// clang-format off
Rows slab() {
    return {
        bevel_box({0, 0.3f, 0}, {4.45f, 0.3f, 4.55f}, 0.22f, BASE),
        at_z({-3.72f, 0, 3.72f}, both_x({
            cylinder({4.2f, 0, 0}, 0.38f, 0.72f, DARK),
            bevel_box({4.2f, 0.12f, 0}, {0.66f, 0.12f, 0.66f}, 0.1f, STEEL),
        })),
        cylinder({0, 0.55f, DRILL_AXIS_Z}, 2.08f, 0.48f, DARK),
        both_x(box({3.28f, 0.72f, 0}, {0.16f, 0.14f, 3.92f}, STEEL)),
    };
}

Rows gauge_step(u32 k) {
    return box({4.18f, 1.22f + 0.36f * static_cast<f32>(k), 1.72f}, {0.045f, 0.12f, 0.42f}, k < 6 ? ORANGE : YELLOW)
        .glow(0.28f);
}

Rows halls() {
    return {
        both_x({
            bevel_box({2.62f, 2.58f, 0.55f}, {1.42f, 1.94f, 3.4f}, 0.34f, HULL),
            box({4.06f, 2.52f, 0.45f}, {0.11f, 1.42f, 2.66f}, DARK),
            at_z({-2.1f, -0.7f, 0.7f, 2.1f}, box({4.15f, 2.5f, 0}, {0.08f, 1.48f, 0.1f}, STEEL)),
        }),
        bevel_box({0, 4.3f, 0.3f}, {1.28f, 0.48f, 3.5f}, 0.2f, ROOF),
        box({0, 1.96f, 3.82f}, {1.18f, 1.3f, 0.1f}, BLACK),
        box({0, 0.64f, 0.55f}, {1.14f, 0.07f, 3.54f}, SOOT),
        each(8, gauge_step),
    };
}

Rows entrance() {
    return {
        bevel_box({0, 3.48f, 4.04f}, {1.6f, 0.22f, 0.24f}, 0.08f, ORANGE).glow(0.3f),
        both_x(box({1.48f, 1.98f, 4.04f}, {0.22f, 1.42f, 0.24f}, ORANGE).glow(0.2f)),
        gate(FIRST_DOOR, {
            bevel_box({0, 1.92f, 4.07f}, {1.2f, 1.28f, 0.12f}, 0.1f, OXIDE_DARK),
            steps(5, {0, 0.44f, 0}, box({0, 1.02f, 4.2f}, {1.08f, 0.045f, 0.035f}, ORANGE).glow(0.18f)),
        }),
        box({0, 3.82f, 4.2f}, {0.58f, 0.16f, 0.18f}, SOOT),
        both_x(ellipsoid({0.38f, 3.83f, 4.4f}, {0.11f, 0.11f, 0.07f}, ORANGE)),
    };
}

Rows blade(u32 k) {
    const Vec3 hub{0, 2.02f + 0.54f * static_cast<f32>(k), DRILL_AXIS_Z};
    return box(hub + on_circle(turn_step(k, 6), 1.48f), {0.78f, 0.12f, 0.24f}, ORANGE).glow(0.42f);
}

Rows drill() {
    return {
        cylinder({0, 1.02f, DRILL_AXIS_Z}, 1.25f, 4.95f, DARK),
        cylinder({0, 1.16f, DRILL_AXIS_Z}, 0.62f, 4.66f, STEEL),
        spin(DRILL_SPIN, each(6, blade)),
        cylinder({0, 5.78f, DRILL_AXIS_Z}, 1.46f, 0.44f, OXIDE_DARK),
        cylinder({0, 5.92f, DRILL_AXIS_Z}, 1.18f, 0.36f, ORANGE).glow(0.54f),
        both_x(strut({1.08f, 4.72f, DRILL_AXIS_Z}, {2.55f, 4.18f, -2.44f}, 0.13f, STEEL)),
    };
}

Rows riveted_plate(f32 s, f32 z) {
    return {
        box({4.17f * s, 2.04f, z}, {0.035f, 0.3f, 0.38f}, OXIDE),
        at_y({1.82f, 2.26f}, ball({4.21f * s, 0, z}, 0.05f, STEEL)),
    };
}

Rows bins_and_panels() {
    return {
        tube({-2.64f, 4.64f, -1.82f}, 0.66f, 1.56f, OXIDE_DARK),
        cylinder({-2.64f, 6.02f, -1.82f}, 0.74f, 0.18f, ORANGE).glow(0.28f),
        tube({2.62f, 4.64f, -1.76f}, 0.62f, 1.34f, SOOT),
        cylinder({2.62f, 5.8f, -1.76f}, 0.7f, 0.18f, TEAL).glow(0.34f),
        strut({-1.08f, 5.08f, -0.65f}, {-2.64f, 5.28f, -1.82f}, 0.15f, OXIDE),
        strut({1.08f, 4.82f, -0.65f}, {2.62f, 5.1f, -1.76f}, 0.14f, STEEL),
        strut({-2.64f, 4.92f, -1.82f}, {-3.1f, 3.54f, 1.08f}, 0.11f, ORANGE),
        strut({2.62f, 4.9f, -1.76f}, {3.12f, 3.18f, 1.02f}, 0.1f, TEAL),
        both_x({
            bevel_box({4.16f, 2.42f, -1.08f}, {0.12f, 0.82f, 0.96f}, 0.05f, DARK),
            steps(4, {0, 0.36f, 0}, box({4.29f, 1.92f, -1.08f}, {0.045f, 0.055f, 0.72f}, STEEL)),
        }),
        riveted_plate(-1, -0.3f), riveted_plate(1, 1.24f), riveted_plate(-1, 2.12f), riveted_plate(1, -2.06f),
    };
}

Rows stack() {
    return {
        bevel_box({-3.4f, 4.82f, -2.32f}, {0.44f, 0.26f, 0.44f}, 0.1f, DARK),
        strut({-3.4f, 5.04f, -2.32f}, {-3.72f, 8.12f, -2.32f}, 0.11f, STEEL),
        strut({-3.72f, 7.76f, -2.32f}, {-2.92f, 7.1f, -2.32f}, 0.07f, DARK),
        at_y({6.72f, 7.32f, 7.92f}, strut({-4.2f, 0, -2.32f}, {-3.24f, 0, -2.32f}, 0.055f, TEAL)),
        ball({-3.72f, 8.22f, -2.32f}, 0.22f, TEAL),
        strut({-3.4f, 5.02f, -2.32f}, {-2.36f, 4.64f, -1.56f}, 0.05f, SOOT),
    };
}

Rows light_mast() {
    return {
        bevel_box({3.48f, 4.86f, -2.38f}, {0.42f, 0.26f, 0.42f}, 0.1f, DARK),
        strut({3.48f, 5.08f, -2.38f}, {4.02f, 9.1f, -2.38f}, 0.13f, STEEL),
        strut({4.02f, 8.78f, -2.38f}, {3.28f, 8.02f, -2.38f}, 0.075f, DARK),
        strut({4.02f, 8.82f, -2.38f}, {4.02f, 8.82f, -0.18f}, 0.1f, STEEL),
        at_z({-2.18f, -1.46f, -0.74f}, bevel_box({4.02f, 8.74f, 0}, {0.27f, 0.21f, 0.23f}, 0.07f, LAMP).glow(1.72f)),
        cylinder({4.02f, 9.1f, -2.38f}, 0.2f, 0.34f, BEACON_RED).glow(1.65f),
        strut({3.48f, 5.06f, -2.38f}, {2.48f, 4.66f, -1.42f}, 0.05f, SOOT),
    };
}
// clang-format on

} // namespace

Mesh extractor_mesh() {
    return build({
        phase(0, slab()),
        phase(0.16f, halls()),
        phase(0.32f, entrance()),
        phase(0.49f, drill()),
        phase(0.65f, bins_and_panels()),
        phase(0.8f, stack()),
        phase(0.9f, light_mast()),
        ramps(BuildingKind::Extractor),
    });
}

} // namespace vantrel::mesh
