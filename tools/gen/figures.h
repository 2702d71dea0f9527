#pragma once

#include "base/result.h"
#include "base/sphere.h"
#include "lanes.h"

#include <filesystem>
#include <vector>

// The measured tables of the planet, one value for each half-degree cell, and what follows from them.
namespace vantrel::gen {

inline constexpr f32 PLANET_RADIUS_KM = static_cast<f32>(PLANET_RADIUS_M / 1000);

// In radians.
struct Place {
    f32 lon = 0, lat = 0;
};

// Cubic B-spline coefficients, column 0 at 180 W and row 0 at the north pole.
struct Table {
    static constexpr int WIDTH = 720, HEIGHT = 360;
    std::vector<Lanes> cells = std::vector<Lanes>(WIDTH * HEIGHT);

    static Place centre_of(int column, int row);
    Lanes sample(Place place) const;
};

struct Ground {
    f32 elevation_m = 0;
    f32 ruggedness_m = 0; // how far the cells of the region stand out from their neighbours
    f32 steepness = 0;    // rise over run nearby
    f32 age = 0;          // 0 for young plains, 1 for ancient, battered highlands
};

// The lowest and the highest ground within some 60 km.
struct Bounds {
    f32 low_m = 0, high_m = 0;
};

struct Surface {
    Vec3 colour;        // sRGB, 0 to 1
    f32 patchiness = 0; // how much the brightness varies nearby
};

struct Figures {
    Table ground, bounds, surface;

    Ground ground_at(Place place) const;

    Bounds bounds_at(Place place) const;
    Surface surface_at(Place place) const;
};

// Reads elevation.png and colour.png.
Result<Figures> read_figures(const std::filesystem::path& folder);

} // namespace vantrel::gen
