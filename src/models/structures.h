#pragma once

#include "models/building_kind.h"
#include "models/mesh/mesh.h"

// A kind's mesh is its model file with the door ramps added, or else the built-in one. Values that
// name no kind give the MainBase.
namespace vantrel::structures {

// The look of a building; its model file may lie on this machine's disk.
Mesh build_building_mesh(BuildingKind kind);

// The same on every machine, as only embedded model files count: measure scales and solids here.
Mesh shipped_building_mesh(BuildingKind kind);

} // namespace vantrel::structures
