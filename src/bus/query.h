#pragma once

#include "base/vec.h"
#include "vocabulary/indices.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace vantrel {
struct AiWorldView;
}

// Questions that scripts and tools ask about the game as a player would see it. They are answered at once.
namespace vantrel::query {

struct NearestFreeUnit {};
struct UnitPose {
    RobotIndex id;
};
struct CameraPose {};
struct PlacementValid {};
struct BuildingNear {
    DVec3 normal;
    f64 radius_m = 0;
};
struct Screenshot {
    std::string path;
};
struct State {};
struct UiList {};
struct VisibleUnits {
    std::optional<Side> side; // none: both
};
struct MapSample {
    DVec3 direction;
};
struct AiScreen {
    Side side = 0;
};
struct ViewerShapes {
    std::string kind;
    f32 doors = 0, ramp = 0, build = 0;
};

} // namespace vantrel::query

// Longitudes and latitudes are in degrees.
namespace vantrel::reply {

struct Unit {
    std::optional<RobotIndex> id;
    std::optional<DVec3> normal;
    f64 lon = 0, lat = 0;
};
struct Pose {
    DVec3 normal{0, 0, 1};
    f64 lon = 0, lat = 0;
    f64 ground_m = 0;
};
struct Camera {
    f64 lon = 0, lat = 0;
    f64 altitude_m = 0;
};
struct Placement {
    bool valid = false;
    std::string_view message; // one of the program's own texts
};
struct Building {
    bool present = false;
    std::optional<std::string_view> kind; // its title
    bool operational = false;
};
struct Screenshot {
    std::string path;
    bool ok = true;
};
struct Json {
    std::string json;
};
struct Units {
    struct Entry {
        RobotIndex id;
        DVec3 normal;
        f64 lon = 0, lat = 0;
        Side side = 0;
    };
    std::vector<Entry> units;
};
struct MapSample {
    bool ok = false; // only on the ground of a map pack
    f32 height_m = 0, slope = 0, buildability = 0, ice_probability = 0;
    u16 material_id = 0;
    std::string material_name;
};
struct AiScreen {
    std::shared_ptr<const AiWorldView> view; // null for a side without a commander
};

} // namespace vantrel::reply
