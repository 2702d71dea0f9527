#pragma once

#include "models/collision_part.h"

#include <optional>
#include <span>

namespace vantrel {

// A body's place in the world: metres from the planet's centre, and its model axes.
struct BodyFrame {
    DVec3 origin;
    DVec3 right;
    DVec3 up;
    DVec3 forward;

    Vec3 local_direction(DVec3 direction) const {
        return {static_cast<f32>(dot(direction, right)), static_cast<f32>(dot(direction, up)),
                static_cast<f32>(dot(direction, forward))};
    }

    Vec3 local_point(DVec3 point) const { return local_direction(point - origin); }
};

struct DeckProbe {
    bool hit = false;
    f32 deck_offset = 0; // metres from the point up to the highest deck
    f32 solid_depth = -INF_F;
    bool inside = false;
};

namespace collision {

// Half extents around the model origin; rotations are ignored.
Vec3 shapes_extent(std::span<const CollisionPart> parts, const BodyPhases& phases);

// What lies over, under and around a world point.
DeckProbe deck_height_at(std::span<const CollisionPart> parts, const BodyFrame& frame, DVec3 point,
                         const BodyPhases& phases, Vec3 half_extent);

// The deck offset alone, at a fraction of the cost.
std::optional<f32> deck_offset_at(std::span<const CollisionPart> parts, const BodyFrame& frame, DVec3 point,
                                  const BodyPhases& phases, Vec3 half_extent);

} // namespace collision
} // namespace vantrel
