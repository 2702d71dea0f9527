#include "planet/world_params.h"

#include "base/env.h"
#include "base/hash.h"
#include "base/sphere.h"

#include <algorithm>
#include <chrono>

namespace vantrel {
namespace {

constexpr u64 BENCHMARK_PER_SIDE = 1000;
constexpr u64 MAX_PER_SIDE = 20'000;

bool any_set(std::initializer_list<const char*> names) { return std::ranges::any_of(names, env::is_set); }

// An infinity or a NaN would spread to every height of the world.
std::optional<f64> finite_number(std::string_view text) {
    const auto value = text::parse<f64>(text);
    return value && std::isfinite(*value) ? value : std::nullopt;
}

std::optional<f64> decimal_switch(const char* name) { return finite_number(env::get(name).value_or("")); }
std::optional<u64> whole_switch(const char* name) { return text::parse<u64>(env::get(name).value_or("")); }

// "lon,lat" in degrees.
std::optional<DVec3> parse_place(std::string_view place) {
    const auto parts = text::split(place, ',');
    if (parts.size() != 2) return std::nullopt;
    const auto lon = finite_number(text::trim(parts[0]));
    const auto lat = finite_number(text::trim(parts[1]));
    if (!lon || !lat) return std::nullopt;
    return normalize(from_lon_lat(radians(*lon), radians(*lat)));
}

void apply_shaping_switches(TerrainShaping& shaping) {
    shaping.ve = decimal_switch("QORV_VE").value_or(shaping.ve);
    shaping.ve_low = decimal_switch("QORV_VE_LOW").value_or(shaping.ve_low);
    shaping.trend_km = decimal_switch("QORV_TREND_KM").value_or(shaping.trend_km);
    shaping.slope_max = decimal_switch("QORV_SLOPE_MAX").value_or(shaping.slope_max);
    if (const auto offset_deg = decimal_switch("QORV_MOLALON")) shaping.mola_lon = wrap(*offset_deg / 360.0, 1.0);
}

u64 clock_seed() {
    const std::chrono::nanoseconds now = std::chrono::system_clock::now().time_since_epoch();
    return splitmix_finalize((now.count() < 0 ? 0x12345678 : static_cast<u64>(now.count())) ^ GOLDEN_GAMMA);
}

} // namespace

void WorldParams::apply_env(bool keep_seed) {
    if (any_set({"QORV_BENCH", "QORV_AUTOPLAY", "QORV_SCALECMP", "QORV_MAPTEST"})) per_side = BENCHMARK_PER_SIDE;
    if (const auto count = whole_switch("QORV_PERSIDE")) per_side = min(*count, MAX_PER_SIDE);
    apply_shaping_switches(shaping);
    if (const auto backend = env::get("QORV_TERRAIN_BACKEND")) pack = *backend == "pack";
    focus = parse_place(env::get("QORV_FOCUS").value_or("")).value_or(focus);

    if (const auto chosen = whole_switch("QORV_SEED"))
        seed = *chosen;
    else if (per_side == 0 && !keep_seed && !any_set({"QORV_PERFTEST", "QORV_MARCHTEST"}))
        seed = clock_seed();
}

} // namespace vantrel
