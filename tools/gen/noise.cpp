#include "noise.h"

#include "base/random.h"

#include <array>

namespace vantrel::gen {
namespace {

struct Gradient {
    Lanes x, y, z;
};

constexpr u32 GRADIENT_BITS = 8;

constexpr auto GRADIENTS = [] {
    std::array<Gradient, 1 << GRADIENT_BITS> gradients;
    Pcg rng{1};
    for (Gradient& gradient : gradients)
        for (Lanes* axis : {&gradient.x, &gradient.y, &gradient.z})
            for (f32* lane : {&axis->a, &axis->b, &axis->c, &axis->d}) *lane = 3.2f * next_fraction(rng) - 1.6f;
    return gradients;
}();

// One axis of a cell: the hash terms of its two faces, the offset from the first and the blend between them.
struct Axis {
    u32 hash[2];
    f32 offset, weight;

    Axis(f32 coordinate, u32 multiplier) {
        const f32 cell = std::floor(coordinate);
        hash[0] = static_cast<u32>(static_cast<i32>(cell)) * multiplier;
        hash[1] = hash[0] + multiplier;
        offset = coordinate - cell;
        weight = offset * offset * (3 - 2 * offset);
    }
};

} // namespace

Lanes noise(Vec3 point) {
    const Axis x(point.x, 0x8da6b343), y(point.y, 0xd8163841), z(point.z, 0xcb1ab31f);
    const auto corner = [&](int i, int j, int k) {
        const Gradient& g = GRADIENTS[(x.hash[i] ^ y.hash[j] ^ z.hash[k]) * 0x9e3779b1 >> (32 - GRADIENT_BITS)];
        return g.x * (x.offset - f32(i)) + g.y * (y.offset - f32(j)) + g.z * (z.offset - f32(k));
    };
    const auto edge = [&](int j, int k) { return mix(corner(0, j, k), corner(1, j, k), x.weight); };
    const auto face = [&](int k) { return mix(edge(0, k), edge(1, k), y.weight); };
    return mix(face(0), face(1), z.weight);
}

} // namespace vantrel::gen
