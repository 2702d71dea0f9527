#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour BASE{0.13f, 0.16f, 0.18f};
constexpr Colour DECK{0.2f, 0.23f, 0.25f};
constexpr Colour DARK_STEEL{0.28f, 0.33f, 0.36f};
constexpr Colour STEEL{0.55f, 0.6f, 0.63f};
constexpr Colour WHITE{0.86f, 0.88f, 0.9f};
constexpr Colour ICE{0.8f, 0.86f, 0.92f};
constexpr Colour SKY{0.42f, 0.66f, 0.9f};
constexpr Colour BLUE{0.16f, 0.28f, 0.4f};
constexpr Colour GREEN{0.22f, 0.62f, 0.45f};
constexpr Colour GOLD{0.85f, 0.72f, 0.2f};
constexpr Colour ORANGE{0.9f, 0.45f, 0.14f};
constexpr Colour SAND{0.52f, 0.44f, 0.34f};
constexpr Colour BROWN{0.38f, 0.33f, 0.28f};
constexpr Colour TEAL{0.18f, 0.72f, 0.66f};
constexpr Colour PANEL{0.72f, 0.75f, 0.78f};
constexpr Colour CYAN{0.25f, 0.85f, 1};

// clang-format off
Rows deck() {
    return {
        cylinder({0, 0, 0}, 7.2f, 0.45f, BASE),
        cylinder({0, 0.45f, 0}, 6.9f, 0.12f, DECK),
        around(8, 6.5f, 0.39f, box({0, 0.3f, 0}, {0.4f, 0.3f, 0.4f}, DARK_STEEL)),
    };
}

Rows tall_tank() {
    return {
        at({{-2.6f, 0, -1.6f}}, {
            cylinder({0, 0.57f, 0}, 1.7f, 7.6f, WHITE),
            frustum({0, 8.17f, 0}, {1.7f, 1.36f, 0.42f}, WHITE),
            frustum({0, 8.59f, 0}, {1.36f, 0.544f, 0.52f}, WHITE),
            steps(4, {0, 1.75f, 0}, cylinder({0, 1.35f, 0}, 1.77f, 0.14f, STEEL)),
            cylinder({0, 4.6f, 0}, 1.79f, 0.46f, ICE).glow(0.35f),
            cylinder({0, 9.11f, 0}, 0.26f, 0.42f, STEEL),
        }),
        at_x({-2.94f, -2.26f}, box({0, 4.37f, 0.26f}, {0.06f, 3.8f, 0.06f}, STEEL)), // ladder
        steps(9, {0, 0.8f, 0}, box({-2.6f, 1.1f, 0.26f}, {0.34f, 0.04f, 0.05f}, STEEL)),
    };
}

Rows short_tank() {
    return at({{2.35f, 0, -1.6f}}, {
        cylinder({0, 0.57f, 0}, 1.35f, 6.1f, WHITE),
        frustum({0, 6.67f, 0}, {1.35f, 1.08f, 0.36f}, WHITE),
        frustum({0, 7.03f, 0}, {1.08f, 0.432f, 0.44f}, WHITE),
        steps(3, {0, 1.85f, 0}, cylinder({0, 1.5f, 0}, 1.42f, 0.13f, STEEL)),
        cylinder({0, 3.9f, 0}, 1.44f, 0.44f, SKY).glow(0.4f),
        cylinder({0, 7.47f, 0}, 0.22f, 0.36f, STEEL),
    });
}

Rows process_skid() {
    return {
        box({-3.3f, 1.4f, 2.6f}, {1.7f, 0.95f, 1.2f}, BLUE),
        steps(4, {0.78f, 0, 0}, box({-4.55f, 1.6f, 2.6f}, {0.24f, 0.72f, 1.24f}, STEEL)),
        strut({-3.3f, 0.75f, 3.85f}, {-3.3f, 0.75f, 5.9f}, 0.13f, GREEN),
        box({-3.3f, 2.45f, 2.6f}, {1.6f, 0.1f, 0.22f}, GOLD).glow(0.35f),
        strut({-0.6f, 1.85f, 3.05f}, {2.9f, 1.85f, 3.05f}, 0.62f, WHITE), // drum
        at_x({-0.6f, 2.9f}, cylinder({0, 1.2f, 3.05f}, 0.72f, 0.22f, STEEL)),
        box({1.15f, 2.62f, 3.05f}, {0.85f, 0.3f, 0.5f}, DARK_STEEL),
        box({1.15f, 2.2f, 3.68f}, {1.6f, 0.12f, 0.05f}, ORANGE).glow(0.35f),
        strut({2.9f, 1.85f, 3.05f}, {2.35f, 1.85f, -0.25f}, 0.11f, SKY),
        strut({-3.3f, 2.2f, 2.6f}, {-2.6f, 2.2f, 0.1f}, 0.11f, ICE),
    };
}

Rows guy_wire(f32 x, f32 z) {
    return strut({5.05f, 8.2f, -3.05f}, {x, 0.6f, z}, 0.035f, DARK_STEEL);
}

Rows pump_racks_and_mast() {
    return {
        frustum({4.55f, 0.57f, 2.45f}, {1.05f, 0.45f, 1.3f}, SAND),
        cylinder({4.55f, 1.87f, 2.45f}, 0.48f, 1.35f, BROWN),
        cylinder({4.55f, 3.22f, 2.45f}, 0.56f, 0.22f, TEAL).glow(0.35f),
        strut({4.55f, 2.9f, 2.45f}, {2.9f, 2.9f, 3.05f}, 0.1f, TEAL),
        at_z({-3.4f, -0.3f}, {
            box({-5.35f, 1.05f, 0}, {0.14f, 1.05f, 1.35f}, STEEL),
            box({-5.9f, 2.55f, 0}, {1.05f, 0.06f, 1.55f}, PANEL),
            steps(5, {0, 0, 0.62f}, box({-5.9f, 2.62f, -1.3f}, {1.02f, 0.05f, 0.06f}, DARK_STEEL)),
        }),
        cylinder({5.05f, 0.57f, -3.05f}, 0.22f, 8.9f, STEEL),
        cylinder({5.05f, 9.47f, -3.05f}, 0.34f, 0.42f, DARK_STEEL),
        box({5.05f, 10.05f, -3.05f}, {0.26f, 0.16f, 0.26f}, CYAN).glow(0.9f),
        guy_wire(7.05f, -3.05f), guy_wire(3.05f, -3.05f), guy_wire(5.05f, -1.05f),
    };
}

Rows entrance(u32 port) {
    const PortStub& door = port_stubs_for_kind(BuildingKind::FuelPlant)[port];
    return {
        box({0, 1.61f, 5.775f * facing(door)}, {1.57f, 1.13f, 1.175f}, DARK_STEEL),
        portal(door, port == 0 ? FIRST_DOOR : SECOND_DOOR, ICE, DARK_STEEL),
        ramp(door),
    };
}
// clang-format on

} // namespace

Mesh fuel_plant_mesh() {
    return build({
        deck(),
        phase(0.55f, tall_tank()),
        phase(0.62f, short_tank()),
        phase(0.35f, process_skid()),
        phase(0.8f, pump_racks_and_mast()),
        each(2, entrance),
    });
}

} // namespace vantrel::mesh
