#pragma once

#include "models/collision_part.h"

#include <memory>

namespace vantrel::mesh {

// The gate ramp and the legs as the hopper mesh lays them out, in metres.
inline constexpr PartParams HOPPER_JOINTS{.hinge = {.y = 4.25f, .z = 4.35f, .length = 16, .folded_share = 0.325f},
                                          .leg = {.hip_radius = 4.35f,
                                                  .hip_height = 3.05f,
                                                  .span = 5.15f,
                                                  .drop = 3.05f,
                                                  .slope = 0.85f,
                                                  .pad_radius = 9.5f,
                                                  .rod_start = 0.45f}};

inline constexpr f32 HOPPER_RAMP_OPEN = 0.999f; // from this opening on, the ramp can be walked

// Built on first use. The bounds are those of the hopper as built: legs and ramp move beyond them.
const std::shared_ptr<const PartList>& hopper_parts();

} // namespace vantrel::mesh
