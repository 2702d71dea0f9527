#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour BASE{0.11f, 0.14f, 0.16f};
constexpr Colour HULL{0.36f, 0.41f, 0.43f};
constexpr Colour DARK{0.2f, 0.24f, 0.26f};
constexpr Colour OXIDE{0.58f, 0.29f, 0.12f};
constexpr Colour ROOF{0.51f, 0.57f, 0.58f};
constexpr Colour RIB{0.62f, 0.66f, 0.65f};
constexpr Colour BLACK{0.018f, 0.025f, 0.03f};
constexpr Colour CYAN{0.12f, 0.72f, 0.88f};
constexpr Colour ORANGE{0.96f, 0.48f, 0.12f};
constexpr Colour YELLOW{0.96f, 0.76f, 0.18f};
constexpr Colour LAMP{1, 0.84f, 0.54f};

constexpr u32 GATES_PER_SIDE = 4;

f32 gate_x(u32 port) { return port_stubs_for_kind(BuildingKind::Warehouse)[port].x; }

// clang-format off
Rows hall() {
    return {
        bevel_box({0, 2.48f, 0}, {7.05f, 2.16f, 3.62f}, 0.36f, HULL),
        at_x({6.98f, -6.98f}, bevel_box({0, 2.42f, 0}, {0.52f, 1.72f, 2.72f}, 0.18f, DARK)),
        at_x({6.98f, -6.98f}, cylinder({0, 0.6f, 0}, 0.42f, 3.58f, OXIDE)),
        bevel_box({0, 4.9f, 0}, {6.72f, 0.46f, 2.92f}, 0.24f, ROOF),
        steps(7, {2, 0, 0}, box({-6, 5.38f, 0}, {0.095f, 0.13f, 3.02f}, RIB)),
    };
}

Rows entrance(f32 s, f32 marker, Colour trim) {
    return {
        bevel_box({0, 1.92f, 3.64f * s}, {1.34f, 1.55f, 0.1f}, 0.08f, BLACK),
        gate(marker, bevel_box({0, 1.92f, 3.76f * s}, {1.23f, 1.47f, 0.1f}, 0.1f, DARK)),
        box({0, 3.52f, 3.84f * s}, {1.48f, 0.1f, 0.1f}, trim).glow(0.72f),
        both_x(box({1.38f, 1.86f, 3.84f * s}, {0.1f, 1.55f, 0.1f}, trim).glow(0.42f)),
        steps(5, {0.54f, 0, 0}, box({-1.08f, 0.55f, 3.95f * s}, {0.18f, 0.07f, 0.06f}, YELLOW).glow(0.08f)),
        cylinder({0, 3.76f, 4.04f * s}, 0.16f, 0.22f, trim).glow(0.82f),
    };
}

Rows opposite_entrances(u32 port) {
    return at_x({gate_x(port)}, {
        entrance(1, FIRST_LOADING_GATE + static_cast<f32>(port), CYAN),
        entrance(-1, FIRST_UNLOADING_GATE + static_cast<f32>(port), ORANGE),
    });
}

Rows manifold(f32 s, Colour colour) {
    const Rows feed = strut({0, 4.44f, 3.16f * s}, {0, 3.58f, 3.5f * s}, 0.08f, OXIDE);
    return {
        strut({-6.35f, 4.44f, 3.16f * s}, {6.35f, 4.44f, 3.16f * s}, 0.12f, colour),
        each(GATES_PER_SIDE, [&](u32 port) { return at_x({gate_x(port)}, feed); }),
    };
}

Rows vents_and_manifolds() {
    return {
        at_x({-5.35f, -2.68f, 0, 2.68f, 5.35f}, {
            cylinder({0, 5.35f, 0}, 0.42f, 1.28f, DARK),
            box({0, 5.98f, 0}, {0.3f, 0.07f, 0.52f}, ROOF),
        }),
        manifold(1, CYAN),
        manifold(-1, ORANGE),
    };
}

Rows roof_units_and_conduits() {
    return {
        at_x({-6.1f, -3.05f, 0, 3.05f, 6.1f}, {
            bevel_box({0, 4.1f, 0}, {0.66f, 0.42f, 0.48f}, 0.11f, DARK),
            at_x({-0.34f, 0, 0.34f}, box({0, 4.19f, 0.49f}, {0.08f, 0.04f, 0.03f}, CYAN).glow(0.35f)),
        }),
        strut({-6.65f, 0.78f, -3.3f}, {6.65f, 0.78f, -3.3f}, 0.09f, OXIDE),
        strut({-6.65f, 0.98f, -3.3f}, {6.65f, 0.98f, -3.3f}, 0.055f, CYAN),
    };
}

Rows masts() {
    return {
        strut({-6.28f, 5.3f, -2.35f}, {-6.28f, 8.55f, -2.35f}, 0.1f, RIB),
        dish({-6.28f, 7.42f, -2.35f}, {-0.72f, 0.44f, -0.54f}, 0.72f, 0.22f, ROOF),
        cylinder({-6.28f, 8.45f, -2.35f}, 0.18f, 0.34f, YELLOW).glow(1.58f),
        strut({6.18f, 5.3f, 2.22f}, {6.18f, 8.72f, 2.22f}, 0.11f, RIB),
        at_x({5.76f, 6.6f}, ellipsoid({0, 8.4f, 2.08f}, {0.25f, 0.18f, 0.22f}, LAMP).glow(1.82f)),
        strut({6.18f, 8.12f, 2.22f}, {5.52f, 7.44f, 1.48f}, 0.07f, OXIDE),
    };
}
// clang-format on

} // namespace

Mesh warehouse_mesh() {
    return build({
        phase(0, bevel_box({0, 0.28f, 0}, {7.45f, 0.28f, 4.2f}, 0.25f, BASE)),
        phase(0.15f, hall()),
        phase(0.32f, each(GATES_PER_SIDE, opposite_entrances)),
        phase(0.52f, vents_and_manifolds()),
        phase(0.68f, roof_units_and_conduits()),
        phase(0.86f, masts()),
        ramps(BuildingKind::Warehouse),
    });
}

} // namespace vantrel::mesh
