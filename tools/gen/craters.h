#pragma once

#include "landscape.h"

namespace vantrel::gen {

struct Crater {
    Place place;
    f32 radius_km = 0; // to the crest of the rim
    f32 depth_m = 0;
    f32 freshness = 0;     // 0 worn and filled, 1 crisp with a bright blanket of debris
    bool measured = false; // the elevation table already shows it, as a blurred dent
};

// The round hollows of the elevation table.
std::vector<Crater> find_craters(const Figures& figures);

// Craters too small for the table: many on old ground, few on young plains.
std::vector<Crater> scatter_craters(const Figures& figures);

void carve_craters(Landscape& land, const std::vector<Crater>& craters);

// Where the wall is half-way up, as a share of the radius.
inline constexpr f32 MID_WALL = 0.84f;

inline Vec3 direction_of(Place place) { return to_f32(from_lon_lat(place.lon, place.lat)); }

} // namespace vantrel::gen
