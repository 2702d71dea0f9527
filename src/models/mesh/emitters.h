#pragma once

#include "models/mesh/mesh.h"

#include <array>
#include <initializer_list>
#include <numbers>

// Primitives that append to a mesh. Upright round ones stand on the centre of their base.
namespace vantrel::mesh {

inline constexpr f32 HALF_TURN = std::numbers::pi_v<f32>;
inline constexpr f32 TURN = 2 * HALF_TURN;
inline constexpr std::array<f32, 2> SIDES{-1, 1};
inline constexpr Vec3 UP{0, 1, 0};

// A truncated cone about a vertical axis.
struct Cone {
    f32 bottom_radius = 0;
    f32 top_radius = 0;
    f32 height = 0;
};

// Angles run from +X toward +Z.
struct Arc {
    f32 start = 0;
    f32 end = TURN;
};

// Unit axes of a ring around some direction.
struct RingBasis {
    Vec3 u;
    Vec3 w;

    Vec3 at(f32 angle) const;
};

u32 vertex_count(const Mesh& mesh);
// Sets one animation value of every vertex from `first` on.
void stamp(Mesh& mesh, u32 first, f32 Anim::*value, f32 to);
void push_indices(Mesh& mesh, u32 base, std::initializer_list<u32> offsets);
// Joins `segments` + 1 pairs of vertices into a ribbon.
void index_ribbon(Mesh& mesh, u32 base, u32 segments);
// Joins `bands` + 1 rings of `segments` + 1 vertices each.
void index_rings(Mesh& mesh, u32 base, u32 bands, u32 segments);

// The angle of step `k` when a turn has `steps`.
f32 turn_step(u32 k, u32 steps);
// The point at an angle from +X toward +Z, at height 0.
Vec3 on_circle(f32 angle, f32 radius = 1);
// The unit vector at a polar angle from +Y and an azimuth from +Z toward +X.
Vec3 on_sphere(f32 polar, f32 azimuth);
// A zero vector stays zero.
Vec3 unit_or_zero(Vec3 v, f32 least_length = 0.00001f);
RingBasis ring_basis(Vec3 axis);

void push_quad(Mesh& mesh, Vec3 origin, const std::array<Vec3, 4>& corners, Vec3 normal, Colour colour, Anim anim);
void push_box(Mesh& mesh, Vec3 centre, Vec3 half, Colour colour, f32 glow);
void push_bevel_box(Mesh& mesh, Vec3 centre, Vec3 half, f32 bevel, Colour colour, Anim anim);
void push_smooth_box(Mesh& mesh, Vec3 centre, Vec3 half, Colour colour, Anim anim);

void push_cone_side(Mesh& mesh, Vec3 base, Cone cone, u32 segments, Colour colour, f32 glow);
void push_disc(Mesh& mesh, Vec3 centre, f32 radius, Vec3 normal, u32 segments, Colour colour, f32 glow);
// Closed at the top only.
void push_cylinder(Mesh& mesh, Vec3 base, f32 radius, f32 height, Colour colour, f32 glow);
void push_frustum(Mesh& mesh, Vec3 base, Cone cone, Colour colour, f32 glow);
void push_tube(Mesh& mesh, Vec3 base, f32 radius, f32 height, Colour colour);
void push_cone_band(Mesh& mesh, f32 base_y, Cone cone, Arc arc, Colour colour);
// Open tubes of eight and of six sides.
void push_pipe(Mesh& mesh, Vec3 start, Vec3 end, f32 radius, Colour colour);
void push_strut(Mesh& mesh, Vec3 start, Vec3 end, f32 radius, Colour colour);
void push_ellipsoid(Mesh& mesh, Vec3 centre, Vec3 radii, Colour colour);

// Parts of a robot's leg, which the unit shader lays along the bones it solves for.
void push_joint_sphere(Mesh& mesh, f32 leg, RobotPart joint, Colour colour);
void push_bone_tube(Mesh& mesh, f32 leg, RobotPart bone, u32 segments, Vec2 offset, f32 radius_scale, Colour colour);
void push_bone_plate(Mesh& mesh, f32 leg, Vec2 half, Colour colour);

} // namespace vantrel::mesh
