#pragma once

#include "base/vec.h"

#include <array>
#include <vector>

namespace vantrel {

inline constexpr u8 HOPPER_LEG_COUNT = 6;

enum class PartShape : u32 { Box, Cylinder, Capsule, Slab };

// The animation that moves a part.
enum class PartPhase : u8 { Static, Door, Ramp, Legs, Build, HingedRamp, HexLeg };

enum class LegMode : u8 { Bracket, Rod, Pad };

enum class PartCategory : u8 { Hull, Door, Ramp, Leg, Mast, Gateway, Niche };

enum class PartSurface : u8 {
    Solid,
    Deck,  // its top face carries feet
    Decor, // shown by the overlay, met by nothing
    Void,  // a passage through the solids that only a door blocks
};

// The animation state of one body. Openings run from 0 (closed, folded) to 1.
struct BodyPhases {
    std::array<f32, 8> doors{};
    std::array<f32, HOPPER_LEG_COUNT> legs{}; // metres from each hip down to the ground
    f32 ramp = 0;
    f32 all_legs = 0;
    f32 build = 0;
    f32 hinge = 0; // metres that the free end of a hinged ramp must drop
};

// Turned by yaw about +Y, then by pitch about the turned X axis, then by roll about its own Z axis.
struct PartPose {
    Vec3 centre;
    f32 yaw = 0;
    f32 pitch = 0;
    f32 roll = 0;

    // A model-space direction in the part's own axes.
    Vec3 to_local(Vec3 direction) const;
};

struct HingeGeometry {
    f32 y = 0;
    f32 z = 0;
    f32 length = 0;
    f32 folded_share = 0; // of the length, when the ramp is shut
};

// A telescoping leg in its own vertical plane.
struct LegGeometry {
    f32 hip_radius = 0;
    f32 hip_height = 0;
    f32 span = 0;
    f32 drop = 0;
    f32 slope = 0; // metres outward per metre down, when deployed
    f32 pad_radius = 0;
    f32 rod_start = 0; // share of the length where telescoping begins
};

// Leg k points along (cos a, 0, sin a).
constexpr f32 leg_angle(u8 leg) { return static_cast<f32>(leg) * TAU_F / HOPPER_LEG_COUNT; }

// The geometry of the two motions that are computed rather than blended from two poses.
struct PartParams {
    HingeGeometry hinge;
    LegGeometry leg;
};

// One simple solid of a body, in model space: x right, y up, z forward.
struct CollisionPart {
    PartShape shape = PartShape::Box;
    // Box: half extents. Cylinder: radius, half height. Capsule: radius, half length of its axis.
    // Slab: half x, half z, thickness.
    Vec3 dims;
    PartPhase phase = PartPhase::Static;
    u8 phase_index = 0;
    LegMode leg_mode = LegMode::Bracket;
    const PartParams* params = nullptr; // a constant; set for HingedRamp and HexLeg
    PartPose pose0;
    PartPose pose1;
    PartCategory category = PartCategory::Hull;
    u8 category_index = 0;
    PartSurface surface = PartSurface::Solid;

    PartPose animated_pose(const BodyPhases& phases) const;

    // Along its own axes; the rod of a leg grows with the leg.
    Vec3 half_extents(const BodyPhases& phases) const;

    // Positive inside.
    f32 signed_distance(Vec3 point, const BodyPhases& phases) const;
};

struct PartList {
    Vec3 half_extent; // bounds the parts with every door open or shut
    std::vector<CollisionPart> parts;
};

} // namespace vantrel
