#include "simulation/logistics/port_activity.h"

#include "models/objects.h"
#include "models/port_zones.h"
#include "simulation/logistics/ports.h"

namespace vantrel::simulation {
namespace {

constexpr f64 LANE_MARGIN_M = 6;
constexpr u16 TRANSFER_AFTER_TICKS = 15;

enum class Doors : u8 {
    None,
    ByPort,       // open while a robot uses the port
    ByZone,       // open while one stands before the very door
    ByZoneJointly // the same, and a transfer at either shows at both
};

struct DoorRule {
    Doors doors;
    bool needs_power;
};

constexpr auto DOOR_RULES = row_per_kind<DoorRule>({
    {Doors::ByZone, false},        // MainBase
    {Doors::None, false},          // Reactor
    {Doors::ByPort, true},         // Extractor
    {Doors::ByPort, false},        // Fabricator
    {Doors::ByPort, true},         // RoboFactory
    {Doors::ByZone, true},         // Warehouse
    {Doors::ByZoneJointly, false}, // LandingPad
    {Doors::ByZoneJointly, true},  // FuelPlant
    {Doors::ByZoneJointly, true},  // Compressor
    {Doors::ByZoneJointly, true},  // Electrolyzer
    {Doors::ByZoneJointly, true},  // Sabatier
});

struct OccupantsByBuilding : std::vector<std::vector<PortOccupant>> {};

void note_visitor(const Simulation& sim, RobotIndex unit, const Port& port, BuildingPortFlags& flags) {
    if (sim.service[unit] != 0 || sim.exiting[unit] || in_port_lane(port, sim.unit_pos[unit], LANE_MARGIN_M))
        (port.unload ? flags.port_unload_active : flags.port_load_active) = true;
    if (sim.service[unit] > TRANSFER_AFTER_TICKS && has_ramp(port))
        (port.unload ? flags.port_unload_transfer_active : flags.port_load_transfer_active) = true;
}

void apply_zones(const Simulation& sim, const Building& building, std::span<const PortOccupant> occupants,
                 BuildingPortFlags& flags) {
    const u32 mask = mesh::port_zone_mask_any(building.kind, building.normal, building.heading,
                                              objects::model_scale(*sim.specs, building.kind).radial, occupants);
    const u32 front_doors = building.kind == BuildingKind::Warehouse ? 4 : 1;
    flags.load_stub_mask = static_cast<u8>(mask & ((1u << front_doors) - 1));
    flags.unload_stub_mask = static_cast<u8>(mask >> front_doors);
    flags.port_load_active = flags.load_stub_mask != 0;
    flags.port_unload_active = flags.unload_stub_mask != 0;
}

// From the use of a building's ports to what its doors show.
BuildingPortFlags building_port_flags(const Simulation& sim, const Building& building, BuildingPortFlags flags,
                                      std::span<const PortOccupant> occupants) {
    const auto [doors, needs_power] = DOOR_RULES[index_of(building.kind)];
    if (doors == Doors::None || !is_operational(building) || (needs_power && !building.powered)) return {};
    flags.load_stub_mask = flags.port_load_active;
    flags.unload_stub_mask = flags.port_unload_active;
    if (doors != Doors::ByPort) apply_zones(sim, building, occupants, flags);
    if (doors == Doors::ByZoneJointly) {
        const bool transfer = flags.port_load_transfer_active || flags.port_unload_transfer_active;
        flags.port_load_transfer_active = transfer && flags.port_load_active;
        flags.port_unload_transfer_active = transfer && flags.port_unload_active;
    }
    return flags;
}

} // namespace

void port_activity(const Simulation& sim, std::vector<BuildingPortFlags>& flags) {
    flags.assign(sim.buildings.size(), {});
    auto& occupants = sim.scratch.get<OccupantsByBuilding>();
    occupants.resize(sim.buildings.size());
    for (std::vector<PortOccupant>& list : occupants) list.clear();

    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        const PortIndex index = sim.exiting[unit] ? sim.exit_port[unit] : sim.endpoint[unit];
        if (!index.in(sim.ports) || !acts_in_world(sim, unit)) continue;
        const Port& port = sim.ports[index];
        if (!port.building.in(sim.buildings)) continue;
        note_visitor(sim, unit, port, flags[port.building]);
        if (is_within(sim.unit_pos[unit], port.normal, mesh::PORT_ZONE_RANGE_M))
            occupants[port.building].push_back({sim.unit_pos[unit], port.normal, port.unload, port.offset});
    }
    for (usize building = 0; building < flags.size(); ++building)
        flags[building] = building_port_flags(sim, sim.buildings[building], flags[building], occupants[building]);
}

} // namespace vantrel::simulation
