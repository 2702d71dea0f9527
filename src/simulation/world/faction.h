#pragma once

#include "simulation/world/building.h"
#include "vocabulary/resources.h"

#include <vector>

namespace vantrel {

// What follows from a side's buildings; replaced whole when they change. Lists with the same first
// word are parallel. A building index is none where a command gave a bare position.
struct SideDerived {
    f32 e_produce = 0;
    f32 e_consume = 0;
    f32 regolith_produce = 0; // per second
    f32 metal_produce = 0;
    f32 vantrel_rate = 0; // robots per second

    std::vector<DVec3> warehouse_positions; // every store, the MainBases too
    std::vector<BuildingFrame> warehouse_sites;
    std::vector<u8> warehouse_flags; // 1: a Warehouse, which has four slots
    std::vector<ColonyId> warehouse_colonies;
    std::vector<BuildingIndex> warehouse_buildings;
    f32 warehouse_capacity = 0; // beyond that of a MainBase

    std::vector<DepositIndex> extractor_deposits;
    std::vector<BuildingIndex> extractor_buildings; // empty after SetExtractors
    std::vector<ColonyId> extractor_colonies;

    std::vector<DVec3> factory_gates;
    std::vector<DVec3> factory_rallies;
    std::vector<u8> factory_gate_marks; // 1: the factory has a rally point of its own
    std::vector<BuildingFrame> factory_gate_sites;
    std::vector<ColonyId> factory_colonies;
    std::vector<BuildingIndex> factory_buildings;

    std::vector<BuildingIndex> fuel_plant_buildings;
    std::vector<BuildingFrame> fuel_plant_sites;
    std::vector<BuildingIndex> pad_buildings;
    std::vector<BuildingFrame> pad_sites;
    std::vector<BuildingIndex> isru_buildings;
    std::vector<BuildingFrame> isru_sites;

    VANTREL_FIELDS(e_produce, e_consume, regolith_produce, metal_produce, vantrel_rate, warehouse_positions,
                   warehouse_sites, warehouse_flags, warehouse_colonies, warehouse_buildings, warehouse_capacity,
                   extractor_deposits, extractor_buildings, extractor_colonies, factory_gates, factory_rallies,
                   factory_gate_marks, factory_gate_sites, factory_colonies, factory_buildings, fuel_plant_buildings,
                   fuel_plant_sites, pad_buildings, pad_sites, isru_buildings, isru_sites)
};

struct FactionState {
    Resources resources = STARTING_RESOURCES;
    f32 factory_metal = 0; // delivered for making robots
    u32 vantrel_built = 0;

    // Robots ordered from the side as a whole, not from one factory.
    u32 queue_count = 0;
    f32 queue_progress = 0;
    DVec3 queue_gate = UNSET_PLACE;
    DVec3 queue_rally = UNSET_PLACE;
    bool queue_active = false;
    bool queue_gate_mark = false;
    bool queue_gate_given = false;

    // Workshops and build sites follow the buildings too, but their goods and crews outlive a
    // rebuild: they are matched by place.
    std::vector<DVec3> workshops;
    std::vector<BuildingFrame> workshop_sites;
    std::vector<BuildingIndex> workshop_buildings;
    std::vector<ColonyId> workshop_colonies;
    std::vector<u8> workshop_enabled;
    std::vector<u32> workshop_crew; // how many it asks for
    std::vector<f32> workshop_progress;
    std::vector<f32> workshop_regolith;
    std::vector<f32> workshop_metal;
    bool workshop_shift = false; // there is regolith enough to staff the workshops
    u16 ticks_unserved = 0;      // for how long nobody has served any of a player's workshops
    std::vector<DVec3> build_sites;
    std::vector<u8> site_active; // a builder is within reach

    SideDerived derived;

    VANTREL_FIELDS(resources, factory_metal, vantrel_built, queue_count, queue_progress, queue_gate, queue_rally,
                   queue_active, queue_gate_mark, queue_gate_given, workshops, workshop_sites, workshop_buildings,
                   workshop_colonies, workshop_enabled, workshop_crew, workshop_progress, workshop_regolith,
                   workshop_metal, workshop_shift, ticks_unserved, build_sites, site_active, derived)
};

} // namespace vantrel
