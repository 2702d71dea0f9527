#pragma once

#include "models/collision_part.h"

#include <nlohmann/json_fwd.hpp>
#include <span>

// Posed parts as the inspection stand reports them.
namespace vantrel::collision {

nlohmann::json part_json(const CollisionPart& part, const BodyPhases& phases);
nlohmann::json shapes_json(std::span<const CollisionPart> parts, const BodyPhases& phases);

} // namespace vantrel::collision
