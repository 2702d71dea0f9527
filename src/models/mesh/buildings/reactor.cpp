#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour DARK{0.16f, 0.19f, 0.22f};
constexpr Colour STEEL{0.52f, 0.57f, 0.58f};
constexpr Colour COPPER{0.61f, 0.33f, 0.16f};
constexpr Colour VESSEL{0.35f, 0.39f, 0.42f};
constexpr Colour HOT{1, 0.48f, 0.1f};
constexpr Colour AMBER{0.96f, 0.72f, 0.12f};
constexpr Colour PANEL{0.29f, 0.33f, 0.36f};
constexpr Colour TEAL{0.17f, 0.7f, 0.78f};
constexpr Colour BEACON_RED{1, 0.24f, 0.1f};

// clang-format off
Rows slab() {
    return {
        bevel_box({0, 0.26f, 0}, {3.52f, 0.26f, 3.36f}, 0.24f, DARK),
        at_corners(2.85f, 2.68f, {
            cylinder({0, 0, 0}, 0.34f, 0.58f, STEEL),
            bevel_box({0, 0.1f, 0}, {0.58f, 0.1f, 0.58f}, 0.08f, DARK),
        }),
        box({0, 0.66f, 2.92f}, {2.62f, 0.12f, 0.22f}, COPPER),
    };
}

Rows rib(u32 k) {
    const Vec3 out = on_circle(turn_step(k, 8));
    return {
        strut(out * 2.27f + UP * 0.82f, out * 2.27f + UP * 4.08f, 0.1f, STEEL),
        cylinder(out * 2.34f + UP * 3.95f, 0.14f, 0.2f, AMBER),
    };
}

Rows vessel() {
    return {
        cylinder({0, 0.52f, 0}, 2.52f, 0.34f, DARK),
        cylinder({0, 0.86f, 0}, 2.2f, 3.18f, VESSEL),
        cylinder({0, 1.82f, 0}, 2.27f, 0.34f, HOT).glow(0.42f),
        cylinder({0, 3.8f, 0}, 2.38f, 0.32f, DARK),
        each(8, rib),
    };
}

Rows head_and_cabinet() {
    return {
        cylinder({0, 4.12f, 0}, 1.62f, 0.48f, STEEL),
        at_corners(0.82f, 0.82f, { // control rods
            cylinder({0, 4.55f, 0}, 0.24f, 0.72f, DARK),
            cylinder({0, 5.22f, 0}, 0.3f, 0.14f, AMBER),
        }),
        bevel_box({2.82f, 1.42f, 1.8f}, {0.54f, 0.82f, 0.38f}, 0.12f, PANEL),
        at_y({1.02f, 1.42f, 1.82f}, box({3.22f, 0, 1.8f}, {0.04f, 0.08f, 0.22f}, TEAL).glow(0.32f)),
        strut({2.62f, 0.82f, 1.82f}, {1.84f, 1.06f, 1.26f}, 0.09f, COPPER),
        strut({-2.92f, 0.7f, -2.18f}, {2.9f, 0.7f, -2.18f}, 0.08f, TEAL),
    };
}

Rows steam_line(u32 k) {
    const Vec3 out = on_circle(turn_step(k, 8));
    const Vec3 elbow = out * 2.82f + UP * 6.46f;
    return {
        strut(out * 1.18f + UP * 4.46f, elbow, 0.14f, COPPER),
        strut(elbow, {2.18f * out.x, 7.02f, 0.34f * out.z}, 0.1f, STEEL),
    };
}

Rows radiator_wall() {
    return {
        bevel_box({0, 9.62f, 0}, {2.38f, 3.92f, 0.2f}, 0.12f, PANEL),
        steps(7, {0.75f, 0, 0}, box({-2.25f, 9.62f, 0.04f}, {0.07f, 3.78f, 0.25f}, STEEL)),
        steps(6, {0, 1.36f, 0}, box({0, 6.18f, 0}, {2.48f, 0.09f, 0.29f}, HOT).glow(0.26f)),
        both_x(strut({2.4f, 5.84f, 0}, {2.4f, 13.55f, 0}, 0.09f, DARK)),
    };
}

Rows aerial_and_beacon() {
    return {
        strut({2.62f, 5.92f, -0.42f}, {3.02f, 11.62f, -0.64f}, 0.075f, STEEL),
        box({3.02f, 9.8f, -0.64f}, {0.22f, 0.34f, 0.1f}, TEAL).glow(0.42f),
        cylinder({0, 13.54f, 0}, 0.4f, 0.54f, BEACON_RED).glow(1.62f),
    };
}
// clang-format on

} // namespace

Mesh reactor_mesh() {
    return build({
        phase(0, slab()),
        phase(0.18f, vessel()),
        phase(0.38f, head_and_cabinet()),
        phase(0.56f, {each(8, steam_line), cylinder({0, 4.58f, 0}, 0.48f, 2.52f, DARK)}),
        phase(0.72f, radiator_wall()),
        phase(0.88f, aerial_and_beacon()),
    });
}

} // namespace vantrel::mesh
