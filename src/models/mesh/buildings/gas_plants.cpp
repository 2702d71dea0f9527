#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour BASE{0.13f, 0.16f, 0.18f};
constexpr Colour STEEL{0.55f, 0.6f, 0.63f};
constexpr Colour DARK_STEEL{0.28f, 0.33f, 0.36f};
constexpr Colour CAST_IRON{0.3f, 0.34f, 0.37f};
constexpr Colour PANEL{0.72f, 0.75f, 0.78f};
constexpr Colour SAND{0.62f, 0.53f, 0.4f};
constexpr Colour TEAL{0.18f, 0.72f, 0.66f};
constexpr Colour CYAN{0.25f, 0.85f, 1};
constexpr Colour BLUE{0.16f, 0.28f, 0.42f};
constexpr Colour GOLD{0.85f, 0.72f, 0.2f};
constexpr Colour ORANGE{0.9f, 0.45f, 0.14f};
constexpr Colour GREEN{0.22f, 0.62f, 0.45f};
constexpr Colour HYDROGEN_BLUE{0.52f, 0.78f, 0.96f};
constexpr Colour OXYGEN_WHITE{0.86f, 0.92f, 0.96f};
constexpr Colour METHANE_BLUE{0.42f, 0.66f, 0.9f};
constexpr Colour DRUM_WHITE{0.84f, 0.86f, 0.88f};

Mesh plant(BuildingKind kind, const Rows& equipment, Colour trim, Colour leaf) {
    Rows rows{cylinder({0, 0, 0}, 4.3f, 0.42f, BASE), equipment};
    for (const PortStub& door : port_stubs_for_kind(kind))
        rows += {portal(door, facing(door) > 0 ? FIRST_DOOR : SECOND_DOOR, trim, leaf), ramp(door)};
    return build(rows);
}

// clang-format off
Rows compressor_equipment() {
    return {
        cylinder({-2, 0.42f, 0}, 0.28f, 4.1f, STEEL), // intake
        frustum({-2, 4.52f, 0}, {1.55f, 0.6f, 1.35f}, SAND),
        cylinder({-2, 3, 0}, 0.62f, 1.5f, CAST_IRON),
        steps(4, {0, 0.35f, 0}, cylinder({-2, 3.15f, 0}, 0.68f, 0.09f, STEEL)),
        box({0.35f, 1.35f, 0}, {1.15f, 0.95f, 1.05f}, CAST_IRON), // compressor block
        cylinder({0.35f, 2.3f, 0}, 0.75f, 0.55f, STEEL),
        steps(5, {0, 0, 0.58f}, box({0.35f, 2.05f, -1.15f}, {1.25f, 0.05f, 0.06f}, STEEL)),
        strut({2.55f, 1.55f, -1.3f}, {2.55f, 1.55f, 1.3f}, 0.78f, STEEL), // receiver tank
        at_z({-1.05f, 1.05f}, box({2.55f, 0.75f, 0}, {0.22f, 0.75f, 0.22f}, CAST_IRON)),
        box({2.55f, 2.45f, 0}, {0.22f, 0.14f, 0.22f}, CYAN).glow(0.9f),
        strut({-2, 1.3f, 0}, {-0.5f, 1.3f, 0}, 0.14f, TEAL),
        strut({1.2f, 1.55f, 0}, {2, 1.55f, 0}, 0.14f, TEAL),
    };
}

Rows electrolyzer_equipment() {
    return {
        box({0, 1.45f, 0}, {2.3f, 1.05f, 1.45f}, BLUE), // cell stack
        steps(6, {0.74f, 0, 0}, box({-1.85f, 1.52f, 0}, {0.22f, 0.92f, 1.55f}, STEEL)),
        box({0, 2.62f, 0}, {2.1f, 0.12f, 0.2f}, GOLD).glow(0.4f),
        cylinder({-2.9f, 0.42f, 1.1f}, 0.55f, 3.3f, HYDROGEN_BLUE),
        frustum({-2.9f, 3.72f, 1.1f}, {0.55f, 0.22f, 0.42f}, STEEL),
        cylinder({2.85f, 0.42f, 1.1f}, 0.85f, 3.9f, OXYGEN_WHITE),
        frustum({2.85f, 4.32f, 1.1f}, {0.85f, 0.32f, 0.52f}, STEEL),
        strut({0, 0.75f, 1.45f}, {0, 0.75f, 3.4f}, 0.13f, GREEN),
        strut({-1.15f, 2.35f, 0}, {-2.9f, 2.35f, 1.1f}, 0.1f, HYDROGEN_BLUE),
        strut({1.15f, 2.35f, 0}, {2.85f, 2.35f, 1.1f}, 0.1f, OXYGEN_WHITE),
        box({0, 2.85f, 0}, {0.2f, 0.13f, 0.2f}, CYAN).glow(0.9f),
    };
}

Rows sabatier_equipment() {
    return {
        strut({-2.1f, 2.05f, 0}, {2.1f, 2.05f, 0}, 0.95f, DRUM_WHITE),
        both_x(box({1.45f, 0.75f, 0}, {0.3f, 0.75f, 0.85f}, DARK_STEEL)),
        both_x(cylinder({2.1f, 1.55f, 0}, 1.05f, 0.3f, STEEL)),
        box({0, 2.05f, 0.98f}, {2.1f, 0.14f, 0.06f}, ORANGE).glow(0.4f), // heater
        both_x(strut({1.05f, 3.35f, 0}, {1.05f, 2.75f, 0}, 0.12f, STEEL)),
        strut({2.1f, 2.05f, 0}, {3.2f, 2.05f, 0}, 0.12f, METHANE_BLUE),
        strut({0, 1.1f, 0}, {0, 1.1f, 2.55f}, 0.12f, GREEN),
        cylinder({0, 0.42f, 2.85f}, 0.7f, 2.6f, STEEL), // condenser
        frustum({0, 3.02f, 2.85f}, {0.7f, 0.28f, 0.45f}, DARK_STEEL),
        cylinder({3.35f, 0.42f, 0}, 0.55f, 2.9f, METHANE_BLUE),
        at_z({-2.45f, 2.45f}, { // radiators
            box({-2.6f, 1.05f, 0}, {0.12f, 1.05f, 0.95f}, STEEL),
            box({-2.6f, 2.35f, 0}, {0.95f, 0.06f, 0.95f}, PANEL),
            steps(3, {0, 0, 0.62f}, box({-2.6f, 2.42f, -0.62f}, {0.92f, 0.05f, 0.06f}, DARK_STEEL)),
        }),
        box({0, 3.6f, 2.85f}, {0.2f, 0.13f, 0.2f}, CYAN).glow(0.9f),
    };
}
// clang-format on

} // namespace

Mesh compressor_mesh() {
    const Rows footings = around(6, 3.7f, 0, box({0, 0.28f, 0}, {0.32f, 0.28f, 0.32f}, CAST_IRON));
    return plant(BuildingKind::Compressor, {footings, phase(0.45f, compressor_equipment())}, SAND, CAST_IRON);
}

Mesh electrolyzer_mesh() {
    return plant(BuildingKind::Electrolyzer, phase(0.45f, electrolyzer_equipment()), HYDROGEN_BLUE, DARK_STEEL);
}

Mesh sabatier_mesh() {
    return plant(BuildingKind::Sabatier, phase(0.5f, sabatier_equipment()), METHANE_BLUE, DARK_STEEL);
}

} // namespace vantrel::mesh
