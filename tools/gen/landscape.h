#pragma once

#include "figures.h"
#include "planet/image.h"

namespace vantrel::gen {

// The planet at full resolution. Column 0 starts at 180 W; the first and last rows lie on the poles.
struct Landscape {
    static constexpr usize WIDTH = 6144, HEIGHT = 3072;
    static constexpr f32 TEXEL_RAD = TAU_F / WIDTH;
    static constexpr f32 TEXEL_KM = TEXEL_RAD * PLANET_RADIUS_KM;

    Image<f32, 1> elevation_m{WIDTH, HEIGHT};
    RgbImage colour{WIDTH, HEIGHT};
    std::vector<exact::SinCos<f32>> columns, rows;

    Landscape();

    static f32 longitude(usize x) { return (f32(x) + 0.5f) * TEXEL_RAD - PI_F; }
    static f32 latitude(usize y) { return PI_F * (0.5f - f32(y) / (HEIGHT - 1)); }
    Vec3 direction(usize x, usize y) const {
        return {rows[y].cos * columns[x].sin, rows[y].sin, rows[y].cos * columns[x].cos};
    }
};

inline Vec3 colour_at(const u8* rgb) { return Vec3{f32(rgb[0]), f32(rgb[1]), f32(rgb[2])} * (1 / 255.0f); }

inline void paint(u8* rgb, Vec3 colour) {
    for (const f32 channel : {colour.x, colour.y, colour.z}) *rgb++ = saturate_cast<u8>(channel * 255 + 0.5f);
}

// How far a place is from the default start, where the game needs level ground to build on.
f32 km_from_start(Vec3 direction);

// The tables, smoothly enlarged, with the hills, ridges and stains that are too small for them.
Landscape shape_landscape(const Figures& figures);

} // namespace vantrel::gen
