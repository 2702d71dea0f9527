#pragma once

#include "models/collision_part.h"
#include "models/mesh/port_stubs.h"
#include "models/objects.h"

#include <vector>

namespace vantrel::mesh {

inline constexpr f32 DOOR_LIFT = 3.15f;
inline constexpr f32 FACTORY_GATE_LIFT = 5.4f;

// Collects a building's parts: given in model units, stored in metres.
struct BuildingLayout {
    BuildingKind kind = BuildingKind::MainBase;
    f32 sx = 1;
    f32 sy = 1;
    std::vector<CollisionPart> parts{};

    CollisionPart& box(Vec3 half, Vec3 centre, PartCategory category = PartCategory::Hull);
    void cylinder(f32 radius, f32 half_height, Vec3 centre, PartCategory category);
    void door_panel(u8 door, Vec3 half, Vec3 centre, f32 lift = DOOR_LIFT);
    void niche(u8 door, Vec3 half, Vec3 centre);
    void interior_floor();

    // The opening through the wall and the strip of floor in it.
    void passage(const PortStub& row);
    void ramp(const PortStub& row);
};

// Three kinds are hollow or cluttered enough that boxes around their mesh would not do.
void lay_fabricator(BuildingLayout& layout);
void lay_robofactory(BuildingLayout& layout);
void lay_warehouse(BuildingLayout& layout);

} // namespace vantrel::mesh
