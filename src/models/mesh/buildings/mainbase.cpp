#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour SHADOW{0.1f, 0.13f, 0.17f};
constexpr Colour HULL_DARK{0.16f, 0.2f, 0.25f};
constexpr Colour HULL{0.34f, 0.43f, 0.5f};
constexpr Colour LIGHT_STEEL{0.54f, 0.64f, 0.69f};
constexpr Colour PALE_STEEL{0.67f, 0.76f, 0.79f};
constexpr Colour RACK_GREY{0.23f, 0.27f, 0.3f};
constexpr Colour COPPER{0.68f, 0.34f, 0.14f};
constexpr Colour CYAN{0.22f, 0.86f, 1};
constexpr Colour AMBER{0.95f, 0.55f, 0.12f};
constexpr Colour SOLAR_BACKING{0.055f, 0.12f, 0.22f};
constexpr Colour SOLAR_CELL{0.08f, 0.27f, 0.44f};
constexpr Colour LAMP{1, 0.84f, 0.52f};
constexpr Colour BEACON_RED{1, 0.16f, 0.08f};

// clang-format off
Rows foundation() {
    return {
        cylinder({0, 0, 0}, 4.55f, 0.42f, SHADOW),
        cylinder({0, 0.42f, 0}, 4.15f, 0.38f, HULL_DARK),
        at_corners(3.55f, 2.55f, cylinder({0, 0.04f, 0}, 0.34f, 0.66f, LIGHT_STEEL)),
    };
}

Rows entrance(f32 s, f32 marker, Colour lights) {
    return {
        bevel_box({0, 1.46f, 2.7f * s}, {1.18f, 0.9f, 0.1f}, 0.09f, SHADOW),
        gate(marker, bevel_box({0, 1.46f, 2.82f * s}, {1.07f, 0.82f, 0.1f}, 0.09f, HULL_DARK)),
        box({0, 2.4f, 2.93f * s}, {1.3f, 0.1f, 0.1f}, lights).glow(0.48f),
        both_x(box({1.2f, 1.5f, 2.93f * s}, {0.1f, 0.82f, 0.1f}, lights).glow(0.34f)),
        box({0, 0.32f, 3.8f * s}, {1.45f, 0.32f, 1.25f}, HULL_DARK), // porch
    };
}

Rows hull() {
    return {
        bevel_box({0, 1.75f, -0.15f}, {3.7f, 1.08f, 2.72f}, 0.34f, HULL),
        both_x(bevel_box({3.55f, 1.62f, -0.1f}, {0.72f, 0.78f, 1.82f}, 0.2f, HULL_DARK)),
        entrance(1, FIRST_DOOR, CYAN),
        entrance(-1, SECOND_DOOR, AMBER),
        bevel_box({0, 2.96f, -0.15f}, {2.55f, 0.22f, 1.86f}, 0.16f, LIGHT_STEEL),
    };
}

Rows tanks_and_conduits() {
    return {
        both_x(cylinder({2.72f, 0.84f, -1.25f}, 0.58f, 1.68f, COPPER)),
        both_x(strut({2.72f, 2.42f, -1.25f}, {1.5776f, 3.2f, -0.85f}, 0.11f, CYAN).glow(0.65f)),
        strut({-3.35f, 0.88f, 2.45f}, {3.35f, 0.88f, 2.45f}, 0.1f, COPPER),
        strut({-3.35f, 1.15f, 2.47f}, {3.35f, 1.15f, 2.47f}, 0.07f, CYAN).glow(0.55f),
    };
}

Rows command_tower() {
    return {
        bevel_box({0, 4.45f, -0.42f}, {2.12f, 1.38f, 1.76f}, 0.3f, HULL_DARK),
        bevel_box({0, 5.55f, -0.42f}, {1.72f, 0.32f, 1.42f}, 0.2f, HULL),
        at_x({-1.22f, -0.4f, 0.4f, 1.22f}, bevel_box({0, 4.7f, 1.36f}, {0.3f, 0.34f, 0.08f}, 0.06f, CYAN).glow(0.32f)),
        both_x(bevel_box({1.45f, 4.42f, -2.18f}, {0.34f, 0.56f, 0.08f}, 0.06f, CYAN).glow(0.22f)),
        at_x({-1.2f, 0, 1.2f}, {
            bevel_box({0, 5.93f, -0.45f}, {0.43f, 0.08f, 0.58f}, 0.05f, PALE_STEEL),
            cylinder({0, 6.02f, -0.45f}, 0.09f, 0.08f, AMBER),
        }),
    };
}

Rows racks_and_louvres() {
    return {
        both_x({
            bevel_box({2.35f, 2.15f, -3.1f}, {0.92f, 1.25f, 0.16f}, 0.08f, RACK_GREY),
            steps(5, {0, 0.48f, 0}, box({2.35f, 1.18f, -3.31f}, {1.02f, 0.055f, 0.08f}, COPPER)),
            strut({1.833f, 3.05f, -2.3f}, {2.35f, 3.42f, -3.15f}, 0.1f, COPPER),
        }),
        at_x({-1.55f, -0.78f, 0, 0.78f, 1.55f}, box({0, 3.22f, 1.2f}, {0.23f, 0.14f, 0.88f}, SHADOW)),
    };
}

Rows solar_wing(f32 s) {
    const f32 x = 6.28f * s;
    return {
        strut({3.8f * s, 1.58f, 0.9f}, {4.55f * s, 1.34f, 1.12f}, 0.13f, PALE_STEEL),
        bevel_box({x, 1.28f, 1.28f}, {1.66f, 0.09f, 1.3f}, 0.07f, SOLAR_BACKING),
        at_z({0.02f, 2.54f}, box({x, 1.4f, 0}, {1.72f, 0.035f, 0.045f}, COPPER)),
        at_x({-1.62f, 1.62f}, box({x, 1.4f, 1.28f}, {0.045f, 0.035f, 1.22f}, COPPER)),
        at_z({0.66f, 1.88f}, at_x({-1.02f, 0, 1.02f}, box({x, 1.405f, 0}, {0.45f, 0.025f, 0.54f}, SOLAR_CELL))),
    };
}

Rows antennas_and_radar() {
    return {
        strut({-2.55f, 3.05f, 0.45f}, {-2.72f, 5.48f, 0.35f}, 0.12f, PALE_STEEL),
        dish({-2.72f, 5.28f, 0.35f}, {-0.72f, 0.52f, 0.46f}, 0.92f, 0.27f, LIGHT_STEEL),
        at({{-3.18f, 0, -2.15f}, {3.18f, 0, -2.15f}, {-3.15f, 0, 2.05f}, {3.15f, 0, 2.05f}}, {
            strut({0, 2.5f, 0}, {0, 5.15f, 0}, 0.085f, PALE_STEEL),
            box({0, 4.25f, 0}, {0.24f, 0.38f, 0.11f}, CYAN).glow(0.34f),
            box({0, 4.75f, 0}, {0.18f, 0.26f, 0.09f}, AMBER),
        }),
        cylinder({0, 5.86f, RADAR_AXIS_Z}, 0.34f, 2.55f, HULL_DARK),
        cylinder({0, 8.22f, RADAR_AXIS_Z}, 0.58f, 0.28f, AMBER),
        spin(RADAR_SPIN, {
            strut({0, 8.42f, RADAR_AXIS_Z}, {0, 8.86f, 0.28f}, 0.15f, PALE_STEEL),
            dish({0, 8.72f, 0.02f}, {0.78f, -0.28f, 0.6f}, 1.78f, 0.48f, LIGHT_STEEL).glow(0.1f),
            box({0, 8.5f, -1.06f}, {0.34f, 0.24f, 0.46f}, HULL_DARK),
        }),
    };
}

Rows beacon_mast() {
    return {
        strut({3.3f, 2.72f, -2.2f}, {3.3f, 11.72f, -2.2f}, 0.095f, PALE_STEEL),
        strut({3.3f, 5.2f, -2.2f}, {2.58f, 4.55f, -1.64f}, 0.065f, LIGHT_STEEL),
        strut({3.3f, 8.65f, -2.2f}, {3.76f, 10.92f, -2.38f}, 0.05f, LIGHT_STEEL),
        ellipsoid({3.3f, 9.34f, -2.02f}, {0.25f, 0.18f, 0.22f}, LAMP).glow(1.82f),
        cylinder({3.3f, 11.62f, -2.2f}, 0.2f, 0.46f, BEACON_RED).glow(1.72f),
    };
}
// clang-format on

} // namespace

Mesh mainbase_mesh() {
    return build({
        phase(0, foundation()),
        phase(0.12f, hull()),
        phase(0.28f, tanks_and_conduits()),
        phase(0.42f, command_tower()),
        phase(0.54f, racks_and_louvres()),
        phase(0.64f, {solar_wing(-1), solar_wing(1)}),
        phase(0.75f, antennas_and_radar()),
        phase(0.88f, both_x(beacon_mast())),
        ramps(BuildingKind::MainBase),
    });
}

} // namespace vantrel::mesh
