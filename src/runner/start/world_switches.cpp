#include "runner/start/world_switches.h"

#include "base/env.h"
#include "base/hash.h"
#include "base/sphere.h"

#include <algorithm>
#include <chrono>
#include <utility>

namespace vantrel::simulation {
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

WorldParams params_from_env(bool repeatable) {
    WorldParams params;
    if (any_set({"QORV_BENCH", "QORV_AUTOPLAY", "QORV_SCALECMP", "QORV_MAPTEST"})) params.per_side = BENCHMARK_PER_SIDE;
    if (const auto count = whole_switch("QORV_PERSIDE")) params.per_side = min(*count, MAX_PER_SIDE);
    apply_shaping_switches(params.shaping);
    if (const auto backend = env::get("QORV_TERRAIN_BACKEND")) params.pack = *backend == "pack";
    params.focus = parse_place(env::get("QORV_FOCUS").value_or("")).value_or(params.focus);

    if (const auto chosen = whole_switch("QORV_SEED"))
        params.seed = *chosen;
    else if (params.per_side == 0 && !repeatable && !any_set({"QORV_PERFTEST", "QORV_MARCHTEST"}))
        params.seed = clock_seed();
    return params;
}

SimConfig config_from_env() {
    constexpr std::pair<const char*, bool SimConfig::*> FLAGS[] = {
        {"QORV_NOFLOW", &SimConfig::noflow},         {"QORV_NOSYNC", &SimConfig::nosync},
        {"QORV_ROUNDNAV", &SimConfig::roundnav},     {"QORV_SCALECMP", &SimConfig::scale_freeze},
        {"QORV_AIDBG", &SimConfig::aidbg},           {"QORV_COLONYRANGE", &SimConfig::colonyrange},
        {"QORV_FLIPDBG", &SimConfig::flipdbg},       {"QORV_FOOTWATCH", &SimConfig::footwatch},
        {"QORV_HAULDBG", &SimConfig::hauldbg},       {"QORV_ISRUDBG", &SimConfig::isrudbg},
        {"QORV_JAMDBG", &SimConfig::jamdbg},         {"QORV_LOGDBG", &SimConfig::logdbg},
        {"QORV_MOVEDBG", &SimConfig::movedbg},       {"QORV_QUEUEDBG", &SimConfig::queuedbg},
        {"QORV_ROLEDBG", &SimConfig::roledbg},       {"QORV_STUCKDBG", &SimConfig::stuckdbg},
        {"QORV_TOWDBG", &SimConfig::towdbg},         {"QORV_STARTDBG", &SimConfig::startdbg},
        {"QORV_NOPROSPECT", &SimConfig::noprospect}, {"QORV_MOLASCAN", &SimConfig::molascan},
    };
    SimConfig config;
    for (const auto& [name, flag] : FLAGS) config.*flag = env::is_set(name);
    config.ship_solid = env::get("QORV_SHIPSOLID") != "0" && env::get("QORV_SHIPLEGS") != "0";
    config.match_limit = env::number<u64>("QORV_MATCH_LIMIT").value_or(config.match_limit);
    config.olympus_at = env::number<u64>("QORV_OLYMPUS_AT").value_or(config.olympus_at);
    config.olympus_units = env::number<u32>("QORV_OLYMPUS_UNITS").value_or(config.olympus_units);
    return config;
}

} // namespace vantrel::simulation
