#pragma once

#include "models/building_kind.h"

#include <array>
#include <memory>
#include <optional>
#include <string_view>

namespace vantrel {

struct PartList;

struct BuildingSpec {
    f32 metal = 0;
    f32 regolith = 0;
    std::string_view title;
    std::string_view tag;
    std::string_view description;
    f64 radius = 0;
    f32 height = 0;
    f32 power_produce = 0;
    f32 power_consume = 0;
    f32 build_time = 0;
    f32 health = 0;
    f32 regolith_produce = 0;
    f32 capacity = 0;
    f32 metal_produce = 0;
    f32 vantrel_period = 0;
    u8 power_priority = 0; // higher is served first
    BuildingKind kind = BuildingKind::MainBase;

    // One of the twelve numbers that the parameter editor offers.
    std::optional<f32> field(std::string_view name) const;
};

// Stretches a kind's model to the radius and height of its specification.
struct ModelScale {
    f64 radial = 1;
    f64 vertical = 1;
};

// The hall inside a building, in model units.
struct InteriorBox {
    f32 half_width = 0;
    f32 half_depth = 0;
    f32 floor = 0;
    f32 ceiling = 0;
    f32 radial_scale = 1;
    f32 vertical_scale = 1;
};

// Half extents in metres across and along a building's heading.
struct Footprint {
    f64 half_x = 0;
    f64 half_z = 0;
};

// What is measured from a kind's model at the size of its specification.
struct KindModel {
    ModelScale scale;
    f64 door_clearance = 0;
    std::optional<Footprint> footprint;
    std::optional<InteriorBox> interior;
    std::shared_ptr<const PartList> solids;
};

namespace objects {

// The numbers a world plays by. A table never changes: an edit makes a new one.
struct SpecTable {
    std::array<BuildingSpec, BUILDING_KIND_COUNT> specs;
    std::array<KindModel, BUILDING_KIND_COUNT> models;
    f64 widest_radius = 0; // metres
    u64 generation = 0;    // tells caches derived from a table that they are stale
};

using SpecTablePtr = std::shared_ptr<const SpecTable>;

extern const std::array<BuildingSpec, BUILDING_KIND_COUNT> BUILDING_SPECS;

inline const BuildingSpec& spec(const SpecTable& table, BuildingKind kind) { return table.specs[index_of(kind)]; }

inline ModelScale model_scale(const SpecTable& table, BuildingKind kind) { return table.models[index_of(kind)].scale; }

// The table without overrides: all that a network match may read.
const SpecTablePtr& built_in_specs();

// The table with the parameter editor's overrides, for local games. These four are safe on any thread.
SpecTablePtr current_specs();
u64 spec_generation(); // of current_specs(), without its lock
bool set_spec_field(BuildingKind kind, std::string_view name, f32 value);
void clear_spec_overrides();

} // namespace objects

using objects::SpecTable;
using objects::SpecTablePtr;

namespace mesh {

// Metres from the centre to the farthest door plane; 0 without doors.
inline f64 door_clearance(const SpecTable& table, BuildingKind kind) {
    return table.models[index_of(kind)].door_clearance;
}

inline const std::optional<Footprint>& part_footprint(const SpecTable& table, BuildingKind kind) {
    return table.models[index_of(kind)].footprint;
}

inline const std::optional<InteriorBox>& interior_box(const SpecTable& table, BuildingKind kind) {
    return table.models[index_of(kind)].interior;
}

inline const PartList& building_parts(const SpecTable& table, BuildingKind kind) {
    return *table.models[index_of(kind)].solids;
}

} // namespace mesh
} // namespace vantrel
