#include "scenarios/colonies/seeded_colony.h"

#include "base/env.h"
#include "base/log.h"
#include "runner/start/world_start.h"
#include "scenarios/harness/context.h"
#include "simulation/colony/registry.h"
#include "simulation/world/buildings.h"
#include "simulation/world/spawn.h"

namespace vantrel::scenario {
namespace {

using enum BuildingKind;

constexpr Plot AROUND_CENTRE[] = {{MainBase, 0, 0},    {Warehouse, -44, 0}, {Fabricator, 0, 42}, {RoboFactory, 44, 0},
                                  {Reactor, -30, -42}, {Reactor, 30, -42},  {Extractor, 0, 86}};
constexpr Plot PORT_AT_CENTRE[] = {{LandingPad, -56, 56}, {FuelPlant, -112, 56}};
constexpr Plot PORT_APART[] = {{LandingPad, 0, 0}, {FuelPlant, -55, 0}};
constexpr u32 CREW = 39;

DVec3 crew_point(DVec3 centre, bool at_pad, std::optional<DVec3> pad) {
    if (!at_pad) return point_beside(centre, -90, -20);
    return pad ? point_beside(*pad, 0, -25) : point_beside(centre, -45, 20);
}

bool is_model_game(const WorldSetup& setup) { return setup.mode == GameMode::LlmVsAi && !setup.network_match; }

} // namespace

void put_up(Simulation& sim, DVec3 centre, const Plot& plot, Side side) {
    Building building =
        simulation::make_building(*sim.specs, plot.kind, side, point_beside(centre, plot.east_m, plot.north_m),
                                  tangent_basis(centre).first, plot.state);
    building.progress = plot.progress;
    simulation::add_building(sim, building);
}

void seed_full_colony(Simulation& sim, DVec3 centre, Side side, bool crew_at_pad, std::optional<DVec3> pad) {
    for (const Plot& plot : AROUND_CENTRE) put_up(sim, centre, plot, side);
    for (const Plot& plot : pad ? PORT_APART : PORT_AT_CENTRE) put_up(sim, pad.value_or(centre), plot, side);
    simulation::debug_spawn(sim, crew_point(centre, crew_at_pad, pad), CREW, side, "сев живого гейта");
    Resources& stock = sim.sides[side].resources;
    stock.metal += 2000;
    stock.regolith += 2000;
    stock.water += 500;
}

void two_colonies(Context&, WorldSetup& setup, StartedWorld& world) {
    if (!setup.network_match) return;
    seed_full_colony(world.sim, point_beside(world.start_point, -450, 0), 0, false);
    seed_full_colony(world.sim, point_beside(world.start_point, 450, 0), 1, false);
    log::info("qorv", "HOPNETTEST: до тика 0 засеяны две полные колонии (9 зданий, 40 вантрел, +200 энергии каждая)");
}

void model_colony(Context&, WorldSetup& setup, StartedWorld& world) {
    if (!is_model_game(setup)) return;
    seed_full_colony(world.sim, world.start_point, 0, true);
    log::info("qorv", "LLMHOPTEST: до тика 0 засеяна полная колония модели (9 зданий, 40 вантрел, +200 энергии; "
                      "экипаж у пада)");
}

void pilot_colony(Context& s, WorldSetup& setup, StartedWorld& world) {
    constexpr f32 LOW_FUEL_KG = 912;
    if (setup.network_match || (is_model_game(setup) && env::is_set("QORV_LLMHOPTEST"))) return;
    const std::string variant = text::ascii_lower(s.value);
    if (variant == "rocks")
        seed_full_colony(world.sim, point_beside(world.start_point, -482.96, 129.41), 0, true, world.start_point);
    else
        seed_full_colony(world.sim, world.start_point, 0, true);
    if (variant == "f4") world.sim.hoppers.front().fuel_kg = LOW_FUEL_KG;
    log::info("qorv", "HOPFP: до тика 0 засеяна полная колония пилота (9 зданий, 40 вантрел, +200 энергии{})",
              variant == "f4" ? ", бак 12% для гейта Ф4" : "");
}

} // namespace vantrel::scenario
