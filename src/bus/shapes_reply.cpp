#include "bus/shapes_reply.h"

#include "base/text.h"
#include "bus/viewer_params.h"
#include "models/collision_json.h"
#include "models/objects.h"
#include "models/solids/hopper_parts.h"
#include "models/solids/robot_parts.h"

#include <nlohmann/json.hpp>

namespace vantrel {
namespace {

using nlohmann::json;

BodyPhases phases_of(const query::ViewerShapes& asked) {
    BodyPhases phases{.ramp = clamp(asked.ramp, 0.0f, 1.0f), .build = clamp(asked.build, 0.0f, 1.0f)};
    phases.doors.fill(clamp(asked.doors, 0.0f, 1.0f));
    return phases;
}

json body_json(std::string_view label, std::span<const CollisionPart> parts, const BodyPhases& phases) {
    return {{"ok", true}, {"kind", label}, {"body", parts.empty() ? json() : collision::shapes_json(parts, phases)}};
}

json param_json(const ViewerParamRow& row) {
    const ViewerParamSpec& param = row.spec();
    return {{"key", param.key},         {"label", param.label},     {"unit", param.unit}, {"value", row.value},
            {"original", row.original}, {"changed", row.changed()}, {"step", param.step}, {"min", param.min},
            {"max", param.max},         {"group", param.group}};
}

json building_json(std::string_view word, BuildingKind kind, const BodyPhases& phases) {
    const SpecTablePtr specs = objects::current_specs();
    json result = body_json(word, mesh::building_parts(*specs, kind).parts, phases);
    result["radius_m"] = objects::spec(*specs, kind).radius;
    result["height_m"] = objects::spec(*specs, kind).height;
    result["params_edited"] = is_edited(*specs, kind);
    for (const ViewerParamRow& row : viewer_params_for_kind(*specs, kind)) result["params"].push_back(param_json(row));
    return result;
}

json reply_to(const query::ViewerShapes& asked, const std::optional<BodyPhases>& on_stand) {
    const std::string word = text::ascii_lower(text::trim(asked.kind));
    const BodyPhases phases = phases_of(asked);
    if (names_the_robot(word)) return body_json("vantrel", mesh::robot_parts(), on_stand.value_or(phases));
    if (names_the_hopper(word)) return body_json("hopper", mesh::hopper_parts()->parts, on_stand.value_or(phases));
    if (const auto kind = building_kind_from_name(asked.kind)) return building_json(word, *kind, phases);
    return {{"ok", false}, {"reason", "неизвестный вид объекта"}};
}

} // namespace

std::string shapes_reply_json(const query::ViewerShapes& asked, const std::optional<BodyPhases>& on_stand) {
    return reply_to(asked, on_stand).dump();
}

} // namespace vantrel
