#pragma once

#include "base/sphere.h"

#include <optional>
#include <vector>

namespace vantrel {

struct OrbitCamera;
struct Terrain;

struct GlobeVertex {
    Vec3 position; // metres from the cap's origin
    Vec3 normal;
    f32 spacing_m = 0; // to its neighbours
};

// What a cap is built for.
struct CapView {
    DVec3 focus;
    f64 altitude_m = 0, ground_m = 0;
    f64 spread = 1; // metres from the middle of the picture to its corner, per metre of altitude
};

// The part of the planet that a camera can see: rings around the place below it, which widen toward the horizon.
struct CapMesh {
    static constexpr u32 RINGS = 160, SECTORS = 160;

    std::vector<GlobeVertex> vertices; // ring by ring, from the focus to ring RINGS
    DVec3 origin, focus;
    f64 inner_angle = 0; // up to here the rings are evenly spaced, roughly
    f64 cap_angle = 0;
};

namespace globe {

CapView cap_view(const OrbitCamera& camera, f64 aspect);
bool needs_rebuild(const CapView& built, const CapView& wanted);

CapMesh build_cap_mesh(const Terrain& terrain, CapView view);
// The same for every cap.
std::vector<u32> cap_indices();

// Of the cap's triangles above the sphere; none outside the cap.
std::optional<f64> surface_height(const CapMesh& cap, DVec3 direction);

} // namespace globe
} // namespace vantrel
