#pragma once

#include "base/vec.h"

// The colours in which "mars_mola.png" shows elevation, from deep blue over green and red to white.
namespace vantrel::relief_ramp {

// Channels run from 0 to 1.
Vec3 colour_of(f32 metres);
// The elevation of the nearest colour on the ramp.
f32 metres_of(Vec3 colour);

} // namespace vantrel::relief_ramp
