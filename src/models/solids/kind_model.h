#pragma once

#include "models/objects.h"

namespace vantrel::mesh {

// Reads only models that ship with the program, so every machine measures the same.
KindModel measure_kind(const BuildingSpec& spec);

} // namespace vantrel::mesh
