#pragma once

#include "scene/sprites.h"

namespace vantrel {

struct Frame;

// As in stroke.glsl.
enum class Pattern : u8 { Solid, Arrows, Dashes, Dots, Border };

struct Pen {
    Vec4 colour;
    Pattern pattern = Pattern::Solid;
};

// A straight piece of a line that is equally wide in the picture at any distance. As in stroke.glsl.
struct Stroke {
    Vec4 from_phase, to_phase; // relative to the eye; the pattern repeats with each whole phase
    Vec4 colour, pattern_lift;
};

// Lays lines on the ground, in pieces that are short near the eye and left out where they cannot be seen.
class GroundLines {
public:
    GroundLines(const Frame& frame, std::vector<Stroke>& strokes);

    // Along great circles. The pattern holds on to the last point, so that it does not slide as a path gets shorter.
    void add(std::span<const DVec3> points, const Pen& pen);

private:
    struct Knot {
        DVec3 place;
        Vec3 position;
        f64 phase = 0;
    };

    Knot knot_at(DVec3 place, f64 phase);
    void join(const Knot& from, const Knot& to, const Pen& pen);

    const Frame& frame_;
    std::vector<Stroke>& strokes_;
    f64 period_m_;
    usize knots_ = 0;
};

} // namespace vantrel
