#pragma once

#include "models/mesh/mesh.h"

namespace vantrel::structures {

// As in structure_kind.glsl.
inline constexpr u32 COVER_SIDE = 64, COVER_LEVELS = 16;
inline constexpr f32 COVER_REACH = 1.35f; // radii from the axis

// How much of the sky a building hides from each place in and around it, 0 to 255: levels from the ground to its top,
// each of them rows along z. It is what makes corners dark and sets the walls on the ground.
void append_sky_cover(std::vector<u8>& texels, const Mesh& model, mesh::Extent extent);

} // namespace vantrel::structures
