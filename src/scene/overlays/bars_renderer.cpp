#include "scene/overlays/bars_renderer.h"

#include "scene/screen.h"

namespace vantrel::bars {
namespace {

// Of the building's radius in the picture.
constexpr f32 CLEAR_ABOVE_DOTS = 7, GONE_BELOW_DOTS = 4;
constexpr f32 EMPTY_SHOWN_FROM_DOTS = 24; // from farther off, only a bar with something in it is worth its room
constexpr f32 NARROWEST_HALF_DOTS = 9, WIDEST_HALF_DOTS = 38;

Vec3 colour_of(BuildingKind kind) {
    switch (kind) {
    case BuildingKind::Extractor: return {1, 0.55f, 0.08f};
    case BuildingKind::Fabricator: return {0.7f, 0.8f, 0.92f};
    case BuildingKind::RoboFactory: return {0.2f, 0.95f, 0.3f};
    case BuildingKind::LandingPad:
    case BuildingKind::FuelPlant: return {0.7f, 0.35f, 1};
    default: return {0.1f, 0.8f, 0.85f};
    }
}

} // namespace

void BarsRenderer::update(const Frame& frame) {
    const f32 dot_px = max(frame.viewport.y / DOT_ROWS, 1.0f);
    bars_.items.clear();
    for (const ShownBuilding& building : frame.bars ? frame.buildings : frame.buildings.first(0)) {
        if (building.fill < 0) continue;
        const BuildingSpec& spec = objects::spec(frame.specs, building.kind);
        const Vec3 roof = from_eye(frame.view, building.pos, building.ground_m + spec.height);
        // Seen from above, the bar lies along the upper edge of the building and leaves its roof free.
        const Vec3 aside = to_f32(reject(frame.view.up, building.pos) * (0.85 * spec.radius));
        const auto point = on_screen(frame, roof + aside, f32(spec.radius));
        if (!point) continue;
        const f32 radius_dots = f32(spec.radius) / metres_per_dot(frame.view, point->depth_m);
        const f32 close = smoothstep(EMPTY_SHOWN_FROM_DOTS, 1.5f * EMPTY_SHOWN_FROM_DOTS, radius_dots);
        const f32 worth = max(smoothstep(0.02f, 0.06f, building.fill), frame.camera.pose ? 0 : close);
        const f32 opacity = worth * smoothstep(GONE_BELOW_DOTS, CLEAR_ABOVE_DOTS, radius_dots);
        if (opacity == 0) continue;

        const f32 half_width = clamp(0.7f * radius_dots, NARROWEST_HALF_DOTS, WIDEST_HALF_DOTS);
        const f32 half_height = std::round((1.8f + half_width / 16) * dot_px);
        bars_.items.push_back({{std::round(point->pixel.x), std::round(point->pixel.y) - 2 * half_height,
                                std::round(half_width * dot_px), half_height},
                               with_w(colour_of(building.kind), building.fill),
                               {opacity, max(point->depth_m - f32(spec.radius), 0.7f * point->depth_m)}});
    }
    bars_.upload();
}

} // namespace vantrel::bars
