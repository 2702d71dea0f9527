#pragma once

#include "models/mesh/mesh.h"
#include "planet/image.h"

namespace vantrel::show_model {

// Four views in one picture: from all around the model.
RgbImage draw_from_outside(const Mesh& mesh);
// From each corner of a box toward the opposite one.
RgbImage draw_from_inside(const Mesh& mesh, Vec3 centre, Vec3 half);

} // namespace vantrel::show_model
