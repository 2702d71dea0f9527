#pragma once

#include "models/collision.h"
#include "models/interior.h"
#include "scene/overlays/stand_layers.h"
#include "scene/overlays/strokes.h"
#include "scene/switches.h"

namespace vantrel::shapes_view {

// For developers: the outlines of the solids that things collide with, coloured by what they are, and the
// layers of the inspection stand.
class ShapesView {
public:
    explicit ShapesView(const ShapesSwitches& switches) : switches_(switches) {}

    void set_shapes(const ShapesSwitches& solids, const StandLayers& stand);
    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const;

private:
    void update_buildings(const Frame& frame);
    void update_units(const Frame& frame);
    void update_hoppers(const Frame& frame);
    void update_stand(const Frame& frame);
    void add_fixtures(const Frame& frame, BuildingKind kind, const BodyFrame& body);
    void add_body(const Frame& frame, std::span<const CollisionPart> parts, const BodyFrame& body, BodyPhases phases);

    ShapesSwitches switches_;
    std::vector<CollisionPart> robot_parts_;
    StandLayers stand_;
    std::array<std::optional<std::vector<interior::Detail>>, BUILDING_KIND_COUNT> fixtures_; // on first use
    Sprites<Stroke> lines_{"scene/overlays/stroke.glsl", gpu::Depth::Test};
    Sprites<Stroke> through_{"scene/overlays/stroke.glsl", gpu::Depth::Ignore}; // nothing hides these
};

} // namespace vantrel::shapes_view
