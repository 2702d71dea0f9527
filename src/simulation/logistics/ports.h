#pragma once

#include "simulation/world/port_geometry.h"
#include "simulation/world/simulation.h"

#include <ranges>

namespace vantrel::simulation {

// Makes the port list anew from the sides' lists; robots keep the ports that stayed in place.
void rebuild_ports(Simulation& sim);

inline bool in_port_lane(const Simulation& sim, RobotIndex unit, PortIndex port, f64 margin_m) {
    return port.in(sim.ports) && in_port_lane(sim.ports[port], sim.unit_pos[unit], margin_m);
}

// A side without stores still has one, at its home point.
inline usize store_count(const FactionState& faction) {
    return max(faction.derived.warehouse_positions.size(), usize{1});
}

// A store has this many load slots, followed by as many unload slots.
struct StorePorts {
    u32 first = 0;
    u32 slots = 1;

    auto facing(bool unload) const {
        const u32 begin = unload ? first + slots : first;
        return std::views::iota(begin, begin + slots);
    }
    u32 end() const { return first + 2 * slots; }
};

StorePorts store_ports(const Simulation& sim, Side side, usize store);

StoreIndex store_of_port(const Simulation& sim, Side side, PortIndex port);

} // namespace vantrel::simulation
