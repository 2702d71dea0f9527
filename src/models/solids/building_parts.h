#pragma once

#include "models/collision_part.h"
#include "models/mesh/mesh.h"
#include "models/mesh/port_stubs.h"
#include "models/objects.h"

#include <vector>

namespace vantrel::mesh {

// The solids of a kind whose mesh is `model`, in metres. Readers take them from a SpecTable.
std::vector<CollisionPart> make_building_parts(BuildingKind kind, const Mesh& model, ModelScale scale);

// Appends the deck, the two rails and the body of the ramp in front of a door.
void port_ramp_part(const PortStub& row, f32 sx, f32 sy, std::vector<CollisionPart>& parts);

// Reads only models that ship with the program, so every machine measures the same.
KindModel measure_kind(const BuildingSpec& spec);

} // namespace vantrel::mesh
