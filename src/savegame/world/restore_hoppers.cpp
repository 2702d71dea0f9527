#include "savegame/world/restore.h"
#include "simulation/hoppers/guidance.h"
#include "simulation/hoppers/landing_site.h"
#include "simulation/world/hopper_stance.h"

namespace vantrel::simulation {
namespace {

// The file does not tell how far a flight has come, but each stage estimates its arrival in its own way.
void resume_flight(Hopper& hopper) {
    if (hopper.arrival_time == DESCENT_ARRIVAL_TIME_S)
        hopper.orbit_alt = ORBIT_ALTITUDE_M;
    else
        hopper.phase = phase_of_hop(hopper);
}

Hopper restored(const SavedHopper& h) {
    Hopper hopper{.normal = to_unit(h.pos),
                  .alt_m = h.altitude_m,
                  .start = to_unit(h.launch_from),
                  .destination = to_unit(h.launch_to),
                  .flight_time = h.flight_time,
                  .arrival_time = h.flight_duration,
                  .heading = to_unit(h.heading),
                  .pitch = h.pitch,
                  .velocity = h.velocity,
                  .crash_marker = h.wreck_time,
                  .fuel_kg = clamp(h.fuel_kg, 0.0f, HOPPER_TANK_KG),
                  .refuel_kg_s = h.refuel_kg_s,
                  .throttle = h.throttle,
                  .legs_out = h.state == HopperState::Flying ? 0.0f : 1.0f,
                  .ground_time = h.ramp_drive,
                  .ramp_open = h.ramp,
                  .autoland = h.autopilot,
                  .faction = h.side,
                  .state = h.state};
    hopper.thrust_axis = hopper.state == HopperState::Crashed ? wreck_axis(hopper) : hopper.normal;
    hopper.forward_axis = tangent_basis(hopper.thrust_axis).first;
    if (hopper.state == HopperState::Flying) resume_flight(hopper);
    return hopper;
}

} // namespace

void restore_hoppers(Simulation& sim, const SaveGame& save, u32 first_robot) {
    for (const SavedHopper& saved : save.hoppers) {
        Hopper& hopper = sim.hoppers.emplace_back(restored(saved));
        for (const u32 unit : saved.passengers)
            if (unit < save.units.size()) hopper.passengers.push_back(first_robot + unit);
    }
}

} // namespace vantrel::simulation
