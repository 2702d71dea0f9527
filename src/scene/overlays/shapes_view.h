#pragma once

#include "models/collision.h"
#include "scene/overlays/strokes.h"
#include "scene/switches.h"

namespace vantrel::shapes_view {

// For developers: the outlines of the solids that things collide with, coloured by what they are.
class ShapesView {
public:
    explicit ShapesView(const ShapesSwitches& switches) : switches_(switches) {}

    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const { lines_.draw(pass); }

private:
    void update_buildings(const Frame& frame);
    void update_units(const Frame& frame);
    void update_hoppers(const Frame& frame);
    void add_body(const Frame& frame, std::span<const CollisionPart> parts, const BodyFrame& body, BodyPhases phases);

    ShapesSwitches switches_;
    std::vector<CollisionPart> robot_parts_;
    Sprites<Stroke> lines_{"scene/overlays/stroke.glsl", switches_.under ? gpu::Depth::Ignore : gpu::Depth::Test};
};

} // namespace vantrel::shapes_view
