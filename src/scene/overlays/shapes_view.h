#pragma once

#include "models/building_kind.h"
#include "models/collision.h"
#include "scene/overlays/strokes.h"

#include <string>

namespace vantrel::shapes_view {

struct Switches {
    bool units = false, hoppers = false, buildings = false;
    std::optional<BuildingKind> kind; // of the buildings; none for all
    std::string layers;               // such as "hull,door,bbox"; empty for every part, without the bounding box
    bool under = true;                // also what the ground and the models hide
    std::optional<std::array<f32, 3>> phases; // of doors, ramp and legs, in place of the true ones
};

// QORV_SHAPES, with QORV_SHAPES_LAYERS, _UNDER and _PHASE.
Switches switches_from_env();

// For developers: the outlines of the solids that things collide with, coloured by what they are.
class ShapesView {
public:
    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const { lines_.draw(pass); }

private:
    void update_buildings(const Frame& frame);
    void update_units(const Frame& frame);
    void update_hoppers(const Frame& frame);
    void add_body(const Frame& frame, std::span<const CollisionPart> parts, const BodyFrame& body, BodyPhases phases);

    Switches switches_ = switches_from_env();
    std::vector<CollisionPart> robot_parts_;
    Sprites<Stroke> lines_{"scene/overlays/stroke.glsl", switches_.under ? gpu::Depth::Ignore : gpu::Depth::Test};
};

} // namespace vantrel::shapes_view
