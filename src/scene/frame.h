#pragma once

#include "models/solids/placed_body.h"
#include "scene/robot_motion.h"
#include "scene/scene_options.h"
#include "scene/shown_building.h"
#include "scene/sky/sky_params.h"
#include "ui/ui_layout.h"

namespace vantrel {

// The building that the player is about to place.
struct Ghost {
    BuildingKind kind = BuildingKind::MainBase;
    DVec3 pos, heading;
    bool valid = false;
};

// How fit the ground around the camera is for the building being placed.
struct SiteCell {
    DVec3 pos;
    f64 ground_m = 0;
    f32 size_m = 0;
    f32 suitability = 0; // buildable above 0.75
};

// What the application tells the scene about one frame.
struct FrameInput {
    const SimSnapshot& snapshot;
    const SpecTable& specs;
    const OrbitCamera& camera;
    SceneOptions options;
    f64 mars_time_s = 0;
    f64 start_longitude = 0;
    f32 time_s = 0; // for animations
    f32 dt = 0;
    std::optional<Side> overlay_side; // whose orders are drawn
    std::optional<Ghost> ghost;
    std::span<const SiteCell> site_cells;
    std::span<const ShownBuilding> buildings;
    std::span<const PlacedBody> bodies; // near the camera, for the heights of their decks
    ViewMode mode = ViewMode::Orbit;    // the stand shows the things without the planet and the sky
    bool bars = true, bubbles = true;
    const UiLayout* layout = nullptr; // captions keep clear of it
};

// What every renderer is given.
struct Frame : FrameInput {
    const Terrain& terrain;
    View view;
    Vec2 viewport; // pixels
    sky::SkyParams sky;
    const RobotPoses& robots;
    std::span<const HopperView> hoppers; // between two snapshots, like the robots
};

} // namespace vantrel
