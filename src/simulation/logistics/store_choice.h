#pragma once

#include "simulation/logistics/ports.h"
#include "simulation/logistics/stores.h"

#include <span>

// Which slot of which store a robot goes to. Robots prefer short ways, short queues and the stores
// of their own colony.
namespace vantrel::simulation {

// A side's stores, read once for all the choices of one tick.
struct StoreSurvey {
    struct Store {
        DVec3 position;
        ColonyId colony = 0;
        StorePorts ports;
        std::array<f32, std::size(ALL_GOODS)> room{};
        std::array<bool, std::size(ALL_GOODS)> goods{};

        bool has_room(Good good) const { return room[static_cast<usize>(good)] > LOAD_PRESENT; }
        bool takes_a_load(Good good) const { return room[static_cast<usize>(good)] >= FULL_LOAD; }
        bool holds(Good good) const { return goods[static_cast<usize>(good)]; }
    };

    Side side = 0;
    std::vector<Store> stores;
    std::vector<Store> by_colony; // the same, those of one colony together
};

void survey_stores(const Simulation& sim, Side side, StoreSurvey& survey);

PortIndex choose_unload_port(const Simulation& sim, const StoreSurvey& survey, RobotIndex unit, Good good);

// Who has set out for a store of another colony keeps to it while it has room. It would otherwise turn back whenever
// one at home had room for a moment, and set out again. None for a robot bound elsewhere.
PortIndex port_of_store_abroad(const Simulation& sim, const StoreSurvey& survey, RobotIndex unit, Good good,
                               PortIndex bound_for);

PortIndex choose_load_port(const Simulation& sim, const StoreSurvey& survey, RobotIndex unit, Good good);

// Where to wait while no store has room; `held` counts per port those who already do.
PortIndex choose_hold_port(const Simulation& sim, const StoreSurvey& survey, RobotIndex unit,
                           std::span<const u16> held);

// The nearest store worth a trip for the good, leaving out one that the robot just found empty.
StoreIndex choose_store(const Simulation& sim, RobotIndex unit, Good good);

bool store_has_metal(const Simulation& sim, Side side, StoreIndex store);

} // namespace vantrel::simulation
