#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour BASE{0.1f, 0.13f, 0.17f};
constexpr Colour STEEL{0.56f, 0.63f, 0.67f};
constexpr Colour HULL{0.34f, 0.39f, 0.45f};
constexpr Colour DARK{0.2f, 0.23f, 0.29f};
constexpr Colour BLACK{0.015f, 0.022f, 0.03f};
constexpr Colour VIOLET{0.66f, 0.42f, 0.82f};
constexpr Colour YELLOW{0.96f, 0.7f, 0.14f};
constexpr Colour CYAN{0.18f, 0.78f, 0.9f};
constexpr Colour OXIDE_DARK{0.46f, 0.18f, 0.07f};
constexpr Colour COPPER{0.65f, 0.31f, 0.13f};
constexpr Colour LAMP{1, 0.84f, 0.54f};

// clang-format off
Rows slab() {
    return {
        bevel_box({0, 0.3f, 0}, {5.75f, 0.3f, 4.7f}, 0.26f, BASE),
        at_corners(5.1f, 4.1f, cylinder({0, 0, 0}, 0.38f, 0.66f, STEEL)),
        both_x(box({2.3f, 0.44f, 5.05f}, {0.1f, 0.09f, 1}, STEEL)),
    };
}

Rows hall() {
    return {
        bevel_box({0, 3.36f, 0}, {5.28f, 2.98f, 3.95f}, 0.42f, HULL),
        at_x({-4.42f, -2.2f, 0, 2.2f, 4.42f}, at_z({3.9f, -3.9f}, box({0, 3.42f, 0}, {0.09f, 2.48f, 0.16f}, STEEL))),
        bevel_box({0, 6.62f, 0}, {4.92f, 0.42f, 3.52f}, 0.24f, DARK),
        bevel_box({0, 7.32f, 0}, {3.58f, 0.38f, 2.24f}, 0.2f, HULL),
        box({0, 7.76f, 0}, {4.06f, 0.12f, 0.22f}, VIOLET).glow(0.34f),
    };
}

Rows factory_gate() {
    return {
        bevel_box({0, 2.88f, 3.98f}, {2.78f, 2.46f, 0.12f}, 0.12f, BLACK),
        gate(FACTORY_GATE, bevel_box({0, 2.88f, 4.12f}, {2.62f, 2.34f, 0.12f}, 0.15f, DARK)),
        box({0, 5.44f, 4.22f}, {2.92f, 0.12f, 0.12f}, VIOLET).glow(0.72f),
        both_x(box({2.84f, 2.94f, 4.22f}, {0.12f, 2.42f, 0.12f}, VIOLET).glow(0.48f)),
        steps(6, {0.9f, 0, 0}, box({-2.25f, 0.62f, 4.34f}, {0.24f, 0.07f, 0.06f}, YELLOW).glow(0.05f)),
    };
}

Rows back_door() {
    return {
        bevel_box({0, 1.84f, -3.98f}, {1.38f, 1.36f, 0.11f}, 0.1f, BLACK),
        gate(SECOND_DOOR, bevel_box({0, 1.84f, -4.11f}, {1.26f, 1.26f, 0.11f}, 0.11f, DARK)),
        box({0, 3.28f, -4.22f}, {1.52f, 0.1f, 0.1f}, CYAN).glow(0.68f),
        both_x(box({1.46f, 1.88f, -4.22f}, {0.1f, 1.3f, 0.1f}, CYAN).glow(0.4f)),
    };
}

Rows chimneys_and_conduits() {
    return {
        both_x({
            cylinder({3.72f, 6.52f, -2.72f}, 0.52f, 3.18f, DARK),
            cylinder({3.72f, 9.56f, -2.72f}, 0.62f, 0.22f, OXIDE_DARK),
            strut({3.72f, 6.72f, -2.72f}, {2.6784f, 5.62f, -1.92f}, 0.13f, COPPER),
        }),
        steps(7, {1.4f, 0, 0}, box({-4.2f, 5.78f, -3.98f}, {0.44f, 0.12f, 0.16f}, STEEL)),
        strut({-4.75f, 1.02f, 3.66f}, {4.75f, 1.02f, 3.66f}, 0.1f, COPPER),
        strut({-4.75f, 1.28f, 3.68f}, {4.75f, 1.28f, 3.68f}, 0.06f, CYAN),
    };
}

Rows windows_and_panels() {
    return {
        at_x({-4.35f, -2.9f, 2.9f, 4.35f}, {
            bevel_box({0, 4.84f, 3.98f}, {0.48f, 0.52f, 0.09f}, 0.08f, BLACK),
            box({0, 4.88f, 4.09f}, {0.32f, 0.34f, 0.04f}, CYAN).glow(0.28f),
        }),
        both_x({
            bevel_box({4.1f, 2.12f, 4}, {0.62f, 0.92f, 0.12f}, 0.1f, DARK),
            at_y({1.62f, 2.12f, 2.62f}, box({4.1f, 0, 4.14f}, {0.34f, 0.07f, 0.04f}, VIOLET).glow(0.3f)),
        }),
    };
}

Rows masts() {
    return {
        strut({-4.35f, 7.08f, 2.72f}, {-4.35f, 11.72f, 2.72f}, 0.09f, STEEL),
        dish({-4.35f, 9.82f, 2.72f}, {-0.68f, 0.52f, 0.52f}, 0.78f, 0.23f, HULL),
        cylinder({-4.35f, 11.58f, 2.72f}, 0.18f, 0.42f, VIOLET).glow(1.52f),
        strut({4.36f, 7.08f, -2.42f}, {4.36f, 11.48f, -2.42f}, 0.11f, STEEL),
        at_x({3.96f, 4.76f}, ellipsoid({0, 10.86f, -2.2f}, {0.26f, 0.18f, 0.22f}, LAMP).glow(1.82f)),
    };
}
// clang-format on

} // namespace

Mesh robofactory_mesh() {
    return build({
        phase(0, slab()),
        phase(0.16f, hall()),
        phase(0.32f, factory_gate()),
        phase(0.46f, back_door()),
        phase(0.62f, chimneys_and_conduits()),
        phase(0.76f, windows_and_panels()),
        phase(0.88f, masts()),
        ramps(BuildingKind::RoboFactory),
    });
}

} // namespace vantrel::mesh
