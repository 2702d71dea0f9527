#pragma once

#include "models/collision.h"
#include "models/objects.h"

#include <memory>
#include <optional>
#include <span>

namespace vantrel {

struct Terrain;

// The solids of one standing building or landed hopper at their place in the world.
struct PlacedBody {
    BodyFrame frame;
    Vec3 half_extent;
    BodyPhases phases;
    std::optional<BuildingKind> kind; // none for a hopper
    std::shared_ptr<const PartList> solids;
};

struct StandingBuilding {
    BuildingKind kind = BuildingKind::MainBase;
    DVec3 normal;
    DVec3 heading;
    BodyPhases phases{.build = 1};
};

// How a hopper stands; the fields are those of its record.
struct HopperStance {
    DVec3 pos;
    DVec3 body_up;
    DVec3 heading;
    f32 ground_m = 0;
    f32 sill_m = 0;
    f32 ramp = 0;
    std::array<f32, 6> leg_lengths{};
};

enum class Tilt { Upright, WithGround };

namespace mesh {

BodyFrame building_pose(const SpecTable& table, BuildingKind kind, DVec3 site, DVec3 heading, const Terrain& terrain,
                        Tilt tilt);

PlacedBody building_body(const SpecTable& table, const StandingBuilding& building, const Terrain& terrain);
PlacedBody building_body(const SpecTable& table, BuildingKind kind, const BodyFrame& pose, const BodyPhases& phases);

// Whether a building is close enough to the camera for its decks to show: never from above 800 m.
bool decks_show(DVec3 site, DVec3 camera_focus, f64 camera_altitude_m);

// None until the ramp lies open.
std::optional<PlacedBody> hopper_body(const HopperStance& stance, f64 ground_height_m);

// The highest deck over a unit direction, in metres above the planet's radius.
std::optional<f64> deck_height(std::span<const PlacedBody> bodies, bool with_hoppers, DVec3 position);

inline std::optional<f64> deck_height_all(std::span<const PlacedBody> bodies, DVec3 position) {
    return deck_height(bodies, true, position);
}

inline std::optional<f64> deck_height_inner(std::span<const PlacedBody> bodies, DVec3 position) {
    return deck_height(bodies, false, position);
}

// The door whose ramp lies under a unit direction.
std::optional<u32> port_at_point(const SpecTable& table, BuildingKind kind, const BodyFrame& pose, DVec3 position);

} // namespace mesh
} // namespace vantrel
