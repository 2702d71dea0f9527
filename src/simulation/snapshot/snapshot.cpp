#include "simulation/snapshot/snapshot.h"

#include "base/sphere.h"
#include "simulation/colony/scripted_enemy.h"
#include "simulation/hoppers/guidance.h"
#include "simulation/logistics/stores.h"
#include "simulation/snapshot/parts.h"

namespace vantrel::simulation {
namespace {

// Each hopper's latest flight, and when it will have landed. That is found out once a flight.
struct Flight {
    DVec3 from, to;
    f64 time = 0; // at the last look
    f64 lands_at = 0;
};
struct Flights {
    std::vector<Flight> of_hopper;
};

f32 seconds_to_landing(const Simulation& sim, usize index) {
    const Hopper& hopper = sim.hoppers[index];
    if (hopper.state != HopperState::Flying) return 0;
    std::vector<Flight>& flights = sim.scratch.get<Flights>().of_hopper;
    flights.resize(sim.hoppers.size());
    Flight& flight = flights[index];
    if (flight.from != hopper.launch_from || flight.to != hopper.launch_to || flight.time > hopper.flight_time)
        flight = {.from = hopper.launch_from, .to = hopper.launch_to, .lands_at = landing_time(hopper)};
    flight.time = hopper.flight_time;
    return static_cast<f32>(max(flight.lands_at - flight.time, 0.0));
}

HopperView view_of(const Simulation& sim, usize index) {
    const Hopper& hopper = sim.hoppers[index];
    return {.side = hopper.side,
            .state = hopper.state,
            .pos = hopper.pos,
            .altitude_m = hopper.altitude_m,
            .heading = hopper.heading,
            .launch_to = hopper.launch_to,
            .body_up = hopper.body_up,
            .body_forward = hopper.body_forward,
            .leg_lengths = hopper.leg_lengths,
            .ground_slope = hopper.ground_slope,
            .wreck_time = hopper.wreck_time,
            .fuel_kg = hopper.fuel_kg,
            .refuel_kg_s = hopper.refuel_kg_s,
            .passengers = static_cast<u32>(hopper.passengers.size()),
            .eta_s = static_cast<f32>(max(hopper.flight_duration - hopper.flight_time, 0.0)),
            .lands_in_s = seconds_to_landing(sim, index),
            .pitch = static_cast<f32>(hopper.pitch),
            .roll = static_cast<f32>(hopper.roll),
            .throttle = hopper.throttle,
            .rcs = hopper.rcs,
            .speed = static_cast<f32>(length(hopper.velocity)),
            .vertical_speed = static_cast<f32>(dot(hopper.velocity, hopper.pos)),
            .legs = hopper.legs,
            .ground_m = hopper.ground_m,
            .ramp = hopper.ramp,
            .sill_m = hopper.sill_m,
            .ramp_opened = hopper.ramp_opened,
            .autopilot = hopper.autopilot};
}

void write_world_lists(const Simulation& sim, SimSnapshot& out) {
    out.start_obstacles = sim.start_obstacles;
    out.all_obstacles = sim.obstacles;
    out.all_obstacles.insert(out.all_obstacles.end(), sim.building_part_obstacles.begin(),
                             sim.building_part_obstacles.end());
    out.hoppers.clear();
    for (usize index = 0; index < sim.hoppers.size(); ++index) out.hoppers.push_back(view_of(sim, index));
    out.deposits = sim.deposits;
    out.deposit_generation = sim.deposit_generation;
}

void write_sides(const Simulation& sim, SimSnapshot& out) {
    for (const Side side : BOTH_SIDES) {
        const FactionState& state = sim.sides[side];
        out.resources[side] = state.resources;
        // A price is also taken from whom rounding has left a hair too little. The next delivery makes up for it.
        for (const Good good : ALL_GOODS)
            stock_of(out.resources[side], good) = max(stock_of(state.resources, good), 0.0f);
        out.power_balance[side] = state.derived.e_produce - state.derived.e_consume;
        out.vantrel_built[side] = state.vantrel_built;
        out.spawn_queue[side] = state.queue_count;
        out.factory_metal[side] = state.factory_metal;
        out.site_active[side] = state.site_active;
    }
    for (const Building& building : sim.buildings)
        out.spawn_queue[building.faction] = saturating_add(out.spawn_queue[building.faction], building.queued);
    out.last_refusal = sim.last_refusal;
    out.gave_up_count = sim.gave_up_count;
    out.kept_ai_views = sim.kept_ai_views;
}

void write_war(const Simulation& sim, SimSnapshot& out) {
    out.at_war = sim.at_war;
    out.verdict = sim.verdict;
    out.next_wave_size = sim.enemy_waves ? wave_ceiling(sim.tick) : 0;
    out.wave_countdown =
        sim.enemy_waves
            ? f32(saturating_sub<u64>(WAVE_ATTACK_FROM_TICK, sim.tick % WAVE_CYCLE_TICKS)) / TICKS_PER_SECOND
            : -1.0f;
}

} // namespace

void write_snapshot(const Simulation& sim, SimSnapshot& out) {
    out.tick = sim.tick;
    write_robot_views(sim, out);
    write_building_views(sim, out);
    write_markers(sim, out);
    write_world_lists(sim, out);
    write_sides(sim, out);
    write_war(sim, out);
    out.tick_counters = sim.tick_counters;
    out.tick_timing = sim.tick_timing;
    out.terrain = sim.terrain;
}

SnapshotPtr snapshot(const Simulation& sim) {
    auto fresh = std::make_shared<SimSnapshot>();
    write_snapshot(sim, *fresh);
    return fresh;
}

} // namespace vantrel::simulation

namespace vantrel {

BuildingIndex nearest_building(const SimSnapshot& snapshot, DVec3 place, f64 reach_m, std::optional<Side> side) {
    BuildingIndex nearest;
    f64 least = angle_of_metres(reach_m);
    for (usize i = 0; i < snapshot.buildings.size(); ++i) {
        const BuildingView& building = snapshot.buildings[i];
        if ((side && building.side != *side) || !(chord(place, building.pos) < least)) continue;
        least = chord(place, building.pos);
        nearest = i;
    }
    return nearest;
}

} // namespace vantrel
