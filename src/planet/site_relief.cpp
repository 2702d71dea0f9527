#include "planet/site_relief.h"

#include "base/exact_math.h"
#include "base/sphere.h"
#include "planet/terrain.h"

#include <array>
#include <cmath>

namespace vantrel::terrain {
namespace {

constexpr usize RING_POINTS = 16;
constexpr f64 HALF_CHORD = 0.19509032201612825; // sin(pi / 16): between neighbours on the unit ring

const std::array<DVec2, RING_POINTS>& unit_ring() {
    static const auto ring = [] {
        std::array<DVec2, RING_POINTS> points;
        for (usize i = 0; i < RING_POINTS; ++i) {
            const f64 angle = static_cast<f64>(i) * TAU / RING_POINTS;
            points[i] = {exact::cos(angle), exact::sin(angle)};
        }
        return points;
    }();
    return ring;
}

void widen(HeightSpan& span, f64 height) { span = {min(span.lowest, height), max(span.highest, height)}; }

} // namespace

SiteRelief site_relief(DVec3 centre, f64 radius_m, const Terrain& terrain) {
    const f64 r = max(radius_m, 1.0);
    const DVec3 n = normalize(centre);
    const auto [t1, t2] = tangent_basis(n);
    NoiseCells cells;
    std::array<f64, RING_POINTS> rim;
    for (usize i = 0; i < RING_POINTS; ++i) {
        const DVec2 p = unit_ring()[i];
        rim[i] = terrain.height_at(normalize(n + (t1 * p.x + t2 * p.y) * (r / PLANET_RADIUS_M)), cells);
    }

    const f64 middle = terrain.height_at(n, cells);
    HeightSpan span{middle, middle};
    f64 slope = 0.0;
    for (usize i = 0; i < RING_POINTS; ++i) {
        widen(span, rim[i]);
        slope = max(slope, std::abs(rim[i] - middle) / r);
        slope = max(slope, std::abs(rim[(i + 1) % RING_POINTS] - rim[i]) / (2.0 * r * HALF_CHORD));
    }
    return {span.highest - span.lowest, slope, 0.75 + 0.32 * r};
}

HeightSpan ring_height_span(DVec3 centre, f64 radius_m, f64 planet_radius_m, const Terrain& terrain) {
    const auto [first, second] = tangent_basis(centre);
    const f64 angle = radius_m / planet_radius_m;
    NoiseCells cells;
    const f64 middle = terrain.height_at(centre, cells);
    HeightSpan span{middle, middle};
    for (usize i = 0; i < RING_POINTS; i += 2) {
        const DVec2 p = unit_ring()[i];
        widen(span, terrain.height_at(offset_on_sphere(centre, first, second, angle * p.x, angle * p.y), cells));
    }
    return span;
}

} // namespace vantrel::terrain
