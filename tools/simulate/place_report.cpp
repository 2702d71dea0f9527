#include "place_report.h"

#include "base/sphere.h"
#include "base/text.h"
#include "planet/deposit.h"
#include "planet/pack/layer_sampler.h"
#include "planet/scatter.h"
#include "planet/terrain_probes.h"
#include "runner/start/ground.h"
#include "runner/start/world_switches.h"

#include <fmt/core.h>

namespace vantrel {
namespace {

constexpr f64 ROCK_REACH_M = 200;
constexpr f64 DEPOSIT_REACH_M = 1000;

Result<f64> parse_angle(std::string_view name, std::string_view word, f64 limit_deg) {
    const auto value = text::parse<f64>(word);
    if (value && std::abs(*value) <= limit_deg) return radians(*value);
    return Error{
        fmt::format("the {} must be a number of degrees from -{} to {}, not '{}'", name, limit_deg, limit_deg, word)};
}

Result<DVec3> parse_place(std::span<const std::string> arguments) {
    if (arguments.size() != 2) return Error{"--at takes a longitude and a latitude in degrees, and nothing else"};
    const auto lon = parse_angle("longitude", arguments[0], 360);
    if (!lon) return lon.error();
    const auto lat = parse_angle("latitude", arguments[1], 90);
    if (!lat) return lat.error();
    return from_lon_lat(*lon, *lat);
}

// As measured, before any shaping.
Result<f64> elevation_at(DVec3 place, const Ground& ground, const WorldParams& params) {
    if (ground.pack) {
        PageCache cache(MIB);
        const auto metres = LayerSampler(*ground.pack, cache).height_m(place, pack_format::FINEST_LOD);
        if (!metres) return metres.error();
        return *metres;
    }
    auto grid = terrain::load_elevation();
    if (!grid) return grid.error();
    return Terrain{.levels = one_level(std::move(*grid)), .lon_offset = params.shaping.mola_lon}.sample_grid(place);
}

} // namespace

Status report_place(std::span<const std::string> arguments) {
    const auto place = parse_place(arguments);
    if (!place) return place.error();
    const WorldParams params = simulation::params_from_env(/*repeatable=*/true);
    const auto made = make_ground(params);
    if (!made) return made.error();
    const auto elevation_m = elevation_at(*place, *made, params);
    if (!elevation_m) return elevation_m.error();
    const Terrain& ground = *made->terrain;
    if (simulation::config_from_env().molascan) terrain::print_probes(ground);

    std::vector<Rock> rocks;
    scatter::all_rocks(params.seed, *place, angle_of_metres(ROCK_REACH_M), rocks);
    const auto deposits =
        Deposit::generate_near(params.seed, *place, angle_of_metres(DEPOSIT_REACH_M), ground.pack_surface.get());
    fmt::print("elevation_m={:.1f} height_m={:.3f} rocks={} deposits={}\n", *elevation_m, ground.height_at(*place),
               rocks.size(), deposits.size());
    return Ok{};
}

} // namespace vantrel
