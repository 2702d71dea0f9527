#pragma once

#include "base/vec.h"
#include "models/building_kind.h"

#include <optional>
#include <span>

namespace vantrel {

// A robot and the port that it is going to or leaving.
struct PortOccupant {
    DVec3 position;
    DVec3 port_centre;
    bool unload = false;
    f64 offset = 0;
};

// The stretch of ground before a door in which a robot makes it open. Masks have one bit per door.
namespace mesh {

inline constexpr f64 PORT_ZONE_RANGE_M = 40;

// The door that serves the occupant's port; none when that is another building's.
std::optional<usize> nearest_port_stub(BuildingKind kind, DVec3 position, f64 radial_scale,
                                       const PortOccupant& occupant);

// Each occupant counts for its own door only.
u32 port_zone_mask_any(BuildingKind kind, DVec3 position, DVec3 heading, f64 radial_scale,
                       std::span<const PortOccupant> occupants);

// Each robot counts for whichever doors it stands before.
u32 port_zone_mask(BuildingKind kind, DVec3 position, DVec3 heading, f64 radial_scale, std::span<const DVec3> robots);

} // namespace mesh
} // namespace vantrel
