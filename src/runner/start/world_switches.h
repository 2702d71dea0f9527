#pragma once

#include "runner/start/world_setup.h"

// The QORV_ switches that reach a world. They are read here and handed down as plain records.
namespace vantrel::simulation {

// An ordinary game without QORV_SEED draws its seed from the clock, unless it must be repeatable.
WorldParams params_from_env(bool repeatable);

SimConfig config_from_env();

} // namespace vantrel::simulation
