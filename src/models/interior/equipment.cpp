#include "models/interior/equipment.h"

namespace vantrel::interior {
namespace {

using namespace mesh;
using Pieces = std::vector<Rows>;

constexpr Colour GLASS{0.02f, 0.04f, 0.06f};
constexpr Colour COPPER{0.62f, 0.32f, 0.14f};
constexpr Colour GREEN{0.25f, 0.85f, 0.45f};
constexpr Colour ROBOT_TEAL{0.16f, 0.34f, 0.37f};
constexpr std::array<Colour, 3> CRATE_COLOURS{{{0.46f, 0.22f, 0.11f}, {0.6f, 0.64f, 0.68f}, {0.2f, 0.38f, 0.52f}}};

// Pieces are drawn with their back against the plane x = 0. They reach into the hall from the wall
// on side s, which is toward -s.
// clang-format off
Rows screen(f32 s, Colour colour) {
    const auto bar = [&](u32 k) {
        const f32 half_height = 0.04f + 0.025f * static_cast<f32>(k * 3 % 5);
        return box({-0.07f * s, half_height - 0.16f, 0.1f * static_cast<f32>(k) - 0.25f}, {0.005f, half_height, 0.03f},
                   colour);
    };
    return {
        bevel_box({-0.03f * s, 0, 0}, {0.03f, 0.26f, 0.4f}, 0.02f, FRAME),
        box({-0.06f * s, 0, 0}, {0.005f, 0.22f, 0.36f}, GLASS),
        each(6, bar).glow(0.7f),
        box({-0.07f * s, 0.17f, -0.12f}, {0.005f, 0.012f, 0.17f}, GREEN).glow(0.7f),
    };
}

Rows console(f32 s, Colour colour) {
    return {
        bevel_box({-0.16f * s, 0.3f, 0}, {0.16f, 0.3f, 0.38f}, 0.03f, FRAME),
        bevel_box({-0.22f * s, 0.63f, 0}, {0.22f, 0.035f, 0.44f}, 0.02f, STEEL),
        steps(5, {0, 0, 0.15f}, box({-0.3f * s, 0.67f, -0.3f}, {0.05f, 0.008f, 0.05f}, colour).glow(0.5f)),
        at_y({1.08f}, screen(s, colour)),
    };
}

Rows cabinet(f32 s, Colour colour) {
    return {
        bevel_box({-0.17f * s, 0.75f, 0}, {0.17f, 0.75f, 0.3f}, 0.03f, FRAME),
        steps(6, {0, 0.22f, 0}, {
            box({-0.34f * s, 0.2f, 0}, {0.012f, 0.085f, 0.25f}, STEEL),
            box({-0.355f * s, 0.2f, -0.06f}, {0.005f, 0.02f, 0.14f}, GLASS),
            box({-0.355f * s, 0.2f, 0.17f}, {0.005f, 0.02f, 0.02f}, colour).glow(0.8f),
        }),
    };
}

Rows pipe_run(f32 s, f32 half_length, Colour colour) {
    return {
        pipe({-0.08f * s, 0, -half_length}, {-0.08f * s, 0, half_length}, 0.055f, COPPER),
        pipe({-0.06f * s, 0.16f, -half_length}, {-0.06f * s, 0.16f, half_length}, 0.035f, colour),
        steps(5, {0, 0, half_length / 2}, box({-0.07f * s, 0.07f, -half_length}, {0.075f, 0.16f, 0.03f}, FRAME)),
    };
}

Rows storage_rack(f32 s, u32 first_colour) {
    const auto shelf = [&](u32 level) {
        const auto crate = [&](u32 place) {
            const Vec3 centre{-0.26f * s, 0.29f, 0.6f * static_cast<f32>(place) - 0.6f};
            const Colour colour = CRATE_COLOURS[(first_colour + level + place * 2) % CRATE_COLOURS.size()];
            return Rows{bevel_box(centre, {0.21f, 0.25f, 0.25f}, 0.04f, colour),
                        box(centre, {0.22f, 0.03f, 0.26f}, FRAME)};
        };
        return at_y({0.12f + 0.78f * static_cast<f32>(level)},
                    {box({-0.26f * s, 0, 0}, {0.26f, 0.04f, 0.92f}, STEEL), each(3, crate)});
    };
    return {each(4, shelf),
            at_z({-0.93f, 0.93f}, at_x({-0.03f * s, -0.5f * s}, box({0, 1.6f, 0}, {0.035f, 1.6f, 0.035f}, HAZARD)))};
}

// A jointed arm at work on a robot's body.
Rows assembly_bench(f32 s, Colour colour) {
    const Vec3 shoulder{-0.2f * s, 1.05f, -0.65f};
    const Vec3 elbow{-0.15f * s, 2.1f, -0.45f};
    const Vec3 wrist{-0.38f * s, 1.65f, 0.15f};
    return {
        bevel_box({-0.33f * s, 0.35f, 0}, {0.33f, 0.35f, 0.95f}, 0.05f, FRAME),
        box({-0.34f * s, 0.72f, 0}, {0.36f, 0.03f, 1}, STEEL),
        box({-0.67f * s, 0.55f, 0}, {0.008f, 0.025f, 0.8f}, colour).glow(0.6f),
        bevel_box({-0.38f * s, 0.92f, 0.2f}, {0.22f, 0.15f, 0.45f}, 0.06f, ROBOT_TEAL),
        bevel_box({-0.38f * s, 1, 0.74f}, {0.14f, 0.1f, 0.12f}, 0.04f, ROBOT_TEAL * 1.4f),
        cylinder({shoulder.x, 0.75f, shoulder.z}, 0.15f, 0.25f, FRAME),
        pipe(shoulder, elbow, 0.08f, HAZARD),
        pipe(elbow, wrist, 0.06f, HAZARD),
        pipe(wrist, wrist - UP * 0.42f, 0.025f, STEEL),
        at({shoulder, elbow, wrist}, ball({}, 0.12f, FRAME)),
        ball(wrist - UP * 0.45f, 0.04f, colour).glow(1),
        at({{0, 2.75f, 0}}, screen(s, colour)),
    };
}

Rows bridge_crane(f32 half_span, f32 half_travel, f32 height) {
    return at_y({height}, {
        both_x(box({half_span, 0, 0}, {0.1f, 0.1f, half_travel}, STEEL)),
        at_z({-0.25f, 0.25f}, box({0, 0.16f, 0}, {half_span, 0.1f, 0.07f}, HAZARD)),
        bevel_box({1.2f, 0, 0}, {0.35f, 0.2f, 0.38f}, 0.06f, FRAME),
        pipe({1.2f, 0, 0}, {1.2f, -1.1f, 0}, 0.025f, STEEL),
        bevel_box({1.2f, -1.2f, 0}, {0.14f, 0.14f, 0.08f}, 0.05f, HAZARD),
    });
}

// A control panel on a post, for halls without walls.
Rows panel_post(f32 s, Colour colour) {
    return {box({0, 0.6f, 0}, {0.03f, 0.6f, 0.05f}, FRAME), at_y({1.15f}, screen(s, colour))};
}
// clang-format on

void add_side(Pieces& pieces, BuildingKind kind, f32 s) {
    const Colour colour = accent(kind);
    const auto place = [&](f32 wall_x, f32 y, std::initializer_list<f32> places, const Rows& piece) {
        for (const f32 z : places) pieces.push_back(at({{wall_x * s, y, z}}, piece));
    };
    switch (kind) {
    case BuildingKind::MainBase:
        place(2.83f, 0, {-0.1f, 0.85f}, console(s, colour));
        place(3.2f, 0, {1.98f}, cabinet(s, colour));
        break;
    case BuildingKind::Extractor:
        place(1.16f, 1.2f, {2.5f, -2.7f}, screen(s, colour));
        place(1.16f, 2.4f, {0}, pipe_run(s, 3.2f, colour));
        break;
    case BuildingKind::Fabricator:
        place(1.16f, 1.4f, {1.8f}, screen(s, colour));
        place(1.16f, 2.3f, {0}, pipe_run(s, 2.7f, colour));
        break;
    case BuildingKind::RoboFactory:
        place(4.78f, 0, {-1.5f, 1.5f}, assembly_bench(s, colour));
        place(4.78f, 0, {-3.05f, 0, 3.05f}, cabinet(s, colour));
        place(4.78f, 3.7f, {0}, pipe_run(s, 3.4f, colour));
        break;
    case BuildingKind::Warehouse:
        place(6.46f, 0, {-0.98f}, storage_rack(s, 0));
        place(6.46f, 0, {0.98f}, storage_rack(s, 1));
        place(6.58f, 1.3f, {-2.85f, 2.85f}, screen(s, colour));
        break;
    case BuildingKind::FuelPlant:
        place(1.3f, 0, {1.2f * s}, panel_post(s, colour));
        place(1.32f, 0.1f, {0}, pipe_run(s, 4.5f, colour));
        break;
    case BuildingKind::Compressor: place(1.1f, 0, {-1.75f}, panel_post(s, colour)); break;
    default: place(1.02f, 1.1f, {-2.75f, 2.75f}, screen(s, colour)); // in the vestibules
    }
}

} // namespace

Colour accent(BuildingKind kind) {
    switch (kind) {
    case BuildingKind::Extractor:
    case BuildingKind::Fabricator:
    case BuildingKind::Sabatier: return {0.95f, 0.5f, 0.12f};
    case BuildingKind::RoboFactory: return {0.66f, 0.42f, 0.9f};
    case BuildingKind::FuelPlant:
    case BuildingKind::Compressor: return {0.18f, 0.78f, 0.68f};
    default: return {0.2f, 0.8f, 1};
    }
}

std::vector<Rows> equipment(BuildingKind kind) {
    Pieces pieces;
    for (const f32 side : SIDES) add_side(pieces, kind, side);
    if (kind == BuildingKind::RoboFactory) pieces.push_back(bridge_crane(4.6f, 3.5f, 4.9f));
    return pieces;
}

} // namespace vantrel::interior
