#include "models/port_zones.h"

#include "base/sphere.h"
#include "models/mesh/port_stubs.h"

namespace vantrel::mesh {
namespace {

constexpr f64 ZONE_INSIDE_M = 7;
constexpr f64 ZONE_OUTSIDE_M = 10;
constexpr f64 ZONE_MARGIN_M = 1.2;

class DoorZones {
public:
    DoorZones(DVec3 position, DVec3 heading, f64 scale)
        : centre_(position), forward_(tangent_toward(position, heading)), right_(cross(position, forward_)),
          scale_(scale) {}

    bool holds(const PortStub& door, DVec3 robot) const {
        if (!is_within(robot, centre_, PORT_ZONE_RANGE_M)) return false;
        const DVec3 from_centre = (robot - centre_) * PLANET_RADIUS_M;
        const f64 out = (dot(from_centre, forward_) - door.z * scale_) * facing(door);
        const f64 aside = dot(from_centre, right_) - door.x * scale_;
        return out >= -ZONE_INSIDE_M && out <= ZONE_OUTSIDE_M &&
               std::abs(aside) <= door.half_width * scale_ + ZONE_MARGIN_M;
    }

private:
    DVec3 centre_;
    DVec3 forward_;
    DVec3 right_;
    f64 scale_;
};

} // namespace

std::optional<usize> nearest_port_stub(BuildingKind kind, DVec3 position, f64 radial_scale,
                                       const PortOccupant& occupant) {
    if (!is_within(occupant.port_centre, position, 1)) return std::nullopt;
    const std::span<const PortStub> doors = port_stubs_for_kind(kind);
    const f64 model_x = occupant.unload ? -occupant.offset : occupant.offset;
    const auto gap = [&](usize door) { return std::abs(doors[door].x * radial_scale - model_x); };
    std::optional<usize> nearest;
    for (usize door = 0; door < doors.size(); ++door)
        if ((facing(doors[door]) < 0) == occupant.unload && (!nearest || gap(door) < gap(*nearest))) nearest = door;
    return nearest;
}

u32 port_zone_mask_any(BuildingKind kind, DVec3 position, DVec3 heading, f64 radial_scale,
                       std::span<const PortOccupant> occupants) {
    const DoorZones zones(position, heading, radial_scale);
    u32 mask = 0;
    for (const PortOccupant& occupant : occupants) {
        const std::optional<usize> door = nearest_port_stub(kind, position, radial_scale, occupant);
        if (door && zones.holds(port_stubs_for_kind(kind)[*door], occupant.position)) mask |= 1u << *door;
    }
    return mask;
}

u32 port_zone_mask(BuildingKind kind, DVec3 position, DVec3 heading, f64 radial_scale, std::span<const DVec3> robots) {
    const DoorZones zones(position, heading, radial_scale);
    const std::span<const PortStub> doors = port_stubs_for_kind(kind);
    u32 mask = 0;
    for (const DVec3 robot : robots)
        for (usize door = 0; door < doors.size(); ++door)
            if (zones.holds(doors[door], robot)) mask |= 1u << door;
    return mask;
}

} // namespace vantrel::mesh
