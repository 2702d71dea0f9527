#include "base/sphere.h"
#include "models/mesh/port_stubs.h"
#include "models/solids/placed_body.h"

#include <algorithm>
#include <cmath>

namespace vantrel::mesh {
namespace {

constexpr f32 PORT_SEARCH_RADIUS_M = 40;

// How far from the planet's centre the vertical at `position` crosses a body's base plane.
std::optional<f64> base_plane_radius(const BodyFrame& frame, DVec3 position) {
    const f64 facing_up = dot(position, frame.up);
    return facing_up > 0 ? std::optional(dot(frame.origin, frame.up) / facing_up) : std::nullopt;
}

std::optional<f64> body_deck_height(const PlacedBody& body, DVec3 position) {
    const auto radius = base_plane_radius(body.frame, position);
    if (!radius) return std::nullopt;
    const auto offset =
        collision::deck_offset_at(body.solids->parts, body.frame, position * *radius, body.phases, body.half_extent);
    return offset ? std::optional(*radius - PLANET_RADIUS_M + *offset) : std::nullopt;
}

bool on_ramp(const PortStub& row, f32 x, f32 z) {
    const f32 outward = (z - row.z) * facing(row);
    return std::abs(x - row.x) <= row.half_width && outward >= -RAMP_INSET && outward <= RAMP_REACH;
}

} // namespace

std::optional<f64> deck_height(std::span<const PlacedBody> bodies, bool with_hoppers, DVec3 position) {
    std::optional<f64> highest;
    for (const PlacedBody& body : bodies) {
        if (body.kind || with_hoppers) highest = std::max(highest, body_deck_height(body, position));
    }
    return highest;
}

std::optional<u32> port_at_point(const SpecTable& table, BuildingKind kind, const BodyFrame& pose, DVec3 position) {
    const auto radius = base_plane_radius(pose, position);
    if (!radius) return std::nullopt;
    const Vec3 local = pose.local_point(position * *radius);
    if (length(local) > PORT_SEARCH_RADIUS_M) return std::nullopt;

    const auto scale = static_cast<f32>(objects::model_scale(table, kind).radial);
    const auto rows = port_stubs_for_kind(kind);
    for (u32 door = 0; door < rows.size(); ++door) {
        if (on_ramp(rows[door], local.x / scale, local.z / scale)) return door;
    }
    return std::nullopt;
}

} // namespace vantrel::mesh
