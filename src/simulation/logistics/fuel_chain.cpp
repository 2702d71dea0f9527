#include "simulation/logistics/fuel_chain.h"

#include "simulation/logistics/carriers.h"
#include "simulation/world/buildings.h"
#include "simulation/world/hopper_stance.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

using enum BuildingKind;

constexpr f32 REFUEL_KG_S = 20;
constexpr f32 LEAST_BUFFER_KG = 200;

// In the order of `Substance`.
constexpr SubstanceRoute ROUTES[] = {
    {},
    {.maker = Compressor, .output = MAIN_OUTPUT, .input = FIRST_INPUT, .least_kg = 37.5f},
    {.maker = Electrolyzer, .output = MAIN_OUTPUT, .input = SECOND_INPUT, .least_kg = 9.375f},
    {.maker = Electrolyzer, .output = SECOND_OUTPUT, .input = SECOND_INPUT, .least_kg = 37.5f},
    {.maker = Sabatier, .output = MAIN_OUTPUT, .input = FIRST_INPUT, .least_kg = 37.5f},
    {.maker = std::nullopt, .input = FIRST_INPUT, .least_kg = 40},
};

struct Ingredient {
    Substance substance = Substance::None;
    f32 kg = 0;
};

struct Recipe {
    BuildingKind kind;
    f32 rate_kg_s;
    f32 yield_kg; // of the main output, from the inputs as listed
    std::array<Ingredient, 2> inputs;
    f32 oxygen_per_kg = 0;
    f32 water_per_kg = 0; // goes to the side's stock
    f32 Colonies::*total = nullptr;
    bool needs_no_sabatier = false;
};

// A building works by the first recipe of its kind for which it has the inputs.
constexpr Recipe RECIPES[] = {
    {Compressor, 0.8f, 1, {}},
    {Electrolyzer, 0.15f, 1, {{{Substance::Water, 9}}}, 8, 0, &Colonies::hydrogen_made},
    {Sabatier, 0.35f, 1, {{{Substance::CO2, 2.75f}, {Substance::H2, 0.5f}}}, 0, 2.25f, &Colonies::methane_made},
    {FuelPlant, 1.2f, 4.6f, {{{Substance::CH4, 1}, {Substance::O2, 3.6f}}}, 0, 0, &Colonies::fuel_made},
    {FuelPlant, 0.4f, 1, {{{Substance::Water, 0.45f}}}, 0, 0, nullptr, true},
};

f32 output_capacity(const SpecTable& specs, BuildingKind kind) {
    return kind == FuelPlant ? FUEL_PLANT_TANK_KG : objects::spec(specs, kind).capacity;
}

f32 amount_possible(const Building& building, const Recipe& recipe, f32 capacity, f32 dt) {
    f32 kg = min(recipe.rate_kg_s * dt, capacity - building.stores[MAIN_OUTPUT]);
    for (const auto [substance, needed] : recipe.inputs)
        if (needed > 0) kg = min(kg, recipe.yield_kg * max(building.stores[route_of(substance).input], 0.0f) / needed);
    return kg;
}

bool try_recipe(Simulation& sim, Building& building, const Recipe& recipe, f32 dt) {
    const f32 capacity = output_capacity(*sim.specs, building.kind);
    const f32 kg = amount_possible(building, recipe, capacity, dt);
    if (kg <= 1e-6f || (recipe.needs_no_sabatier && has_sabatier(sim, building.faction, building.normal))) return false;

    for (const auto [substance, needed] : recipe.inputs) {
        f32& buffer = building.stores[route_of(substance).input];
        if (needed > 0) buffer = max(buffer - needed * kg / recipe.yield_kg, 0.0f);
    }
    building.stores[MAIN_OUTPUT] += kg;
    building.stores[SECOND_OUTPUT] = min(building.stores[SECOND_OUTPUT] + recipe.oxygen_per_kg * kg, capacity);
    sim.sides[building.faction].resources.water += recipe.water_per_kg * kg;
    if (recipe.total) sim.*recipe.total += kg;
    return true;
}

Building* pad_under(Simulation& sim, const Hopper& hopper) {
    for (Building& pad : sim.buildings)
        if (is_operational(pad, hopper.side, LandingPad) && pad.powered &&
            distance_m(pad.normal, hopper.pos) <= PAD_REACH_M)
            return &pad;
    return nullptr;
}

void refuel(Hopper& hopper, Building& pad, f32 dt) {
    f32& stock = pad.stores[MAIN_OUTPUT];
    const f32 kg = min(min(REFUEL_KG_S * dt, HOPPER_TANK_KG - hopper.fuel_kg), stock);
    if (kg <= 0) return;
    stock -= kg;
    hopper.fuel_kg = min(hopper.fuel_kg + kg, HOPPER_TANK_KG);
    hopper.refuel_kg_s = kg / max(dt, 1e-6f);
}

} // namespace

const SubstanceRoute& route_of(Substance substance) { return ROUTES[static_cast<usize>(substance)]; }

f32 substance_capacity(const SpecTable& specs, BuildingKind receiver) {
    return receiver == FuelPlant ? FUEL_PLANT_BUFFER_KG : max(objects::spec(specs, receiver).capacity, LEAST_BUFFER_KG);
}

bool has_sabatier(const Simulation& sim, Side side, DVec3 place) {
    return std::ranges::any_of(sim.buildings, [&](const Building& building) {
        return is_operational(building, side, Sabatier) && !is_out_of_reach(sim, side, building.normal, place);
    });
}

void produce_fuel_chain(Simulation& sim, f32 dt) {
    for (Building& building : sim.buildings) {
        if (!is_operational(building) || !building.powered) continue;
        for (const Recipe& recipe : RECIPES)
            if (recipe.kind == building.kind && try_recipe(sim, building, recipe, dt)) break;
    }
}

void refuel_hoppers(Simulation& sim, f32 dt) {
    for (Hopper& hopper : sim.hoppers) {
        hopper.refuel_kg_s = 0;
        if (hopper.state != HopperState::Ready || hopper.fuel_kg >= HOPPER_TANK_KG - LOAD_PRESENT) continue;
        if (Building* pad = pad_under(sim, hopper)) refuel(hopper, *pad, dt);
    }
}

} // namespace vantrel::simulation
