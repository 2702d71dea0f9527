#pragma once

#include "models/mesh/mesh.h"
#include "models/mesh/port_stubs.h"

// Composite pieces that several buildings share.
namespace vantrel::mesh {

// A slab whose top runs from (y0, z0) to (y1, z1); its thickness is measured straight down.
struct RampSlab {
    f32 x = 0;
    f32 half_width = 0;
    f32 z0 = 0;
    f32 z1 = 0;
    f32 y0 = 0;
    f32 y1 = 0;
    f32 thickness = 0;
};

// A vestibule around a door, with a leaf that carries the gate marker.
void push_door_portal(Mesh& mesh, const PortStub& door, f32 marker, Colour trim, Colour leaf);
void push_ramp_slab(Mesh& mesh, const RampSlab& slab, Colour colour, f32 glow);
// A paraboloid that opens along its axis, with a rim and a feed arm. Only the bowl glows.
void push_dish(Mesh& mesh, Vec3 apex, Vec3 axis, f32 radius, f32 depth, Colour colour, f32 glow);

} // namespace vantrel::mesh
