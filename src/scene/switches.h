#pragma once

#include "models/building_kind.h"

#include <array>
#include <optional>
#include <string>

namespace vantrel {

// Whose solids are outlined, and how.
struct ShapesSwitches {
    bool units = false, hoppers = false, buildings = false;
    std::optional<BuildingKind> kind; // of the buildings; none for all
    std::string layers;               // such as "hull,door,bbox"; empty for every part, without the bounding box
    bool under = true;                // also what the ground and the models hide
    std::optional<std::array<f32, 3>> phases; // of doors, ramp and legs, in place of the true ones
};

// What a developer changes about the picture for a whole run. The defaults are the player's picture.
struct SceneSwitches {
    std::optional<u8> bump_detail; // in place of the setting
    bool baked_relief = true;
    bool ground_relief = true;
    bool ground_tones = true;
    std::optional<f64> cap_altitude_m; // the ground's mesh is built as if seen from there
    f64 moon_scale = 1;
    bool robot_cargo = true;

    std::optional<u32> shadow_capacity;
    std::optional<f32> relief_shadow_extent_m;
    bool rock_shadows = true;
    bool swap_shadow_layers = false; // the relief is drawn with the matrix of the things
    bool show_shadow_map = false;
    bool print_shadows = false;

    ShapesSwitches shapes;
};

} // namespace vantrel
