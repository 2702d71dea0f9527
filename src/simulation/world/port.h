#pragma once

#include "vocabulary/constants.h"
#include "vocabulary/fields.h"
#include "vocabulary/indices.h"

#include <vector>

namespace vantrel {

// One slot at which a robot hands goods over. Load ports open on the building's front, unload
// ports on its back. Lengths are metres.
struct Port {
    DVec3 normal = UNSET_PLACE; // the building's centre
    DVec3 forward{1, 0, 0};
    f64 radius = 0;
    f64 clearance = 0;
    f64 offset = 0;      // along the port's side axis
    f64 ramp_length = 0; // how far inside the entrance line the hand-over point lies
    bool unload = false;
    BuildingIndex building; // none for a bare position

    VANTREL_FIELDS(normal, forward, radius, clearance, offset, ramp_length, unload, building)
};

// The spots in front of a port, the head first. The line only grows, and there are at least as
// many spots as robots waiting.
struct PortQueue {
    std::vector<DVec3> spots;
    DVec2 last_m;   // the last spot: along the port's facing, across it
    u8 heading = 0; // in which the line runs there, in quarter turns

    VANTREL_FIELDS(spots, last_m, heading)
};

// One side's stretch of the port list. Each group begins where the one before it ends.
struct PortRanges {
    u32 first = 0;
    u32 stores_end = 0;
    u32 workshops_end = 0;
    u32 extractors_end = 0;
    u32 factories_end = 0;
    u32 fuel_plants_end = 0;
    u32 pads_end = 0;
    u32 isru_end = 0;

    VANTREL_FIELDS(first, stores_end, workshops_end, extractors_end, factories_end, fuel_plants_end, pads_end, isru_end)
};

// What a building's doors show: a robot in front of one, or goods changing hands there.
struct BuildingPortFlags {
    bool port_load_active = false;
    bool port_unload_active = false;
    bool port_load_transfer_active = false;
    bool port_unload_transfer_active = false;
    u8 load_stub_mask = 0;
    u8 unload_stub_mask = 0;

    bool operator==(const BuildingPortFlags&) const = default;
};

} // namespace vantrel
