#include "simulation/movement/neighbours.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/movement/short_range.h"
#include "simulation/movement/stepping.h"
#include "simulation/world/simulation.h"

namespace vantrel::simulation {
namespace {

constexpr i32 PASSES = 3;
constexpr f64 SAME_SPOT_SQ = 1e-24;
static_assert(2 * 1.405 * UNIT_CLEARANCE < angle_of_metres(ContactGrid::REACH_M),
              "the roughest bodies must find each other");

// A robot as it stood when the pass began; the bodies lie in the contact grid's order.
struct Body {
    DVec3 position;
    f64 radius = 0;
    u64 party = 0; // its side and its group
};

struct PassTotals {
    u64 neighbours = 0;
    u64 moved = 0;
    PushOutCost push_outs;
};

struct SeparationScratch {
    std::vector<Body> bodies;
    std::vector<PassTotals> totals; // one for each chunk
};

Body body_of(const Simulation& sim, u32 unit) {
    return {sim.unit_pos[unit], UNIT_CLEARANCE * sim.unit_roughness[unit],
            u64{sim.unit_group_id[unit]} << 8 | sim.unit_side[unit]};
}

// A walker yields fully to a mate ahead and hardly to one behind, so that a column never spreads backwards.
f64 share_yielded_to_mate(f64 aheadness) { return aheadness > 0.25 ? 1.0 : aheadness < -0.25 ? 0.06 : 0.5; }

DVec3 push_on(const Simulation& sim, u32 unit, const ContactGrid& contacts, std::span<const Body> bodies,
              PassTotals& totals) {
    const Body self = body_of(sim, unit);
    const bool walks = sim.has_move[unit];
    const DVec3 heading = sim.unit_heading[unit];
    DVec3 push;
    contacts.around(self.position, [&](Buckets::Stretch stretch) {
        totals.neighbours += stretch.end - stretch.begin;
        for (u32 k = stretch.begin; k < stretch.end; ++k) {
            const Body& other = bodies[k];
            const DVec3 offset = other.position - self.position;
            const f64 apart_sq = length_squared(offset);
            const f64 contact = self.radius + other.radius;
            if (apart_sq >= contact * contact || apart_sq <= SAME_SPOT_SQ) continue;
            const f64 apart = std::sqrt(apart_sq);
            const DVec3 toward = offset * (1 / apart);
            const f64 share = walks && other.party == self.party ? share_yielded_to_mate(dot(toward, heading)) : 0.5;
            push -= toward * (share * (contact - apart));
        }
    });
    return push;
}

void give_way(Simulation& sim, u32 unit, DVec3 push, PassTotals& totals) {
    const f64 size = length(push);
    if (size <= 1e-15) return;
    const DVec3 aside = short_step(sim.unit_pos[unit], push * (1 / size), min(size, UNIT_CLEARANCE));
    const bool touches = any_in_touch(aside, sim.unit_obstacles[unit], UNIT_CLEARANCE);
    sim.unit_pos[unit] = touches ? push_out_of_obstacles(aside, surroundings_of(sim, unit), totals.push_outs) : aside;
    ++totals.moved;
}

// Everyone reads the copied bodies and moves only itself, so the order of the robots plays no part.
bool separate_once(Simulation& sim, SeparationScratch& scratch) {
    const Neighbourhood& nearby = refresh_contacts(sim);
    const std::span<const u32> sorted = nearby.contacts.robots();
    scratch.bodies.resize(sorted.size());
    for (usize k = 0; k < sorted.size(); ++k) scratch.bodies[k] = body_of(sim, sorted[k]);

    scratch.totals.assign(sorted.size() / ROBOTS_PER_CHUNK + 1, {});
    parallel_for(nearby.actors.size(), ROBOTS_PER_CHUNK, [&](usize begin, usize end) {
        PassTotals totals;
        for (usize k = begin; k < end; ++k) {
            const u32 unit = nearby.actors[k];
            give_way(sim, unit, push_on(sim, unit, nearby.contacts, scratch.bodies, totals), totals);
        }
        scratch.totals[begin / ROBOTS_PER_CHUNK] = totals;
    });

    bool anyone_moved = false;
    for (const PassTotals& totals : scratch.totals) {
        sim.counters.separation_neighbours += totals.neighbours;
        book(sim, totals.push_outs);
        anyone_moved |= totals.moved > 0;
    }
    return anyone_moved;
}

} // namespace

void separate_robots(Simulation& sim) {
    SeparationScratch& scratch = sim.scratch.get<SeparationScratch>();
    for (i32 pass = 0; pass < PASSES; ++pass) {
        if (!separate_once(sim, scratch)) break;
    }
}

} // namespace vantrel::simulation
