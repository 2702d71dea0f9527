#include "scene/overlays/strokes.h"

#include "scene/screen.h"

namespace vantrel {
namespace {

constexpr f32 PERIOD_DOTS = 26;
constexpr f32 LEAST_DOT_M = 0.04f;
constexpr f32 PIECE_PER_DISTANCE = 0.06f, SHORTEST_PIECE_M = 4;
constexpr usize FINE_KNOTS = 1200; // in a frame; the pieces after them are coarse
constexpr f32 COARSE = 8;
constexpr f32 LIFT = 0.03f; // of the distance, toward the eye: more than the drawn ground differs from the true one

} // namespace

// The period doubles in steps, or the pattern would race along the line during a zoom.
GroundLines::GroundLines(const Frame& frame, std::vector<Stroke>& strokes)
    : frame_(frame), strokes_(strokes),
      period_m_(std::exp2(std::round(std::log2(PERIOD_DOTS * max(metres_per_dot(frame), LEAST_DOT_M))))) {}

void GroundLines::add(std::span<const DVec3> points, const Pen& pen) {
    if (points.empty()) return;
    Knot to = knot_at(points.back(), 0);
    for (usize i = points.size() - 1; i-- > 0;) {
        const Knot from = knot_at(points[i], to.phase - distance_m(points[i], to.place) / period_m_);
        join(from, to, pen);
        to = from;
    }
}

GroundLines::Knot GroundLines::knot_at(DVec3 place, f64 phase) {
    ++knots_;
    return {place, from_eye(frame_.view, place, frame_.terrain.height_at(place)), phase};
}

void GroundLines::join(const Knot& from, const Knot& to, const Pen& pen) {
    const Vec3 middle = (from.position + to.position) / 2;
    const f32 length_m = length(to.position - from.position);
    if (!(length_m > 0.01f) || !may_see(frame_.view, middle, 0.75f * length_m + 0.02f * length(middle))) return;
    const f32 longest_m = max(PIECE_PER_DISTANCE * length(middle), SHORTEST_PIECE_M);
    const bool sheer = is_within(from.place, to.place, SHORTEST_PIECE_M / 4); // halving would never end at a step
    if (!sheer && length_m > longest_m * (knots_ < FINE_KNOTS ? 1 : COARSE)) {
        const DVec3 place = normalize_or(from.place + to.place, tangent_basis(from.place).first);
        const Knot between = knot_at(place, (from.phase + to.phase) / 2);
        join(from, between, pen);
        join(between, to, pen);
        return;
    }
    const f64 whole = std::floor(from.phase);
    strokes_.push_back({with_w(from.position, f32(from.phase - whole)),
                        with_w(to.position, f32(to.phase - whole)),
                        pen.colour,
                        {f32(pen.pattern), LIFT}});
}

} // namespace vantrel
