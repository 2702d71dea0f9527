#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour BASE{0.16f, 0.19f, 0.21f};
constexpr Colour DARK{0.21f, 0.27f, 0.3f};
constexpr Colour STEEL{0.58f, 0.64f, 0.64f};
constexpr Colour HULL{0.31f, 0.39f, 0.42f};
constexpr Colour ROOF{0.43f, 0.52f, 0.54f};
constexpr Colour BLACK{0.025f, 0.035f, 0.04f};
constexpr Colour SOOT{0.1f, 0.14f, 0.16f};
constexpr Colour ORANGE{0.92f, 0.48f, 0.12f};
constexpr Colour OXIDE_DARK{0.42f, 0.2f, 0.08f};
constexpr Colour OXIDE{0.53f, 0.24f, 0.1f};
constexpr Colour CYAN{0.18f, 0.82f, 0.94f};
constexpr Colour TEAL_DARK{0.08f, 0.34f, 0.4f};
constexpr Colour GOLD{0.96f, 0.72f, 0.18f};
constexpr Colour LAMP{1, 0.82f, 0.52f};
constexpr Colour BEACON_RED{1, 0.32f, 0.14f};

// clang-format off
Rows slab() {
    return {
        bevel_box({0, 0.28f, 0}, {3.72f, 0.28f, 3.58f}, 0.18f, BASE),
        both_x(at_z({-3.28f, 3.28f}, box({3.45f, 0.18f, 0}, {0.48f, 0.18f, 0.48f}, DARK))),
        both_x(box({2.65f, 0.62f, 0}, {0.18f, 0.16f, 3.15f}, STEEL)),
    };
}

Rows halls() {
    return {
        both_x({
            bevel_box({2.35f, 2.45f, 0}, {1.12f, 1.98f, 3.26f}, 0.3f, HULL),
            box({3.46f, 2.38f, 0}, {0.12f, 1.46f, 2.55f}, DARK),
            at_z({-2.15f, -0.72f, 0.72f, 2.15f}, box({3.58f, 2.35f, 0}, {0.1f, 1.58f, 0.1f}, STEEL)),
        }),
        bevel_box({0, 4.2f, 0}, {1.38f, 0.58f, 3.25f}, 0.22f, ROOF),
        bevel_box({0, 4.82f, 0}, {3.55f, 0.18f, 3.38f}, 0.12f, DARK),
        at_z({-2.94f, 2.94f}, box({0, 1.92f, 0}, {1.22f, 1.32f, 0.1f}, BLACK)),
        box({0, 0.64f, 0}, {1.18f, 0.08f, 3.18f}, SOOT),
    };
}

Rows entrance(f32 s, f32 marker, Colour trim, Colour leaf) {
    return {
        bevel_box({0, 3.42f, 3.48f * s}, {1.62f, 0.22f, 0.24f}, 0.08f, trim).glow(0.35f),
        both_x(box({1.48f, 1.92f, 3.48f * s}, {0.22f, 1.42f, 0.24f}, trim).glow(0.22f)),
        gate(marker, {
            bevel_box({0, 1.88f, 3.505f * s}, {1.2f, 1.28f, 0.12f}, 0.1f, leaf),
            steps(5, {0, 0.44f, 0}, box({0, 0.98f, 3.64f * s}, {1.08f, 0.045f, 0.035f}, trim).glow(0.2f)),
        }),
        box({0, 3.78f, 3.66f * s}, {0.58f, 0.16f, 0.16f}, SOOT),
        both_x(ellipsoid({0.38f, 3.79f, 3.84f * s}, {0.11f, 0.11f, 0.07f}, trim)),
    };
}

Rows coil_turn(u32 k) {
    const Vec3 out = on_circle(turn_step(k, 6));
    const f32 rise = 0.3f * static_cast<f32>(k);
    return strut(Vec3{0, 1.1f + rise, -1.72f} + out * 0.34f, Vec3{0, 1.28f + rise, -1.72f} + out * 0.68f, 0.1f, ORANGE);
}

Rows furnace_and_crucible() {
    return {
        cylinder({0, 0.72f, -1.72f}, 0.82f, 2.55f, OXIDE_DARK),
        cylinder({0, 3.25f, -1.72f}, 0.96f, 0.28f, ORANGE).glow(0.55f),
        each(6, coil_turn),
        bevel_box({0, 1.05f, 1.82f}, {0.92f, 0.34f, 0.84f}, 0.14f, TEAL_DARK), // console
        at_x({-0.64f, -0.22f, 0.22f, 0.64f}, box({0, 1.43f, 1.84f}, {0.14f, 0.07f, 0.62f}, STEEL)),
        box({0, 1.58f, 2.48f}, {0.92f, 0.08f, 0.1f}, CYAN).glow(0.6f),
        cylinder({0, 1.02f, 0}, 1.06f, 2.55f, DARK),
        cylinder({0, 2.2f, 0}, 1.12f, 0.46f, GOLD).glow(0.55f),
        both_x({
            strut({0.92f, 2.15f, 0}, {2.42f, 3.45f, 0}, 0.14f, OXIDE),
            strut({0.82f, 1.35f, 0.55f}, {2.8f, 1.32f, 1.72f}, 0.11f, STEEL),
        }),
    };
}

Rows roof_crane() {
    return {
        both_x({
            box({2.72f, 5.42f, 0}, {0.22f, 0.48f, 2.72f}, ORANGE).glow(0.1f),
            at_z({-2.65f, 2.65f}, cylinder({2.72f, 4.86f, 0}, 0.24f, 0.58f, SOOT)),
        }),
        bevel_box({0, 5.7f, 0.42f}, {2.92f, 0.25f, 0.28f}, 0.09f, ROOF),
        bevel_box({0, 5.34f, 0.42f}, {0.62f, 0.42f, 0.56f}, 0.14f, SOOT),
        cylinder({0, 4.26f, 0.42f}, 0.3f, 1.05f, STEEL),
        cylinder({0, 4.08f, 0.42f}, 0.16f, 0.36f, CYAN).glow(0.85f),
        at_x({-2.18f, -1.44f, -0.72f, 0.72f, 1.44f, 2.18f}, box({0, 5.02f, -2.36f}, {0.22f, 0.12f, 0.78f}, DARK)),
    };
}

Rows riveted_plate(f32 s, f32 z) {
    return {
        box({3.59f * s, 2.05f, z}, {0.035f, 0.28f, 0.34f}, OXIDE),
        at_y({1.84f, 2.26f}, ball({3.635f * s, 0, z}, 0.05f, STEEL)),
    };
}

Rows tanks_and_panels() {
    return {
        cylinder({-2.18f, 4.92f, -1.18f}, 0.68f, 1.72f, OXIDE_DARK),
        cylinder({-2.18f, 6.5f, -1.18f}, 0.76f, 0.18f, ORANGE).glow(0.25f),
        cylinder({2.12f, 4.92f, 1.18f}, 0.62f, 1.48f, TEAL_DARK),
        cylinder({2.12f, 6.28f, 1.18f}, 0.7f, 0.18f, CYAN).glow(0.35f),
        both_x({
            box({3.62f, 2.52f, -1.35f}, {0.13f, 1.18f, 1.22f}, SOOT),
            steps(5, {0, 0, 0.46f}, box({3.74f, 2.52f, -2.28f}, {0.06f, 1.02f, 0.08f}, STEEL)),
            box({3.62f, 2.35f, 1.58f}, {0.14f, 0.76f, 0.92f}, DARK),
            steps(4, {0, 0.34f, 0}, box({3.75f, 1.84f, 1.58f}, {0.05f, 0.055f, 0.72f}, TEAL_DARK)),
        }),
        at({{-1.18f, 0, 2.38f}, {1.18f, 0, -2.38f}, {0, 0, -2.42f}}, { // vents
            cylinder({0, 4.95f, 0}, 0.28f, 0.62f, STEEL),
            cylinder({0, 5.48f, 0}, 0.46f, 0.15f, DARK),
        }),
        strut({-2.18f, 6.02f, -1.18f}, {-1.18f, 5.38f, -0.55f}, 0.12f, OXIDE),
        strut({2.12f, 5.92f, 1.18f}, {1.18f, 5.32f, 0.62f}, 0.12f, TEAL_DARK),
        riveted_plate(-1, -0.82f), riveted_plate(-1, 1.06f), riveted_plate(1, -1.48f), riveted_plate(1, 0.64f),
    };
}

Rows light_mast() {
    return {
        bevel_box({3.28f, 5.22f, -1.92f}, {0.42f, 0.28f, 0.42f}, 0.1f, DARK),
        strut({3.28f, 5.44f, -1.92f}, {3.88f, 9.18f, -1.92f}, 0.13f, STEEL),
        strut({3.88f, 8.88f, -1.92f}, {3.18f, 8.18f, -1.92f}, 0.08f, DARK),
        strut({3.88f, 8.88f, -1.92f}, {3.88f, 8.88f, 0.42f}, 0.1f, STEEL),
        at_z({-1.78f, -0.98f, -0.18f}, {
            bevel_box({3.88f, 8.8f, 0}, {0.28f, 0.22f, 0.24f}, 0.08f, LAMP).glow(1.72f),
            box({3.66f, 8.7f, 0}, {0.06f, 0.14f, 0.18f}, SOOT),
        }),
        cylinder({3.88f, 9.2f, -1.92f}, 0.22f, 0.38f, BEACON_RED).glow(1.65f),
        strut({3.28f, 5.4f, -1.92f}, {2.48f, 4.92f, -1.18f}, 0.055f, SOOT),
    };
}
// clang-format on

} // namespace

Mesh fabricator_mesh() {
    return build({
        phase(0, slab()),
        phase(0.14f, halls()),
        phase(0.32f, {entrance(-1, FIRST_DOOR, ORANGE, OXIDE_DARK), entrance(1, SECOND_DOOR, CYAN, TEAL_DARK)}),
        phase(0.49f, furnace_and_crucible()),
        phase(0.62f, roof_crane()),
        phase(0.75f, tanks_and_panels()),
        phase(0.88f, light_mast()),
        ramps(BuildingKind::Fabricator),
    });
}

} // namespace vantrel::mesh
