#include "simulation/movement/neighbours.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/movement/phases.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/movement/stepping.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/simulation.h"

#include <algorithm>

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

// What only the robot itself needs, fetched with its body: in the grid's order every such read misses the cache.
struct Bearer {
    DVec3 heading;            // zero for one that stands: it yields to everyone alike
    bool in_the_open = false; // no single push can bring it to an obstacle
};

struct PassTotals {
    u64 neighbours = 0;
    u64 moved = 0;
    PushOutCost push_outs;
};

struct SeparationScratch {
    std::vector<Body> bodies;
    std::vector<Bearer> bearers;
    std::vector<PassTotals> totals; // one for each chunk
    std::vector<u8> overlapped;     // for each robot, in any pass of this tick
    std::vector<u8> is_stirred;     // for each robot
    std::vector<u32> stirred;       // those who can be pushed in the next pass
    ContactGrid contacts;           // of those
};

Body body_of(const Simulation& sim, u32 unit) {
    return {sim.unit_pos[unit], UNIT_CLEARANCE * sim.unit_roughness[unit],
            u64{sim.unit_group_id[unit]} << 8 | sim.unit_side[unit]};
}

Bearer bearer_of(const Simulation& sim, u32 unit) {
    return {sim.unit_heading[unit] * (sim.has_move[unit] ? 1.0 : 0.0),
            sim.unit_open_ground[unit].untouched(sim.unit_pos[unit])};
}

// The push on one robot. Neither loop branches on an overlap, because the processor could not predict it.
class Crowding {
public:
    Crowding(std::span<const Body> bodies, const Body& self, DVec3 heading)
        : bodies_(bodies), self_(self), heading_(heading) {}

    void meet(Buckets::Stretch stretch) {
        for (u32 k = stretch.begin; k < stretch.end; ++k) {
            const f64 apart_sq = chord_squared(bodies_[k].position, self_.position);
            overlapping_[count_] = k;
            count_ += (apart_sq < square(self_.radius + bodies_[k].radius)) & (apart_sq > SAME_SPOT_SQ);
            if (count_ == overlapping_.size()) sum_overlaps();
        }
    }

    DVec3 push() {
        sum_overlaps();
        return push_;
    }

    bool met_anyone() const { return met_anyone_; }

private:
    void sum_overlaps() {
        // A walker yields fully to a mate ahead and hardly to one behind, so that a column never spreads backwards.
        static constexpr f64 SHARES[] = {0.06, 0.5, 1.0};
        for (usize k = 0; k < count_; ++k) {
            const Body& other = bodies_[overlapping_[k]];
            const DVec3 offset = other.position - self_.position;
            const f64 apart = length(offset);
            const f64 along = dot(offset, heading_);
            const i32 ahead = (along > 0.25 * apart) - (along < -0.25 * apart);
            const f64 share = SHARES[1 + ahead * (other.party == self_.party)];
            push_ -= offset * (share * (self_.radius + other.radius - apart) / apart);
        }
        met_anyone_ |= count_ > 0;
        count_ = 0;
    }

    std::span<const Body> bodies_;
    Body self_;
    DVec3 heading_;
    DVec3 push_;
    std::array<u32, 64> overlapping_;
    usize count_ = 0;
    bool met_anyone_ = false;
};

void separate(Simulation& sim, const ContactGrid& contacts, SeparationScratch& crowd, usize place, PassTotals& totals) {
    const Body& self = crowd.bodies[place];
    Crowding crowding(crowd.bodies, self, crowd.bearers[place].heading);
    contacts.around(self.position, [&](Buckets::Stretch stretch) {
        totals.neighbours += stretch.end - stretch.begin;
        crowding.meet(stretch);
    });
    const DVec3 push = crowding.push();
    if (!crowding.met_anyone()) return;

    const u32 unit = contacts.robots()[place];
    crowd.overlapped[unit] = true;
    const f64 size = length(push);
    if (size <= 1e-15) return;

    const DVec3 aside = short_step(self.position, push * (1 / size), min(size, UNIT_CLEARANCE));
    const bool touches =
        !crowd.bearers[place].in_the_open &&
        any_in_touch(aside, sim.unit_obstacles[unit], UNIT_CLEARANCE, close_obstacles(sim, unit, aside));
    sim.unit_pos[unit] = touches ? push_out_of_obstacles(aside, surroundings_of(sim, unit), totals.push_outs) : aside;
    ++totals.moved;
}

// After the first pass only those who have overlapped, and whoever stands near them now, can be pushed. Nobody else has
// moved, so the first pass's contacts still find them.
// Where that is a good part of all, looking for them costs more than it saves.
void list_stirred(const Simulation& sim, const Neighbourhood& nearby, SeparationScratch& scratch) {
    const usize overlapped = static_cast<usize>(std::ranges::count(scratch.overlapped, 1));
    if (4 * overlapped >= nearby.actors.size()) {
        scratch.stirred = nearby.actors;
        return;
    }
    scratch.is_stirred = scratch.overlapped;
    for (const u32 unit : nearby.actors) {
        if (!scratch.overlapped[unit]) continue;
        nearby.contacts.around(sim.unit_pos[unit], [&](Buckets::Stretch stretch) {
            for (u32 k = stretch.begin; k < stretch.end; ++k) scratch.is_stirred[nearby.contacts.robots()[k]] = true;
        });
    }
    list_robots(sim, scratch.stirred, [&](u32 unit) { return scratch.is_stirred[unit]; });
}

// Everyone reads the copied bodies and moves only itself, so the order of the robots plays no part.
bool separate_once(Simulation& sim, const ContactGrid& contacts, SeparationScratch& scratch) {
    const std::span<const u32> sorted = contacts.robots();
    scratch.bodies.resize(sorted.size());
    scratch.bearers.resize(sorted.size());
    parallel_for(sorted.size(), robots_per_chunk(sim, sorted.size()), [&](usize begin, usize end) {
        for (usize k = begin; k < end; ++k) {
            scratch.bodies[k] = body_of(sim, sorted[k]);
            scratch.bearers[k] = bearer_of(sim, sorted[k]);
        }
    });

    // The densest part of a crowd costs many times the rest, so a crowd is cut finely.
    const usize chunk = robots_per_chunk(sim, sorted.size(), 256);
    scratch.totals.assign(sorted.size() / chunk + 1, {});
    parallel_for(sorted.size(), chunk, [&](usize begin, usize end) {
        PassTotals totals;
        for (usize k = begin; k < end; ++k) separate(sim, contacts, scratch, k, totals);
        scratch.totals[begin / chunk] = totals;
    });

    bool anyone_moved = false;
    for (const PassTotals& totals : scratch.totals) {
        sim.counters.separation_neighbours += totals.neighbours;
        book(sim, totals.push_outs, sim.counters);
        anyone_moved |= totals.moved > 0;
    }
    return anyone_moved;
}

} // namespace

void separate_robots(Simulation& sim) {
    SeparationScratch& scratch = sim.scratch.get<SeparationScratch>();
    scratch.overlapped.assign(unit_count(sim), false);
    const Neighbourhood& nearby = refresh_contacts(sim);
    bool anyone_moved = separate_once(sim, nearby.contacts, scratch);
    for (i32 pass = 2; anyone_moved && pass <= PASSES; ++pass) {
        list_stirred(sim, nearby, scratch);
        sort_contacts(sim, scratch.stirred, scratch.contacts);
        anyone_moved = separate_once(sim, scratch.contacts, scratch);
    }
}

} // namespace vantrel::simulation
