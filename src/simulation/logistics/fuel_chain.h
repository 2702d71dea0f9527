#pragma once

#include "models/objects.h"
#include "simulation/world/simulation.h"

// What happens inside the buildings that turn air and water into hopper fuel. Amounts are kilograms.
namespace vantrel::simulation {

inline constexpr f32 FUEL_PLANT_TANK_KG = 15'200;
inline constexpr f32 FUEL_PLANT_BUFFER_KG = 450;
inline constexpr f32 PAD_TANK_KG = 3800;

struct SubstanceRoute {
    std::optional<BuildingKind> maker; // none: it comes from the side's water stock
    usize output = 0;                  // its place in the maker's stores
    usize input = 0;                   // and in the receiver's
    f32 least_kg = 0;                  // nobody is sent for less
};

const SubstanceRoute& route_of(Substance substance);

f32 substance_capacity(const SpecTable& specs, BuildingKind receiver);

// Whether a FuelPlant at the place works from the methane of a Sabatier. Without one it works from water.
bool has_sabatier(const Simulation& sim, Side side, DVec3 place);

void produce_fuel_chain(Simulation& sim, f32 dt);

void refuel_hoppers(Simulation& sim, f32 dt);

} // namespace vantrel::simulation
