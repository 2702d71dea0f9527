#include "models/collision_part.h"
#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour HULL{0.78f, 0.8f, 0.84f};
constexpr Colour STEEL{0.62f, 0.64f, 0.69f};
constexpr Colour DARK{0.22f, 0.23f, 0.26f};
constexpr Colour HOOP{0.5f, 0.53f, 0.58f};
constexpr Colour HEAT_SHIELD{0.1f, 0.1f, 0.12f};
constexpr Colour CYAN{0.2f, 0.85f, 1};
constexpr Colour BAY_WALL{0.62f, 0.64f, 0.68f};
constexpr Colour BAY_FRAME{0.44f, 0.46f, 0.5f};
constexpr Colour BAY_TRIM{0.28f, 0.29f, 0.32f};
constexpr Colour BAY_LIGHT{1, 0.96f, 0.86f};

constexpr f32 HULL_RADIUS = 4.5f;
constexpr f32 SILL_Y = 4.25f;
constexpr f32 BAY_HEIGHT = 5.2f;
constexpr f32 HINGE_RADIUS = 4.35f; // of the ramp and of the legs
constexpr f32 RAMP_LENGTH = 16;
constexpr u32 SKIRT_SEGMENTS = 24;
constexpr Arc BESIDE_GATE{2.0563f, 7.3685f};
constexpr Arc WINDWARD{1.885f, 4.3982f};

Rows of_class(HopperClass part, Rows rows) { return tagged(&Anim::x, code(part), std::move(rows)); }

Rows wall(f32 base_y, f32 radius, f32 height, Arc arc, Colour colour) {
    return band(base_y, {radius, radius, height}, arc, colour);
}

// clang-format off
void push_leg(Mesh& mesh, u32 leg) {
    constexpr Colour BRACE{0.1584f, 0.1656f, 0.1924f};
    const Vec3 out = on_circle(turn_step(leg, HOPPER_LEG_COUNT));
    const auto along = [&](f32 f) { return out * (HINGE_RADIUS + f * 5.15f) + UP * (3.05f - f * 3.05f); };
    const auto push = [&](LegRole role, const Rows& rows) {
        append(mesh, tagged({code(HopperClass::Leg), static_cast<f32>(leg), code(role)}, rows));
    };
    push(LegRole::Bracket, {
        box(out * 4.47f + UP * 3.05f, {0.62f, 0.9f, 0.62f}, STEEL),
        pipe(along(0), along(0.58f), 0.46f, HULL),
        pipe(along(0.1f), along(0.52f), 0.52f, DARK),
    });
    const u32 first_brace = vertex_count(mesh);
    const Vec3 anchor = out * 4.3f + UP * 6.4f;
    push(LegRole::Strut, {pipe(anchor, along(0.5f), 0.24f, BRACE), pipe(anchor, along(0.28f), 0.17f, BRACE)});
    // A pipe's vertices alternate between its start, which stays on the hull, and its end.
    for (u32 i = first_brace; i < vertex_count(mesh); i += 2) mesh.vertices[i].anim.w = 1;
    push(LegRole::Rod, {pipe(along(0.45f), along(0.97f), 0.28f, HULL), pipe(along(0.9f), along(0.99f), 0.34f, DARK)});
    push(LegRole::Pad, at({along(1)}, {
        cylinder({0, 0.3f, 0}, 0.34f, 0.36f, STEEL),
        cylinder({0, 0.06f, 0}, 1.55f, 0.22f, HULL),
        cylinder({0, 0.24f, 0}, 1.62f, 0.1f, DARK),
        around(4, 0.8f, 0.4f, box({0, 0.34f, 0}, {0.5f, 0.16f, 0.16f}, STEEL)),
    }));
}

void push_skirt(Mesh& mesh) {
    push_cone_side(mesh, UP * 0.6f, {3.87f, HULL_RADIUS, 3.2f}, SKIRT_SEGMENTS, STEEL, 0);
    push_disc(mesh, UP * 0.6f, 3.87f, -UP, SKIRT_SEGMENTS, STEEL, 0);
}

Rows engines() {
    constexpr Colour CHAMBER{0.2f, 0.18f, 0.16f};
    constexpr Colour BELL{0.62f, 0.4f, 0.24f};
    return at_engines(
        {cylinder(UP * 0.9f, 0.62f, 0.7f, CHAMBER), frustum(UP * 0.15f, {1.05f, 0.62f, 0.75f}, BELL).glow(0.1f)},
        {cylinder(UP, 0.55f, 0.6f, CHAMBER), frustum(UP * 0.35f, {0.92f, 0.55f, 0.65f}, BELL).glow(0.08f)});
}

Rows flames() {
    constexpr Colour CORE{0.3f, 0.62f, 1};
    constexpr Colour MIDDLE{1, 0.42f, 0.08f};
    constexpr Colour TAIL{0.92f, 0.12f, 0.05f};
    return of_class(HopperClass::Flame, at_engines({
        frustum({0, -3, 0}, {0.62f, 0.86f, 3}, CORE),
        frustum({0, -12, 0}, {0.86f, 0.6f, 9}, MIDDLE),
        frustum({0, -24, 0}, {0.6f, 0.12f, 12}, TAIL),
    }, {
        frustum({0, -2.4f, 0}, {0.5f, 0.7f, 2.4f}, CORE),
        frustum({0, -9.4f, 0}, {0.7f, 0.5f, 7}, MIDDLE),
        frustum({0, -19, 0}, {0.5f, 0.1f, 9.6f}, TAIL),
    }).glow(1));
}

Rows hull() {
    return {
        tube(UP * 3.2f, HULL_RADIUS, 1.05f, HULL),
        cylinder(UP * 9.45f, HULL_RADIUS, 27.55f, HULL),
        wall(SILL_Y, HULL_RADIUS, BAY_HEIGHT, BESIDE_GATE, HULL),
        at_y({5, 8.6f}, wall(0, 4.55f, 0.12f, BESIDE_GATE, HOOP)),
        at_y({12.2f, 15.8f, 19.4f, 23, 26.6f, 30.2f, 33.8f}, tube({}, 4.55f, 0.12f, HOOP)),
    };
}

// Built lying open; the shader folds it by each vertex's share of its length.
void push_ramp(Mesh& mesh) {
    constexpr Colour SLAT{0.44f, 0.45f, 0.48f};
    constexpr Colour RAIL{0.3f, 0.31f, 0.34f};
    const u32 first = vertex_count(mesh);
    append(mesh, of_class(HopperClass::Ramp, {
        box({0, 4.13f, 12.35f}, {2.1f, 0.12f, 8}, {0.62f, 0.63f, 0.66f}),
        steps(29, {0, 0, 0.55f}, box({0, 4.27f, 4.7f}, {2.04f, 0.05f, 0.11f}, SLAT)),
        both_x(box({2.05f, 4.35f, 12.35f}, {0.09f, 0.22f, 8}, RAIL)),
        at_x({-1.302f, 0, 1.302f}, box({0, 3.95f, 12.35f}, {0.07f, 0.18f, 7.68f}, SLAT)),
        both_x(cylinder({1.8f, 3.91f, HINGE_RADIUS}, 0.2f, 0.44f, RAIL)),
        box({0, 4.12f, 20.65f}, {2.1f, 0.05f, 0.34f}, RAIL),
    }));
    for (MeshVertex& vertex : std::span(mesh.vertices).subspan(first))
        vertex.anim.z = max(0.0f, (vertex.position.z - HINGE_RADIUS) / RAMP_LENGTH);
}

Rows floor_plank(u32 k) {
    const f32 x = -3.15f + 1.05f * static_cast<f32>(k);
    return box({x, 4.26f, 0}, {0.07f, 0.03f, std::sqrt(4.3f * 4.3f - x * x) - 0.25f}, BAY_TRIM);
}

Rows bay_rib(u32 hour) {
    if (hour >= 2 && hour <= 4) return {}; // the gate
    const f32 angle = turn_step(hour, 12);
    return wall(4.35f, 4.24f, 5, {angle - 0.035f, angle + 0.035f}, BAY_FRAME);
}

Rows bay() {
    return {
        of_class(HopperClass::Deck, cylinder(UP * 4.11f, HULL_RADIUS, 0.14f, {0.34f, 0.35f, 0.38f})),
        each(7, floor_plank),
        wall(SILL_Y, 4.3f, BAY_HEIGHT, BESIDE_GATE, BAY_WALL),
        each(12, bay_rib),
        cylinder(UP * 9.29f, 4.3f, 0.16f, BAY_WALL),
        cylinder(UP * 9.15f, 1.15f, 0.14f, BAY_LIGHT).glow(0.95f),
        around(6, 2.9f, 0.5f, box(UP * 9.11f, {0.55f, 0.05f, 0.55f}, BAY_LIGHT).glow(0.9f)),
    };
}

void push_floor_light(Mesh& mesh) {
    index_ribbon(mesh, vertex_count(mesh), SKIRT_SEGMENTS);
    for (u32 k = 0; k <= SKIRT_SEGMENTS; ++k)
        for (const f32 radius : {4.06f, 4.28f})
            mesh.vertices.push_back(
                {on_circle(turn_step(k, SKIRT_SEGMENTS), radius) + UP * 4.27f, UP, BAY_LIGHT, {RIGID, 0.55f}});
}

Rows bay_fittings() {
    constexpr Colour TAN{0.55f, 0.46f, 0.31f};
    constexpr Colour SLATE{0.34f, 0.42f, 0.5f};
    const auto crate = [](f32 z, Colour colour) {
        return Rows{box({0, 0.42f, z}, {0.62f, 0.35f, 0.55f}, colour),
                    box({0, 0.42f, z + 0.01f}, {0.64f, 0.05f, 0.57f}, BAY_TRIM)};
    };
    const auto shelf = [&](f32 y, Colour outer, Colour middle) {
        return at_y({y}, {box({0, 0, -0.4f}, {0.85f, 0.07f, 2}, BAY_FRAME), crate(-2, outer), crate(-0.5f, middle),
                          crate(1, outer)});
    };
    return tagged(&Anim::w, 1, {
        at_x({-3.05f, 3.05f}, {
            shelf(5.15f, TAN, SLATE), shelf(6.5f, SLATE, TAN), shelf(7.85f, TAN, SLATE),
            at_z({-2.3f, 1.2f}, box({0, 6.45f, 0}, {0.86f, 2.2f, 0.09f}, BAY_FRAME)),
        }),
        box({0, 4.8f, -3.3f}, {1.6f, 0.55f, 0.5f}, BAY_FRAME), // console
        box({0, 5.37f, -3.3f}, {1.65f, 0.06f, 0.55f}, BAY_TRIM),
        at_x({-0.95f, 0, 0.95f}, box({0, 6, -3.55f}, {0.4f, 0.28f, 0.05f}, {0.3f, 0.72f, 0.78f}).glow(0.75f)),
        at_x({-2, -1.3f, -0.6f}, { // gas bottles
            cylinder({0, 4.27f, -2.6f}, 0.26f, 1.35f, SLATE),
            cylinder({0, 5.62f, -2.6f}, 0.2f, 0.14f, BAY_FRAME),
        }),
        at_z({-2.4f, -1.4f}, cylinder({2.1f, 4.27f, 0}, 0.44f, 0.32f, BAY_TRIM)),
        both_x(box({3.95f, 5.85f, 0.6f}, {0.06f, 0.06f, 1.9f}, BAY_TRIM)),
    });
}

Rows shield_strip(f32 base_y, f32 height, Arc arc) {
    constexpr Colour EDGE{0.17f, 0.17f, 0.2f};
    return {
        wall(base_y, 4.52f, height, arc, HEAT_SHIELD),
        wall(base_y, 4.53f, height, {arc.start, arc.start + 0.04f}, EDGE),
        wall(base_y, 4.53f, height, {arc.end - 0.04f, arc.end}, EDGE),
    };
}

Rows gate_frame_and_shield() {
    return {
        both_x(box({2.22f, 6.85f, 4}, {0.12f, 2.6f, 0.5f}, BAY_FRAME)),
        box({0, 9.31f, 4}, {2.34f, 0.1f, 0.5f}, BAY_FRAME),
        shield_strip(3.5f, 0.75f, WINDWARD),
        shield_strip(SILL_Y, BAY_HEIGHT, {BESIDE_GATE.start, WINDWARD.end}),
        shield_strip(9.45f, 27.55f, WINDWARD),
    };
}

struct Fin {
    f32 base_y, span, root_height, tip_height, tip_offset, thickness;
    f32 hinge_y;
    Vec3 hinge_half;
};
constexpr std::array<Fin, 2> FINS{{
    {8.4f, 4.4f, 5.6f, 2.6f, 1.8f, 0.85f, 11.1f, {0.5f, 2.9f, 0.62f}},
    {30.4f, 3.2f, 4.2f, 1.9f, 1.4f, 0.66f, 32.4f, {0.42f, 2.2f, 0.5f}},
}};

void push_grid_fin(Mesh& mesh, f32 s, const Fin& fin) {
    const Vec3 root_low{4.4f * s, fin.base_y, 0};
    const Vec3 tip_low{(4.4f + fin.span) * s, fin.base_y + fin.tip_offset, 0};
    const Vec3 root_high = root_low + UP * fin.root_height;
    const Vec3 tip_high = tip_low + UP * fin.tip_height;
    const Vec3 root{0, 0, fin.thickness / 2};
    const Vec3 tip{0, 0, fin.thickness * 0.12f};
    const auto quad = [&](const std::array<Vec3, 4>& corners, Vec3 normal, Colour colour) {
        push_quad(mesh, {}, corners, normal, colour, {code(HopperClass::Fin)});
    };
    for (const f32 z : SIDES)
        quad({root_low + root * z, tip_low + tip * z, tip_high + tip * z, root_high + root * z}, {0, 0, z},
             HEAT_SHIELD);
    for (const f32 z : SIDES) quad({root_high, tip_high, tip_high + tip * z, root_high + root * z}, UP, STEEL);
    for (const f32 z : SIDES) quad({root_low, tip_low, tip_low + tip * z, root_low + root * z}, -UP, STEEL);
    quad({root_low - root, root_low + root, root_high + root, root_high - root}, {-s, 0, 0}, STEEL);
    quad({tip_low - tip, tip_low + tip, tip_high + tip, tip_high - tip}, {s, 0, 0}, STEEL);
    append(mesh, of_class(HopperClass::Fin, box({4.62f * s, fin.hinge_y, 0}, fin.hinge_half, DARK)));
}

Rows upper_hull() {
    constexpr Arc HATCH{-0.42f, 0.42f};
    return {
        around(10, 4.58f, 0, box(UP * 26, {0.45f, 0.7f, 0.45f}, CYAN).glow(0.75f)),
        wall(28.6f, 4.53f, 4.8f, HATCH, STEEL),
        at_y({28.6f, 33.3f}, wall(0, 4.55f, 0.14f, HATCH, HOOP)),
        frustum(UP * 37, {HULL_RADIUS, 2.97f, 5.5f}, HULL), // nose
        frustum(UP * 42.5f, {2.97f, 1.35f, 4.6f}, HULL),
        frustum(UP * 47.1f, {1.35f, 0.25f, 2.9f}, HULL),
        box(UP * 50.3f, {0.3f, 0.4f, 0.3f}, CYAN).glow(0.9f),
        band(37, {4.52f, 2.99f, 5.5f}, WINDWARD, HEAT_SHIELD),
        band(42.5f, {2.99f, 1.37f, 4.6f}, WINDWARD, HEAT_SHIELD),
        band(47.1f, {1.37f, 0.26f, 2.9f}, WINDWARD, HEAT_SHIELD),
        around(4, 4.6f, 0.4f, box(UP * 35, {0.3f, 0.3f, 0.3f}, CYAN).glow(0.55f)),
        box({1.6f, 47, 0}, {0.08f, 1.2f, 0.08f}, STEEL),
    };
}

Rows crash_decal() {
    return of_class(HopperClass::CrashDecal, {
        cylinder({0, 0.02f, 0}, 16, 0.1f, {0.17f, 0.12f, 0.1f}),
        cylinder({0, 0.1f, 0}, 9, 0.22f, {0.12f, 0.085f, 0.07f}),
        cylinder({0, -1.2f, 0}, 6, 1.2f, {0.05f, 0.04f, 0.035f}),
    });
}
// clang-format on

} // namespace

Rows at_engines(const Rows& inner, const Rows& outer) {
    return {around(3, 1.25f, 0.5f, inner), around(3, 3, 1.55f, outer)};
}

Mesh hopper_mesh() {
    Mesh mesh;
    for (u32 leg = 0; leg < HOPPER_LEG_COUNT; ++leg) push_leg(mesh, leg);
    push_skirt(mesh);
    append(mesh, {engines(), flames(), hull()});
    push_ramp(mesh);
    append(mesh, bay());
    push_floor_light(mesh);
    append(mesh, {bay_fittings(), gate_frame_and_shield()});
    for (const f32 side : SIDES)
        for (const Fin& fin : FINS) push_grid_fin(mesh, side, fin);
    append(mesh, {upper_hull(), crash_decal()});
    return mesh;
}

} // namespace vantrel::mesh
