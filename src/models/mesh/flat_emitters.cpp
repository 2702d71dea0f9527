#include "models/mesh/emitters.h"

namespace vantrel::mesh {
namespace {

constexpr f32 INVERSE_SQRT2 = 0.70710677f;
constexpr f32 INVERSE_SQRT3 = 0.57735026f;
constexpr std::array<Vec3, 3> AXES{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};

Vec3 times(Vec3 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }

// A box with its edges cut off: along each axis it has a full and an inset half extent.
struct BevelBox {
    Vec3 centre;
    Vec3 half;
    Vec3 inset_half;
    Colour colour;
    Anim anim;

    Vec3 full(Vec3 axis) const { return times(half, axis); }
    Vec3 inset(Vec3 axis) const { return times(inset_half, axis); }
};

void push_faces(Mesh& mesh, const BevelBox& box, Vec3 axis, Vec3 first_other, Vec3 second_other) {
    const Vec3 a = box.inset(first_other);
    const Vec3 b = box.inset(second_other);
    for (const f32 sign : SIDES) {
        const Vec3 middle = box.full(axis * sign);
        push_quad(mesh, box.centre, {middle - a - b, middle + a - b, middle + a + b, middle - a + b}, axis * sign,
                  box.colour * (sign < 0 ? 0.94f : 1.0f), box.anim);
    }
}

void push_edges(Mesh& mesh, const BevelBox& box, Vec3 axis_a, Vec3 axis_b, Vec3 along) {
    const Vec3 run = box.inset(along);
    for (const f32 sign_a : SIDES) {
        for (const f32 sign_b : SIDES) {
            const Vec3 a = axis_a * sign_a;
            const Vec3 b = axis_b * sign_b;
            const Vec3 on_a = box.full(a) + box.inset(b);
            const Vec3 on_b = box.inset(a) + box.full(b);
            push_quad(mesh, box.centre, {on_a - run, on_b - run, on_b + run, on_a + run}, (a + b) * INVERSE_SQRT2,
                      box.colour * 1.12f, box.anim);
        }
    }
}

void push_corner(Mesh& mesh, const BevelBox& box, Vec3 signs) {
    const Vec3 full = box.full(signs);
    const Vec3 inset = box.inset(signs);
    push_indices(mesh, vertex_count(mesh), {0, 1, 2});
    for (const Vec3 point :
         {Vec3{full.x, inset.y, inset.z}, Vec3{inset.x, full.y, inset.z}, Vec3{inset.x, inset.y, full.z}})
        mesh.vertices.push_back({box.centre + point, signs * INVERSE_SQRT3, box.colour * 0.98f, box.anim});
}

} // namespace

void push_quad(Mesh& mesh, Vec3 origin, const std::array<Vec3, 4>& corners, Vec3 normal, Colour colour, Anim anim) {
    push_indices(mesh, vertex_count(mesh), {0, 1, 2, 0, 2, 3});
    for (const Vec3 corner : corners) mesh.vertices.push_back({origin + corner, normal, colour, anim});
}

void push_box(Mesh& mesh, Vec3 centre, Vec3 half, Colour colour, f32 glow) {
    struct Face {
        Vec3 normal, right, up;
    };
    constexpr std::array<Face, 6> FACES{{
        {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}},
        {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}},
        {{0, 1, 0}, {1, 0, 0}, {0, 0, -1}},
        {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}},
        {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},
        {{0, 0, -1}, {-1, 0, 0}, {0, 1, 0}},
    }};
    for (const Face& face : FACES) {
        const Vec3 middle = times(half, face.normal);
        const Vec3 right = times(half, face.right);
        const Vec3 up = times(half, face.up);
        push_quad(mesh, centre, {middle - right - up, middle + right - up, middle + right + up, middle - right + up},
                  face.normal, colour, {RIGID, glow});
    }
}

void push_bevel_box(Mesh& mesh, Vec3 centre, Vec3 half, f32 bevel, Colour colour, Anim anim) {
    const f32 cut = min(min(min(half.x, half.y), half.z) * 0.8f, max(bevel, 0.001f));
    const BevelBox box{centre, half, half - Vec3{cut, cut, cut}, colour, anim};
    const auto [x, y, z] = AXES;
    push_faces(mesh, box, x, y, z);
    push_faces(mesh, box, y, x, z);
    push_faces(mesh, box, z, x, y);
    push_edges(mesh, box, x, y, z);
    push_edges(mesh, box, x, z, y);
    push_edges(mesh, box, y, z, x);
    for (const f32 sign_x : SIDES)
        for (const f32 sign_y : SIDES)
            for (const f32 sign_z : SIDES) push_corner(mesh, box, {sign_x, sign_y, sign_z});
}

void push_smooth_box(Mesh& mesh, Vec3 centre, Vec3 half, Colour colour, Anim anim) {
    const u32 base = vertex_count(mesh);
    for (u32 k = 0; k < 8; ++k) {
        const Vec3 signs{SIDES[k & 1], SIDES[k >> 2], SIDES[(k >> 1) & 1]};
        mesh.vertices.push_back({centre + times(half, signs), signs * INVERSE_SQRT3, colour, anim});
    }
    push_indices(mesh, base, {0, 1, 3, 0, 3, 2, 4, 6, 7, 4, 7, 5}); // bottom, top
    push_indices(mesh, base, {0, 4, 5, 0, 5, 1, 2, 3, 7, 2, 7, 6}); // back, front
    push_indices(mesh, base, {0, 2, 6, 0, 6, 4, 1, 5, 7, 1, 7, 3}); // sides
}

void push_bone_plate(Mesh& mesh, f32 leg, Vec2 half, Colour colour) {
    constexpr f32 PLATE_FLAG = -1;
    const u32 base = vertex_count(mesh);
    for (const f32 along : {0.0f, 1.0f})
        for (const Vec2 signs : {Vec2{-1, -1}, Vec2{1, -1}, Vec2{1, 1}, Vec2{-1, 1}})
            mesh.vertices.push_back(
                {{signs.x * half.x, signs.y * half.y, PLATE_FLAG}, UP, colour, {leg, code(RobotPart::Thigh), along}});
    for (u32 k = 0; k < 4; ++k) {
        const u32 next = (k + 1) % 4;
        push_indices(mesh, base, {k, k + 4, next, next, k + 4, next + 4});
    }
}

} // namespace vantrel::mesh
