#pragma once

#include "savegame/save_game.h"

// The order of the bytes in a save file, for every version. The reader and the writer both walk these lists:
// `io(...)` takes fields that were always there, `io.since(version, ...)` those that came later.
namespace vantrel::savegame {

inline constexpr u32 NEWEST_VERSION = 12;
inline constexpr usize MAX_NAME_BYTES = 4096;

// A list that is stored behind its length; a longer one means damage.
template <class Items>
struct AtMost {
    usize limit;
    Items& items;
};
template <class Items>
AtMost(usize, Items&) -> AtMost<Items>;

// The reader passes records to fill, the writer constant ones.
template <class T, class Record>
concept Is = std::same_as<std::remove_const_t<T>, Record>;

void layout(auto& io, Is<DVec3> auto& v) { io(v.x, v.y, v.z); }
void layout(auto& io, Is<DepositCell> auto& cell) { io(cell.lon, cell.lat); }
void layout(auto& io, Is<SavedWorkshop> auto& workshop) { io(workshop.regolith, workshop.metal); }
void layout(auto& io, Is<DepositAmount> auto& deposit) { io(deposit.cell, deposit.amount, deposit.at_tick); }
void layout(auto& io, Is<SaveHeader> auto& header) { io(header.name, header.saved_at, header.tick); }

void layout(auto& io, Is<SavedUnit> auto& u) {
    io(u.pos, u.heading, u.side, u.health, u.phase, u.colony);
    io.since(3, u.load, u.load_kind);
    io.since(4, u.workshop_slot, u.dest_kind, u.dest_index, u.deposit);
    io.since(10, u.deposit_cell);
    io.since(4, u.build_site, u.has_load);
    io.since(5, u.haul_job);
    io.since(7, u.isru_job, u.isru_target, u.isru_substance);
}

void layout(auto& io, Is<SavedBuilding> auto& b) {
    io(b.kind, b.pos, b.heading, b.side, b.progress, b.health, b.enabled, b.carriers, b.rally, b.stores[MAIN_OUTPUT]);
    io.since(6, b.stores[SECOND_OUTPUT]);
    io.since(7, b.stores[FIRST_INPUT], b.stores[SECOND_INPUT]);
    io(b.colony);
    io.since(8, b.queue);
}

void layout(auto& io, Is<SavedSide> auto& s) {
    io(s.metal, s.regolith, s.water, s.factory_metal, s.queue_count, s.queue_progress, s.vantrel_built);
    io(AtMost{10'000, s.workshops});
    io.since(3, s.workshop_shift, s.queue_gate, s.queue_rally, s.queue_gate_mark);
}

void layout(auto& io, Is<AiColony> auto& c) { io(c.centre, c.deposit_centre, c.founded_tick, c.given_up); }

void layout(auto& io, Is<SavedCommander> auto& c) {
    io(c.rng.state, c.home, c.start_point, c.home_copy, c.war_threshold, c.strike_all, c.first_arrival_tick);
    io(c.colony_cursor, AtMost{100'000, c.colonies});
}

void layout(auto& io, Is<SavedHopper> auto& h) {
    io(h.side, h.pos, h.altitude_m, h.state, h.fuel_kg, h.refuel_kg_s, AtMost{10, h.passengers});
    io(h.launch_from, h.launch_to, h.flight_time, h.flight_duration, h.heading, h.pitch, h.throttle, h.velocity);
    io(h.autopilot);
    io.since(3, h.wreck_time);
    if (h.state == HopperState::Ready || h.state == HopperState::LandedWild) {
        io.preset(h.ramp, 1.0f);
        io.preset(h.ramp_drive, 1.6f);
    }
    io.since(12, h.ramp, h.ramp_drive);
}

// What follows the header.
void layout(auto& io, Is<SaveGame> auto& g) {
    io(g.origin.seed, g.origin.pack_surface, g.origin.home, g.camera.focus, g.camera.altitude_m, g.at_war);
    io(AtMost{200'000, g.units}, AtMost{100'000, g.buildings}, g.sides[0], g.sides[1]);
    io(AtMost{2'000'000, g.deposit_amounts}, g.ai_commanders[1]);
    io.since(8, g.ai_commanders[0]);
    io.since(2, AtMost{100'000, g.hoppers}, AtMost{g.units.size(), g.unit_aboard},
             AtMost{g.units.size(), g.unit_tow_hopper});
    io.since(11, AtMost{g.units.size(), g.unit_in_hopper_zone});
}

} // namespace vantrel::savegame
