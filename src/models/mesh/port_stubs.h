#pragma once

#include "base/types.h"
#include "models/building_kind.h"

#include <array>
#include <cmath>
#include <span>

namespace vantrel {

struct Mesh;

// One door of a building, in model units. It opens toward the sign of z.
struct PortStub {
    f32 x = 0;
    f32 z = 0;
    f32 half_width = 0;
    f32 sill = 0;
};

inline constexpr std::array<PortStub, 22> PORT_STUBS{{
    {0, 5.05f, 1.07f, 0.64f},                                  // MainBase
    {0, -5.05f, 1.07f, 0.64f},    {0, 4.3f, 1.2f, 0.64f},      // Extractor
    {0, 3.75f, 1.2f, 0.6f},                                    // Fabricator
    {0, -3.75f, 1.2f, 0.6f},      {0, 4.26f, 2.62f, 0.54f},    // RoboFactory
    {0, -4.26f, 1.26f, 0.58f},    {-5.1f, 3.9f, 1.23f, 0.55f}, // Warehouse, loading
    {-1.7f, 3.9f, 1.23f, 0.55f},  {1.7f, 3.9f, 1.23f, 0.55f},
    {5.1f, 3.9f, 1.23f, 0.55f},   {-5.1f, -3.9f, 1.23f, 0.55f}, // Warehouse, unloading
    {-1.7f, -3.9f, 1.23f, 0.55f}, {1.7f, -3.9f, 1.23f, 0.55f},
    {5.1f, -3.9f, 1.23f, 0.55f},  {0, 5.2f, 1.3f, 0.5f},    // LandingPad
    {0, -5.2f, 1.3f, 0.5f},       {0, 6.95f, 1.35f, 0.58f}, // FuelPlant
    {0, -6.95f, 1.35f, 0.58f},    {0, 3.55f, 1.15f, 0.55f}, // Compressor
    {0, 3.55f, 1.15f, 0.55f},                               // Electrolyzer and Sabatier
    {0, -3.55f, 1.15f, 0.55f},
}};

namespace mesh {

// A door's ramp starts a little inside the door plane and ends well below any ground.
inline constexpr f32 RAMP_INSET = 0.45f;
inline constexpr f32 RAMP_REACH = 8;
inline constexpr f32 RAMP_DROP = 3;

// +1 for a door that opens toward +Z, else -1.
inline f32 facing(const PortStub& door) { return std::signbit(door.z) ? -1.0f : 1.0f; }

// A door's place in this slice is its door index.
std::span<const PortStub> port_stubs_for_kind(BuildingKind kind);

// Appends the ramp in front of a door.
void add_port_stub(Mesh& mesh, const PortStub& door);

} // namespace mesh
} // namespace vantrel
