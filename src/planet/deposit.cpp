#include "planet/deposit.h"

#include "base/exact_math.h"
#include "base/hash.h"
#include "base/sphere.h"

#include <cmath>
#include <optional>

namespace vantrel {
namespace {

constexpr f64 CELL_DEG = 0.015213512778219232; // 900 m
constexpr i64 LAST_COLUMN = 11831;
constexpr i64 COLUMNS = 2 * LAST_COLUMN + 1;
constexpr f64 MAX_REACH_CELLS = 120.0;
constexpr f64 PRESENCE = 0.55;
constexpr f64 PRESENCE_ON_ROUGH_GROUND = 0.1925;

struct Chances {
    f64 presence = PRESENCE;
    f64 ice = 0.02;
    f64 ore = 0.25;
    f32 ore_richness = 1.0f;
};

struct SizeRange {
    f64 radius_m, radius_spread_m, amount, amount_spread;
};
// By DepositKind.
constexpr SizeRange SIZES[] = {{14.0, 12.0, 280.0, 320.0}, {10.0, 8.0, 360.0, 380.0}, {12.0, 10.0, 300.0, 340.0}};

struct OreOfUnit {
    f64 chance;
    f32 richness;
};
// By type of geological unit: impact, volcanic, highland, lowland, transitional, polar. Each has three ages.
constexpr OreOfUnit ORE_OF_UNIT[] = {{0.4, 1.25f}, {0.55, 1.5f}, {0.25, 1.0f}, {0.25, 1.0f}, {0.25, 1.0f}, {0.1, 1.0f}};

f64 byte_fraction(u64 bits) { return static_cast<f64>(bits & 0xff) / 255.0; }

f64 word_fraction(u64 bits) { return static_cast<f64>(bits & 0xffff) / 65535.0; }

// The SplitMix64 finaliser short of its last step.
u64 pre_mix(u64 z) {
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
    return (z ^ (z >> 27)) * 0x94d049bb133111eb;
}

Chances chances_by_latitude(f64 lat_deg) {
    Chances chances;
    if (std::abs(lat_deg) > 55.0) chances.ice = min((std::abs(lat_deg) - 55.0) / 30.0, 1.0) * 0.35;
    return chances;
}

Chances chances_by_surface(const SurfaceClass& surface) {
    Chances chances;
    if (surface.buildability < 0.25f) chances.presence = PRESENCE_ON_ROUGH_GROUND;
    chances.ice = min(static_cast<f64>(surface.ice_probability) * 0.75 + 0.02, 0.85);
    if (surface.material_id >= 1 && surface.material_id <= 18) {
        const OreOfUnit& ore = ORE_OF_UNIT[(surface.material_id - 1) / 3];
        chances.ore = ore.chance;
        chances.ore_richness = ore.richness;
    }
    return chances;
}

DepositKind kind_of(u64 bits, const Chances& chances) {
    if (chances.ice > byte_fraction(bits >> 48)) return DepositKind::Ice;
    return chances.ore > byte_fraction(bits >> 40) ? DepositKind::Ore : DepositKind::Regolith;
}

f64 jittered_deg(i32 index, u64 bits) {
    return ((word_fraction(bits) - 0.5) * 0.8 + static_cast<f64>(index)) * CELL_DEG;
}

struct Query {
    DVec3 centre;
    f64 min_cosine = 1.0;
    const SurfaceClassifier* classifier = nullptr;
};

std::optional<Deposit> deposit_in(DepositCell cell, u64 column_hash, const Query& query) {
    const u64 kind_bits = pre_mix(static_cast<u64>(i64{cell.lat}) * 0xc2b2ae3d27d4eb4f ^ column_hash);
    const u64 hash = kind_bits ^ (kind_bits >> 31);
    if (byte_fraction(hash) > PRESENCE) return std::nullopt; // no surface raises the chance

    const f64 lat_deg = clamp(jittered_deg(cell.lat, hash >> 24), -89.5, 89.5);
    const DVec3 normal = from_lon_lat(radians(jittered_deg(cell.lon, hash >> 8)), radians(lat_deg));
    if (query.min_cosine > dot(query.centre, normal)) return std::nullopt;

    const Chances chances =
        query.classifier ? chances_by_surface(query.classifier->classify(normal)) : chances_by_latitude(lat_deg);
    if (byte_fraction(hash) > chances.presence) return std::nullopt;

    const DepositKind kind = kind_of(kind_bits, chances);
    const SizeRange& size = SIZES[static_cast<usize>(kind)];
    const u64 size_bits = splitmix_finalize(hash);
    f32 amount = static_cast<f32>(size.amount + size.amount_spread * word_fraction(size_bits >> 16));
    if (kind == DepositKind::Ore) amount *= chances.ore_richness;
    return Deposit{normal, size.radius_m + size.radius_spread_m * word_fraction(size_bits), kind, amount, amount, cell};
}

i64 nearest_cell(f64 angle) { return saturate_cast<i64>(std::round(degrees(angle) / CELL_DEG)); }

} // namespace

std::vector<Deposit> Deposit::generate_near(u64 seed, DVec3 centre, f64 reach, const SurfaceClassifier* classifier) {
    const Query query{normalize(centre), exact::cos(reach), classifier};
    const i64 centre_column = nearest_cell(longitude_of(query.centre));
    const i64 centre_row = nearest_cell(latitude_of(query.centre));
    const f64 reach_cells = std::isnan(reach) ? 0.0 : std::ceil(degrees(reach) / CELL_DEG);
    const i64 span = saturate_cast<i64>(clamp(reach_cells + 1.0, -1.0, MAX_REACH_CELLS));
    const u64 lattice_seed = splitmix_finalize(seed ^ 0x51ed2701a93c88f5);

    std::vector<Deposit> deposits;
    for (i64 unwrapped = centre_column - span; unwrapped <= centre_column + span; ++unwrapped) {
        const i64 column = wrap(unwrapped + LAST_COLUMN, COLUMNS) - LAST_COLUMN;
        const u64 column_hash = splitmix_finalize(static_cast<u64>(column) * GOLDEN_GAMMA ^ lattice_seed);
        for (i64 row = centre_row - span; row <= centre_row + span; ++row) {
            const DepositCell cell{static_cast<i32>(column), static_cast<i32>(row)};
            if (const auto deposit = deposit_in(cell, column_hash, query)) deposits.push_back(*deposit);
        }
    }
    return deposits;
}

} // namespace vantrel
