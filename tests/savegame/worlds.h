#pragma once

#include "savegame/format.h"
#include "savegame/world/payload.h"
#include "simulation/commands/apply.h"
#include "simulation/sites/deposits.h"
#include "support/world.h"

namespace vantrel::test {

inline std::vector<u8> file_of(const Simulation& sim) { return savegame::encode_save(simulation::to_save_game(sim)); }

inline Simulation loaded(const SaveGame& save) {
    Simulation sim = empty_world();
    simulation::load_save_game(sim, save);
    return sim;
}

inline Simulation loaded(const std::vector<u8>& file) { return loaded(savegame::decode_save(file).value()); }

// Every kind of building and of job, a hopper and a commander, some minutes into their work.
inline Simulation busy_world() {
    using enum BuildingKind;
    Simulation sim = empty_world();
    sim.side1_economy = true;
    simulation::regen_deposits_near(sim, at(0, 0), 1500);
    int place = 0;
    for (const BuildingKind kind :
         {MainBase, Reactor, Reactor, Reactor, Reactor, Reactor, Reactor, Fabricator, RoboFactory, Warehouse, FuelPlant,
          LandingPad, Compressor, Electrolyzer, Sabatier}) {
        add_building(sim, kind, at(place % 4 * 55, place / 4 * 55));
        ++place;
    }
    add_building(sim, Extractor, sim.deposits.front().normal);
    for (const auto& [kind, east_m] : {std::pair{MainBase, 3000}, {Reactor, 3050}, {Fabricator, 3100}})
        add_building(sim, kind, at(east_m, 0), 1);
    const auto robots = add_robots(sim, 16, at(-50, 0));
    add_robots(sim, 3, at(3000, 50), 1);
    sim.sides[0].resources.water = 500;
    sim.ai_commanders[1].emplace(ai_commander::create(7, 1)).colonies.push_back({at(3000, 0), at(3000, 100)});
    simulation::apply_command(sim, cmd::GatherAt{.ids = {robots[0], robots[1]},
                                                 .cell = sim.deposits.back().cell,
                                                 .normal = sim.deposits.back().normal});
    run_ticks(sim, 2400);
    return sim;
}

} // namespace vantrel::test
