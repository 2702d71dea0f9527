#include "scene/overlays/marker_renderer.h"

#include "scene/screen.h"
#include "scene/timed.h"
#include "simulation/sites/site_rules.h"

#include <algorithm>

namespace vantrel::markers {
namespace {

using simulation::BUILD_ZONE_M;

constexpr Pen ORDER{{0.25f, 1, 0.35f, 0.85f}, Pattern::Arrows};
constexpr Pen GATHERING{{1, 0.78f, 0.16f, 0.8f}, Pattern::Dots};
constexpr Pen FLIGHT{{0.25f, 0.85f, 1, 0.95f}, Pattern::Dashes};
constexpr Pen RALLY{{0.85f, 0.95f, 1, 0.8f}, Pattern::Dashes};
constexpr Pen ZONE{{0.2f, 0.65f, 1, 0.4f}, Pattern::Border};

constexpr usize ZONE_CORNERS = 128;
constexpr f32 ZONE_CLEAR_ABOVE_DOTS = 60, ZONE_GONE_BELOW_DOTS = 20; // of its radius
constexpr f64 SHORTEST_FLIGHT = 1e-7;                                // radians

// Counter-clockwise, on the unit circle; the last is the first again.
const std::array<DVec2, ZONE_CORNERS + 1> CIRCLE = [] {
    std::array<DVec2, ZONE_CORNERS + 1> corners;
    for (usize i = 0; i < corners.size(); ++i)
        corners[i] = {std::cos(TAU * f64(i) / ZONE_CORNERS), std::sin(TAU * f64(i) / ZONE_CORNERS)};
    return corners;
}();

Vec3 on_ground(const Frame& frame, DVec3 place) { return from_eye(frame.view, place, frame.terrain.height_at(place)); }

} // namespace

void MarkerRenderer::update(const Frame& frame) {
    profile_.clear();
    strokes_.items.clear();
    goals_.items.clear();
    GroundLines lines(frame, strokes_.items);
    timed(profile_, "mk_зоны", [&] { add_zones(frame, lines); });
    timed(profile_, "mk_пути", [&] { add_paths(frame, lines); });
    timed(profile_, "mk_спавн", [&] { add_rally_routes(frame, lines); });
    timed(profile_, "mk_буфер", [&] {
        strokes_.upload();
        goals_.upload();
    });
}

// Zones that overlap share one outline. It stands out while a building is being placed.
void MarkerRenderer::add_zones(const Frame& frame, GroundLines& lines) {
    Pen pen = ZONE;
    if (frame.ghost) pen.colour.w = 1;
    pen.colour.w *= smoothstep(ZONE_GONE_BELOW_DOTS, ZONE_CLEAR_ABOVE_DOTS, f32(BUILD_ZONE_M) / metres_per_dot(frame));
    if (pen.colour.w == 0) return;

    bases_.clear();
    for (const BuildingView& building : frame.buildings)
        if (building.kind == BuildingKind::MainBase && building.side == frame.overlay_side)
            bases_.push_back(building.pos);

    for (const DVec3 base : bases_) {
        if (!may_see(frame.view, on_ground(frame, base), 1.2f * BUILD_ZONE_M)) continue;
        const auto [east, north] = tangent_basis(base);
        arc_.clear();
        for (const DVec2 corner : CIRCLE) {
            const DVec2 offset = corner * angle_of_metres(BUILD_ZONE_M);
            const DVec3 place = offset_on_sphere(base, east, north, offset.x, offset.y);
            if (std::ranges::any_of(bases_, [&](DVec3 other) { return is_within(place, other, BUILD_ZONE_M - 4); })) {
                lines.add(arc_, pen);
                arc_.clear();
            } else {
                arc_.push_back(place);
            }
        }
        lines.add(arc_, pen);
    }
}

void MarkerRenderer::add_paths(const Frame& frame, GroundLines& lines) {
    for (const OrderMarker& marker : frame.snapshot.markers) {
        if (marker.side != frame.overlay_side) continue;
        lines.add(points_of(frame.snapshot, marker), marker.gathering ? GATHERING : ORDER);
        if (!marker.gathering) add_goal(frame, marker.target, ORDER);
    }
    for (const HopperView& hopper : frame.hoppers) {
        if (hopper.side != frame.overlay_side || hopper.state != HopperState::Flying) continue;
        if (central_angle(hopper.pos, hopper.launch_to) <= SHORTEST_FLIGHT) continue;
        lines.add(std::array{hopper.pos, hopper.launch_to}, FLIGHT);
        add_goal(frame, hopper.launch_to, FLIGHT);
    }
}

void MarkerRenderer::add_rally_routes(const Frame& frame, GroundLines& lines) {
    rally_.refresh(frame.buildings, frame.specs, frame.overlay_side);
    for (const std::vector<DVec3>& route : rally_.routes()) {
        lines.add(route, RALLY);
        add_goal(frame, route.back(), RALLY, true);
    }
}

void MarkerRenderer::add_goal(const Frame& frame, DVec3 place, const Pen& pen, bool flag) {
    goals_.items.push_back({with_w(on_ground(frame, place), f32(flag)), pen.colour});
}

void MarkerRenderer::draw(gpu::Pass& pass) const {
    strokes_.draw(pass);
    goals_.draw(pass);
}

} // namespace vantrel::markers
