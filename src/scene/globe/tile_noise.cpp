#include "scene/globe/tile_noise.h"

namespace vantrel::globe {
namespace {

inline u32 chance_at(u32 column, u32 row, u32 salt) {
    u32 bits = column * 0x9e3779b1u ^ row * 0x85ebca77u ^ salt * 0xc2b2ae3du;
    bits = (bits ^ bits >> 15) * 0x2c1b3c6du;
    return (bits ^ bits >> 13) * 0x297a2d39u;
}

// The height that a corner's random tilt gives at an offset from it.
inline f32 tilt_at(u32 column, u32 row, u32 salt, f32 x, f32 y) {
    const u32 bits = chance_at(column, row, salt);
    return (f32(i32(bits) >> 24) * x + f32(i32(bits << 8) >> 24) * y) / 64;
}

struct Axis {
    u32 low, high;
    f32 offset, weight;

    Axis(f32 place, i32 cells) {
        const f32 scaled = (place + 1) * f32(cells); // a warp may have left the square
        const i32 cell = i32(scaled);
        low = u32(cell - (cell >= cells ? cells : 0) - (cell >= 2 * cells ? cells : 0));
        high = low + 1 == u32(cells) ? 0 : low + 1;
        offset = scaled - f32(cell);
        weight = offset * offset * offset * (offset * (6 * offset - 15) + 10);
    }
};

inline f32 noise_at(Vec2 place, i32 cells, u32 salt) {
    const Axis x(place.x, cells), y(place.y, cells);
    const f32 low_left = tilt_at(x.low, y.low, salt, x.offset, y.offset);
    const f32 low_right = tilt_at(x.high, y.low, salt, x.offset - 1, y.offset);
    const f32 high_left = tilt_at(x.low, y.high, salt, x.offset, y.offset - 1);
    const f32 high_right = tilt_at(x.high, y.high, salt, x.offset - 1, y.offset - 1);
    return mix(mix(low_left, low_right, x.weight), mix(high_left, high_right, x.weight), y.weight);
}

} // namespace

f32 tile_noise(Vec2 place, i32 cells, u32 salt) { return rough_noise(place, cells, 1, 1, salt); }

// Four octaves at a time, which the compiler works out side by side: the start of the program waits for this.
f32 rough_noise(Vec2 place, i32 cells, i32 octaves, f32 gain, u32 salt) {
    constexpr i32 BATCH = 4;
    constexpr i32 GROWTH[BATCH] = {1, 2, 4, 8};
    f32 sum = 0, height = 1;
    for (; octaves > 0; octaves -= BATCH, cells = 16 * (cells + 1) - 1, salt += 101 * BATCH) {
        f32 values[BATCH];
        for (i32 i = 0; i < BATCH; ++i) values[i] = noise_at(place, GROWTH[i] * (cells + 1) - 1, salt + 101 * u32(i));
        for (i32 i = 0; i < min(octaves, BATCH); ++i, height *= gain) sum += height * values[i];
    }
    return sum;
}

Vec2 warped(Vec2 place, i32 cells, f32 reach, u32 salt) {
    return place + Vec2{tile_noise(place, cells, salt + 1), tile_noise(place, cells, salt + 2)} * reach;
}

Plate plate_at(Vec2 place, i32 cells, u32 salt) {
    const Axis x(place.x, cells), y(place.y, cells);
    const auto neighbour = [&](const Axis& axis, i32 step) {
        return step < 0 ? (axis.low == 0 ? u32(cells) : axis.low) - 1 : step > 0 ? axis.high : axis.low;
    };
    Plate plate;
    f32 nearest = INF_F, second = INF_F; // squared
    for (i32 row = -1; row <= 1; ++row)
        for (i32 column = -1; column <= 1; ++column) {
            const u32 bits = chance_at(neighbour(x, column), neighbour(y, row), salt);
            const Vec2 offset{x.offset - f32(column) - f32(bits >> 24) / 256,
                              y.offset - f32(row) - f32(u8(bits >> 16)) / 256};
            const f32 distance = length_squared(offset);
            second = clamp(distance, nearest, second);
            if (distance < nearest) plate = {offset, 0, bits * 0x9e3779b1u};
            nearest = min(nearest, distance);
        }
    plate.to_edge = (std::sqrt(second) - std::sqrt(nearest)) / 2;
    return plate;
}

} // namespace vantrel::globe
