#include "models/collision_json.h"

#include "models/collision.h"

#include <cmath>
#include <nlohmann/json.hpp>

namespace vantrel::collision {
namespace {

using nlohmann::json;

constexpr const char* SHAPES[] = {"box", "cylinder", "capsule", "slab"};
constexpr const char* SURFACES[] = {"solid", "deck", "decor", "void"};
constexpr const char* PHASES[] = {"static", "door", "ramp", "legs", "build", "ramp", "legs"};
constexpr const char* CATEGORIES[] = {"hull", "door", "ramp", "leg", "mast", "gateway", "niche"};
constexpr u8 NUMBERED_PARTS = 16;

std::string part_name(const CollisionPart& part) {
    using enum PartCategory;
    const std::string name = CATEGORIES[static_cast<u8>(part.category)];
    const bool numbered = part.category == Door || part.category == Leg || part.category == Niche;
    return numbered && part.category_index < NUMBERED_PARTS ? name + std::to_string(part.category_index) : name;
}

json number(f32 value) { return std::isfinite(value) ? json(value) : json(); }

json triple(Vec3 v) { return json::array({number(v.x), number(v.y), number(v.z)}); }

} // namespace

json part_json(const CollisionPart& part, const BodyPhases& phases) {
    const PartPose pose = part.animated_pose(phases);
    json out;
    out["part"] = part_name(part);
    out["type"] = SHAPES[static_cast<u32>(part.shape)];
    out["surface"] = SURFACES[static_cast<u8>(part.surface)];
    out["phase"] = PHASES[static_cast<u8>(part.phase)];
    out["center"] = triple(pose.centre);
    out["yaw"] = number(pose.yaw);
    out["pitch"] = number(pose.pitch);
    out["roll"] = number(pose.roll);
    out["half"] = triple(part.half_extents(phases));
    return out;
}

json shapes_json(std::span<const CollisionPart> parts, const BodyPhases& phases) {
    json out;
    json& state = out["phases"];
    for (const f32 door : phases.doors) state["doors"].push_back(number(door));
    state["ramp"] = number(phases.ramp);
    state["legs"] = number(phases.all_legs);
    state["build"] = number(phases.build);
    out["half_extent"] = triple(shapes_extent(parts, phases));
    out["shapes"] = json::array();
    for (const CollisionPart& part : parts) out["shapes"].push_back(part_json(part, phases));
    return out;
}

} // namespace vantrel::collision
