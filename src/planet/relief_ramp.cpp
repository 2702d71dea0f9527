#include "planet/relief_ramp.h"

#include <iterator>
#include <limits>

namespace vantrel::relief_ramp {
namespace {

struct Key {
    Vec3 colour;
    f32 metres;
};

constexpr Key KEYS[] = {
    {{0.05f, 0.05f, 0.35f}, -8000.0f}, {{0.05f, 0.15f, 0.85f}, -4500.0f}, {{0.05f, 0.65f, 0.95f}, -2200.0f},
    {{0.10f, 0.80f, 0.55f}, -700.0f},  {{0.35f, 0.80f, 0.20f}, 200.0f},   {{0.88f, 0.88f, 0.12f}, 1800.0f},
    {{0.95f, 0.50f, 0.05f}, 4500.0f},  {{0.80f, 0.12f, 0.05f}, 8000.0f},  {{0.97f, 0.97f, 0.97f}, 20000.0f},
};

} // namespace

Vec3 colour_of(f32 metres) {
    usize upper = 1;
    while (upper + 1 < std::size(KEYS) && metres > KEYS[upper].metres) ++upper;
    const Key& a = KEYS[upper - 1];
    const Key& b = KEYS[upper];
    return a.colour + (b.colour - a.colour) * clamp((metres - a.metres) / (b.metres - a.metres), 0.0f, 1.0f);
}

f32 metres_of(Vec3 colour) {
    f32 best_distance = std::numeric_limits<f32>::max();
    f32 metres = 0.0f;
    for (usize upper = 1; upper < std::size(KEYS); ++upper) {
        const Key& a = KEYS[upper - 1];
        const Key& b = KEYS[upper];
        const Vec3 along = b.colour - a.colour;
        const f32 t = clamp(dot(colour - a.colour, along) / (dot(along, along) + 0.000001f), 0.0f, 1.0f);
        const Vec3 miss = colour - (a.colour + along * t);
        if (dot(miss, miss) < best_distance) {
            best_distance = dot(miss, miss);
            metres = a.metres + t * (b.metres - a.metres);
        }
    }
    return metres;
}

} // namespace vantrel::relief_ramp
