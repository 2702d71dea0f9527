#pragma once

#include "base/vec.h"

#include <vector>

// Model space: +Y up, +Z forward, right-handed. Meshes are not wound consistently: draw them
// without culling and light both sides.
namespace vantrel {

using Colour = Vec3; // linear RGB

// Four values per vertex for the shader that draws the mesh:
//
//             x                      y                          z                  w
//   building  construction phase     glow; above 1: night only  gate marker        spin marker
//   robot     leg, or RIGID          glow, or RobotPart         along bone or arm  angle on bone
//   hopper    HopperClass            glow, or leg number        LegRole, or along  1: hull end of a
//                                                               the ramp           strut; a fitting
//   ring      fraction of the turn   0 inner, 1 outer edge
struct Anim {
    f32 x = -1;
    f32 y = 0;
    f32 z = 0;
    f32 w = 0;

    bool operator==(const Anim&) const = default;
};

struct MeshVertex {
    Vec3 position;
    Vec3 normal;
    Colour colour;
    Anim anim;
};
static_assert(sizeof(MeshVertex) == 13 * sizeof(f32));

// A triangle list.
struct Mesh {
    std::vector<MeshVertex> vertices;
    std::vector<u32> indices;
};

namespace mesh {

inline constexpr f32 RIGID = -1;

// Gate markers of buildings.
inline constexpr f32 FACTORY_GATE = 1;
inline constexpr f32 FIRST_DOOR = 2;
inline constexpr f32 SECOND_DOOR = 3;
inline constexpr f32 FIRST_LOADING_GATE = 10;
inline constexpr f32 FIRST_UNLOADING_GATE = 14;
inline constexpr f32 PORT_STUB_MARKER = -7;

// Spin markers of buildings, and the z of the vertical axis (at x = 0) that each turns about.
inline constexpr f32 DRILL_SPIN = 1;
inline constexpr f32 RADAR_SPIN = 2;
inline constexpr f32 DRILL_AXIS_Z = -0.65f;
inline constexpr f32 RADAR_AXIS_Z = -0.52f;

enum class RobotPart : u8 {
    Thigh,
    Shin,
    Foot,
    Hip,
    Knee,
    Ankle,
    Container = 11,
    Plates,
    Tank,
    LeftArm = 20,
    RightArm,
};
enum class HopperClass : i8 { Rigid = -1, Deck = 1, Leg, Fin, CrashDecal, Flame, Ramp };
enum class LegRole : u8 { Bracket, Rod, Pad, Strut };

// One of the codes above as a vertex carries it.
template <class Code>
constexpr f32 code(Code value) {
    return static_cast<f32>(static_cast<i32>(value));
}

// Door ramps never count toward a building's size.
inline bool is_port_stub(const MeshVertex& vertex) {
    return vertex.anim.z > PORT_STUB_MARKER - 0.5f && vertex.anim.z < PORT_STUB_MARKER + 0.5f;
}

// How far a building reaches from its axis and above the ground, without its ramps; never zero.
struct Extent {
    f32 radius = 0;
    f32 height = 0;
};
Extent model_extent(const Mesh& mesh);

Mesh robot_mesh(bool with_cargo);
Mesh robot_lod_mesh();
Mesh hopper_mesh();

Mesh rock_mesh();
Mesh obstacle_cylinder();
Mesh progress_ring();
Mesh building_pillars();

Mesh mainbase_mesh();
Mesh reactor_mesh();
Mesh extractor_mesh();
Mesh fabricator_mesh();
Mesh robofactory_mesh();
Mesh warehouse_mesh();
Mesh landing_pad_mesh();
Mesh fuel_plant_mesh();
Mesh compressor_mesh();
Mesh electrolyzer_mesh();
Mesh sabatier_mesh();

} // namespace mesh
} // namespace vantrel
