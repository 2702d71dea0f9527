#include "models/mesh/rows.h"

namespace vantrel::mesh {
namespace {

constexpr Colour BODY{0.16f, 0.34f, 0.37f};
constexpr Colour PANEL{0.09f, 0.22f, 0.25f};
constexpr Colour DARK{0.055f, 0.12f, 0.15f};
constexpr Colour LIGHT{0.24f, 0.48f, 0.48f};
constexpr Colour METAL{0.58f, 0.67f, 0.64f};
constexpr Colour AMBER{0.95f, 0.62f, 0.1f};
constexpr Colour RUST{0.48f, 0.2f, 0.075f};
constexpr Colour EYE{0.48f, 0.96f, 1};
constexpr Colour JOINT{0.12f, 0.15f, 0.16f};
constexpr Colour THIGH{0.18f, 0.34f, 0.35f};
constexpr Colour SHIN{0.31f, 0.55f, 0.54f};
constexpr Colour SOLE{0.045f, 0.055f, 0.055f};
constexpr Colour TREAD{0.018f, 0.022f, 0.022f};
constexpr Colour CLAMP{0.42f, 0.45f, 0.47f};

// Front-left, rear-right, front-right, rear-left.
constexpr std::array<f32, 4> LEGS{0, 1, 2, 3};
constexpr f32 CARGO_DECK_Y = 0.86f;

// The blocks that both levels of detail are made of.
struct Block {
    Vec3 centre;
    Vec3 half;
    Colour colour;
};
constexpr Block CHASSIS{{0, 0.62f, -0.015f}, {0.205f, 0.115f, 0.46f}, BODY};
constexpr Block HEAD{{0, 0.69f, 0.535f}, {0.135f, 0.085f, 0.115f}, LIGHT};
constexpr Block RACK{{0, 0.815f, -0.12f}, {0.105f, 0.035f, 0.15f}, DARK};

Rows bevelled(const Block& block, f32 bevel) { return bevel_box(block.centre, block.half, bevel, block.colour); }

// clang-format off
Rows chassis_and_head() {
    return {
        bevelled(CHASSIS, 0.055f),
        bevel_box({0, 0.755f, -0.035f}, {0.155f, 0.032f, 0.34f}, 0.016f, PANEL),
        bevel_box({0, 0.495f, -0.02f}, {0.155f, 0.028f, 0.37f}, 0.014f, DARK),
        bevelled(HEAD, 0.045f),
        ellipsoid({0, 0.705f, 0.655f}, {0.105f, 0.066f, 0.02f}, DARK),
        ellipsoid({0, 0.705f, 0.681f}, {0.075f, 0.046f, 0.025f}, EYE),
        ellipsoid({0.022f, 0.72f, 0.704f}, {0.018f, 0.012f, 0.008f}, {0.82f, 1, 1}),
        both_x(ellipsoid({0.085f, 0.665f, 0.648f}, {0.027f, 0.025f, 0.018f}, {0.15f, 0.72f, 0.82f})),
        strut({-0.13f, 0.605f, 0.585f}, {0.13f, 0.605f, 0.585f}, 0.022f, DARK),
        at_x({-0.085f, 0, 0.085f}, bevel_box({0, 0.615f, 0.592f}, {0.023f, 0.018f, 0.009f}, 0.006f, AMBER)),
    };
}

Rows flank() {
    return {
        bevel_box({0.214f, 0.635f, -0.03f}, {0.01f, 0.07f, 0.285f}, 0.008f, PANEL),
        box({0.226f, 0.635f, -0.08f}, {0.004f, 0.055f, 0.006f}, DARK),
        bevel_box({0.218f, 0.722f, -0.025f}, {0.012f, 0.018f, 0.315f}, 0.007f, LIGHT),
        bevel_box({0.226f, 0.65f, 0.105f}, {0.006f, 0.022f, 0.075f}, 0.004f, RUST),
        strut({0.232f, 0.68f, -0.245f}, {0.232f, 0.648f, -0.185f}, 0.0055f, RUST),
        strut({0.233f, 0.602f, 0.205f}, {0.233f, 0.628f, 0.248f}, 0.0045f, {0.67f, 0.39f, 0.19f}),
        at_z({-0.255f, -0.155f, -0.055f}, strut({0.229f, 0.585f, 0}, {0.229f, 0.665f, 0.07f}, 0.008f, METAL)),
        at_z({-0.275f, 0.215f}, at_y({0.585f, 0.685f}, ellipsoid({0.232f, 0, 0}, {0.006f, 0.012f, 0.012f}, METAL))),
    };
}

Rows back() {
    return {
        box({0, 0.789f, 0.105f}, {0.006f, 0.004f, 0.205f}, DARK),
        both_x({
            bevel_box({0.105f, 0.794f, 0.115f}, {0.042f, 0.007f, 0.105f}, 0.006f, LIGHT),
            at_z({0.045f, 0.185f}, ellipsoid({0.105f, 0.804f, 0}, {0.01f, 0.005f, 0.01f}, METAL)),
        }),
        bevelled(RACK, 0.012f),
        at_z({-0.22f, -0.16f, -0.1f, -0.04f}, box({0, 0.862f, 0}, {0.12f, 0.01f, 0.01f}, METAL)),
        strut({-0.11f, 0.79f, -0.28f}, {-0.17f, 0.7f, -0.4f}, 0.012f, AMBER),
        strut({0.11f, 0.79f, -0.28f}, {0.17f, 0.7f, -0.4f}, 0.012f, RUST),
        strut({0.075f, 0.77f, 0.46f}, {0.135f, 0.96f, 0.38f}, 0.014f, DARK), // antenna
        ball({0.135f, 0.96f, 0.38f}, 0.028f, AMBER),
    };
}

Rows tail() {
    return {
        bevel_box({0, 0.635f, -0.482f}, {0.145f, 0.072f, 0.012f}, 0.008f, PANEL),
        at_y({0.595f, 0.625f, 0.655f, 0.685f}, strut({-0.085f, 0, -0.498f}, {0.045f, 0, -0.498f}, 0.007f, METAL)),
        ellipsoid({-0.105f, 0.685f, -0.505f}, {0.018f, 0.018f, 0.01f}, {0.95f, 0.18f, 0.08f}),
        ellipsoid({0.105f, 0.685f, -0.505f}, {0.018f, 0.018f, 0.01f}, AMBER),
        bevel_box({0.095f, 0.615f, -0.504f}, {0.032f, 0.02f, 0.006f}, 0.004f, RUST),
        ellipsoid({-0.105f, 0.6f, -0.505f}, {0.02f, 0.02f, 0.008f}, DARK),
    };
}

void push_leg(Mesh& mesh, f32 leg) {
    const Anim foot{leg, code(RobotPart::Foot)};
    push_bone_plate(mesh, leg, {0.075f, 0.026f}, THIGH);
    push_bone_plate(mesh, leg, {0.058f, 0.03f}, METAL);
    push_bone_tube(mesh, leg, RobotPart::Shin, 8, {0, 0}, 1, SHIN);
    push_bone_tube(mesh, leg, RobotPart::Shin, 6, {-0.05f, 0.015f}, 0.2f, AMBER);
    push_bevel_box(mesh, {0, 0, 0}, {0.09f, 0.016f, 0.128f}, 0.0077f, SOLE, foot);
    for (const RobotPart joint : {RobotPart::Hip, RobotPart::Knee, RobotPart::Ankle})
        push_joint_sphere(mesh, leg, joint, JOINT);
    append(mesh, tagged(foot, {
        bevel_box({0, 0.008f, 0.095f}, {0.058f, 0.01f, 0.024f}, 0.006f, AMBER),
        at_z({-0.08f, 0.004f, 0.084f}, bevel_box({0, -0.026f, 0}, {0.06f, 0.004f, 0.026f}, 0.003f, TREAD)),
    }));
}

Rows hand(f32 s) {
    return {
        box({0.105f * s, 0.794f, 0.328f}, {0.048f, 0.03f, 0.05f}, LIGHT),
        at_x({0.141f * s, 0.105f * s, 0.069f * s}, { // fingers
            box({0, 0.788f, 0.39f}, {0.012f, 0.013f, 0.03f}, BODY),
            ball({0, 0.776f, 0.42f}, 0.015f, JOINT),
            box({-0.005f * s, 0.756f, 0.446f}, {0.01f, 0.011f, 0.024f}, LIGHT),
        }),
        ball({0.157f * s, 0.79f, 0.348f}, 0.018f, JOINT),
        box({0.149f * s, 0.772f, 0.368f}, {0.011f, 0.012f, 0.019f}, LIGHT),
    };
}

Rows arm(f32 s, RobotPart part) {
    const Vec3 shoulder{0.115f * s, 0.795f, 0.285f};
    const Vec3 elbow{0.127f * s, 0.842f, 0.035f};
    const Vec3 wrist{0.105f * s, 0.8f, 0.262f};
    return {
        tagged({RIGID, code(part), 0}, {
            cylinder({shoulder.x, 0.745f, shoulder.z}, 0.055f, 0.032f, JOINT),
            ball(shoulder, 0.052f, JOINT),
            strut(shoulder, elbow, 0.046f, LIGHT),
            ball(elbow, 0.056f, JOINT),
        }),
        tagged({RIGID, code(part), 0.6f}, {
            strut(elbow, wrist, 0.04f, BODY),
            box({0.146f * s, 0.831f, 0.1485f}, {0.009f, 0.009f, 0.07f}, DARK),
            ball(wrist, 0.044f, JOINT),
        }),
        tagged({RIGID, code(part), 0.9f}, hand(s)),
    };
}

Rows cradle(f32 top, f32 half_width, f32 half_depth) {
    return {
        box({0, top - 0.026f, 0.02f}, {0.55f * half_width, 0.016f, half_depth}, {0.22f, 0.24f, 0.26f}),
        both_x(at_z({-0.8f * half_depth, 0.8f * half_depth},
            bevel_box({0.92f * half_width, top - 0.04f, 0.02f}, {0.02f, 0.034f, 0.026f}, 0.01f, CLAMP))),
    };
}

Rows container() {
    constexpr Colour WALL{0.3f, 0.32f, 0.33f};
    return {
        box({0, CARGO_DECK_Y, 0.02f}, {0.15f, 0.012f, 0.19f}, {0.16f, 0.17f, 0.18f}),
        at_z({0.21f, -0.17f}, box({0, 0.915f, 0}, {0.15f, 0.055f, 0.014f}, WALL)),
        at_x({0.15f, -0.15f}, box({0, 0.915f, 0.02f}, {0.014f, 0.055f, 0.19f}, WALL)),
        bevel_box({0, 0.94f, 0.02f}, {0.13f, 0.042f, 0.17f}, 0.04f, {0.42f, 0.2f, 0.11f}),
        bevel_box({-0.03f, 0.964f, -0.02f}, {0.062f, 0.02f, 0.07f}, 0.022f, {0.52f, 0.26f, 0.14f}),
        cradle(CARGO_DECK_Y, 0.156f, 0.196f),
    };
}

Rows plates() {
    constexpr Vec3 HALF{0.14f, 0.019f, 0.18f};
    return {
        at({{0, CARGO_DECK_Y, 0.02f}, {0.0022f, 0.9f, 0.0211f}}, bevel_box({}, HALF, 0.006f, {0.62f, 0.66f, 0.7f})),
        bevel_box({0.004f, 0.94f, 0.022f}, HALF, 0.006f, {0.82f, 0.86f, 0.9f}),
        cradle(CARGO_DECK_Y, 0.15f, 0.185f),
    };
}

Rows tank() {
    constexpr Colour FITTING{0.34f, 0.36f, 0.38f};
    constexpr Colour BRASS{0.85f, 0.72f, 0.2f};
    return {
        strut({0, 0.9f, -0.185f}, {0, 0.9f, 0.185f}, 0.088f, {0.72f, 0.74f, 0.76f}),
        box({0, 0.848f, 0}, {0.092f, 0.04f, 0.11f}, FITTING),
        cradle(0.84f, 0.1f, 0.15f),
        box({0, 0.96f, 0}, {0.07f, 0.036f, 0.03f}, {0.2f, 0.55f, 0.85f}),
        box({0, 0.986f, 0.02f}, {0.01f, 0.01f, 0.14f}, FITTING),
        box({0, 1.008f, 0.15f}, {0.022f, 0.03f, 0.022f}, FITTING),
        box({0, 1.032f, 0.15f}, {0.032f, 0.008f, 0.008f}, BRASS),
        box({0.052f, 0.93f, 0.156f}, {0.02f, 0.02f, 0.01f}, BRASS),
    };
}
// clang-format on

// All three loads lie in one place, enlarged and set back behind the arms; the shader shows one.
void push_cargo(Mesh& mesh) {
    constexpr f32 ENLARGEMENT = 1.3f;
    constexpr f32 SETBACK = 0.205f;
    const u32 first = vertex_count(mesh);
    append(mesh, tagged({RIGID, code(RobotPart::Container)}, container()));
    append(mesh, tagged({RIGID, code(RobotPart::Plates)}, plates()));
    append(mesh, tagged({RIGID, code(RobotPart::Tank)}, tank()));
    for (MeshVertex& vertex : std::span(mesh.vertices).subspan(first)) {
        Vec3& p = vertex.position;
        p = {ENLARGEMENT * p.x, CARGO_DECK_Y + ENLARGEMENT * (p.y - CARGO_DECK_Y), ENLARGEMENT * p.z - SETBACK};
    }
}

} // namespace

Mesh robot_mesh(bool with_cargo) {
    Mesh mesh = build({chassis_and_head(), both_x(flank()), back(), tail()});
    for (const f32 leg : LEGS) push_leg(mesh, leg);
    append(mesh, {arm(-1, RobotPart::LeftArm), arm(1, RobotPart::RightArm)});
    if (with_cargo) push_cargo(mesh);
    return mesh;
}

Mesh robot_lod_mesh() {
    constexpr Block VISOR{{0, 0.705f, 0.665f}, {0.08f, 0.05f, 0.025f}, EYE};
    Mesh mesh;
    for (const Block& block : {CHASSIS, HEAD, VISOR, RACK})
        push_smooth_box(mesh, block.centre, block.half, block.colour, {});
    for (const f32 leg : LEGS) {
        push_bone_tube(mesh, leg, RobotPart::Thigh, 4, {0, 0}, 1, THIGH);
        push_bone_tube(mesh, leg, RobotPart::Shin, 4, {0, 0}, 1, SHIN);
        push_smooth_box(mesh, {0, 0, 0}, {0.075f, 0.025f, 0.115f}, SOLE, {leg, code(RobotPart::Foot)});
    }
    return mesh;
}

} // namespace vantrel::mesh
