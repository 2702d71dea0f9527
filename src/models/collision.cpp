#include "models/collision.h"

#include "base/scalar.h"

#include <algorithm>
#include <cmath>

namespace vantrel::collision {
namespace {

bool outside(Vec3 point, Vec3 half_extent) {
    return std::abs(point.x) > half_extent.x || std::abs(point.y) > half_extent.y || std::abs(point.z) > half_extent.z;
}

f32 solid_depth(std::span<const CollisionPart> parts, Vec3 point, const BodyPhases& phases) {
    const bool in_passage = std::ranges::any_of(parts, [&](const CollisionPart& part) {
        return part.surface == PartSurface::Void && part.signed_distance(point, phases) >= 0;
    });
    f32 depth = -INF_F;
    for (const CollisionPart& part : parts) {
        if (part.surface != PartSurface::Solid || (in_passage && part.category != PartCategory::Door)) continue;
        depth = max(depth, part.signed_distance(point, phases));
    }
    return depth;
}

// How far along `vertical` the line through `point` meets the slab's top face.
std::optional<f32> offset_to_top(const CollisionPart& slab, Vec3 point, Vec3 vertical, const BodyPhases& phases) {
    const PartPose pose = slab.animated_pose(phases);
    const Vec3 offset = point - pose.centre;
    if (length_squared(cross(offset, vertical)) > length_squared(slab.dims)) return std::nullopt;

    const Vec3 from = pose.to_local(offset);
    const Vec3 along = pose.to_local(vertical);
    if (std::abs(along.y) < 1e-6f) return std::nullopt;
    const f32 t = (slab.dims.z / 2 - from.y) / along.y;
    const Vec3 crossing = from + along * t;
    const bool on_face = std::abs(crossing.x) <= slab.dims.x && std::abs(crossing.z) <= slab.dims.y;
    return on_face ? std::optional(t) : std::nullopt;
}

} // namespace

Vec3 shapes_extent(std::span<const CollisionPart> parts, const BodyPhases& phases) {
    Vec3 extent;
    for (const CollisionPart& part : parts) {
        const Vec3 centre = part.animated_pose(phases).centre;
        const Vec3 half = part.half_extents(phases);
        extent = {max(extent.x, std::abs(centre.x) + half.x), max(extent.y, std::abs(centre.y) + half.y),
                  max(extent.z, std::abs(centre.z) + half.z)};
    }
    return extent;
}

std::optional<f32> deck_offset_at(std::span<const CollisionPart> parts, const BodyFrame& frame, DVec3 point,
                                  const BodyPhases& phases, Vec3 half_extent) {
    const Vec3 local = frame.local_point(point);
    if (outside(local, half_extent)) return std::nullopt;
    const Vec3 vertical = frame.local_direction(normalize_or(point, frame.up));
    std::optional<f32> highest;
    for (const CollisionPart& part : parts) {
        if (part.surface != PartSurface::Deck || part.shape != PartShape::Slab) continue;
        highest = std::max(highest, offset_to_top(part, local, vertical, phases));
    }
    return highest;
}

DeckProbe deck_height_at(std::span<const CollisionPart> parts, const BodyFrame& frame, DVec3 point,
                         const BodyPhases& phases, Vec3 half_extent) {
    const Vec3 local = frame.local_point(point);
    if (outside(local, half_extent)) return {};
    const std::optional<f32> deck = deck_offset_at(parts, frame, point, phases, half_extent);
    const f32 depth = solid_depth(parts, local, phases);
    return {deck.has_value(), deck.value_or(0), depth, depth >= 0};
}

} // namespace vantrel::collision
