#include "base/log.h"
#include "simulation/colony/registry.h"
#include "simulation/hoppers/ground_contact.h"
#include "simulation/hoppers/hoppers.h"
#include "simulation/navigation/short_range.h"
#include "simulation/world/holds.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/unit_task.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr usize CREW_SIZE = 5;
constexpr f64 RECRUIT_REACH_M = 900;
constexpr f64 SENT_HERE_M = 60; // a move order that ends this near to the hopper
constexpr f64 CREW_RING_M = 7;
constexpr f64 CREW_SPACING_RAD = 0.55;
// From the hopper. A building beneath it can keep a robot off its place behind it.
constexpr f64 AT_HAND_M = 25;
constexpr f64 TOW_SPEED_M_S = 1;
constexpr f64 ON_PAD_M = 14;
constexpr u64 DEBUG_PERIOD_TICKS = 300;
constexpr Holds TAKEN_AWAY = hold::Absent | hold::Order | hold::Attack | hold::WorkButTowing;

struct Candidate {
    bool works = false;
    f64 metres = 0;
    RobotIndex unit;

    auto operator<=>(const Candidate&) const = default;
};

struct TowScratch {
    std::vector<RobotIndex> crew;
    std::vector<Candidate> candidates;
};

bool was_sent_here(const Simulation& sim, RobotIndex unit, const Hopper& hopper) {
    return held_by(sim, unit, hold::Order) && is_within(sim.unit_move_target[unit], hopper.pos, SENT_HERE_M);
}

bool can_push(const Simulation& sim, RobotIndex unit, const Hopper& hopper) {
    Holds mask = recruiter::tow_crew;
    if (!was_sent_here(sim, unit, hopper)) mask |= hold::Order | hold::Selected;
    if (robots_await_orders(sim)) mask |= hold::Work; // nobody would send them back to it
    return is_free(sim, unit, hopper.side, mask);
}

// Who works finishes its errand first.
bool can_come_now(const Simulation& sim, RobotIndex unit) {
    return !held_by(sim, unit, hold::Work) || !held_by(sim, unit, hold::Load | hold::AtPort | hold::Leaving);
}

// The idle first, and of those the nearest.
void find_candidates(const Simulation& sim, const Hopper& hopper, std::vector<Candidate>& candidates) {
    candidates.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        const f64 metres = metres_between(sim.unit_pos[unit], hopper.pos);
        if (metres < RECRUIT_REACH_M && can_push(sim, unit, hopper))
            candidates.push_back({held_by(sim, unit, hold::Work), metres, unit});
    }
    std::ranges::sort(candidates);
}

void collect_crew(Simulation& sim, HopperIndex hopper, std::vector<RobotIndex>& crew) {
    crew.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_tow_hopper[unit] != hopper) continue;
        if (held_by(sim, unit, TAKEN_AWAY))
            sim.unit_tow_hopper[unit] = NO_INDEX;
        else
            crew.push_back(unit);
    }
}

// While there are too few to move the hopper, all go on with their work.
const std::vector<RobotIndex>& muster_crew(Simulation& sim, HopperIndex hopper) {
    auto& [crew, candidates] = sim.scratch.get<TowScratch>();
    collect_crew(sim, hopper, crew);
    if (crew.size() >= CREW_SIZE) return crew;
    find_candidates(sim, sim.hoppers[hopper], candidates);
    if (crew.size() + candidates.size() < CREW_SIZE) {
        release_tow_crew(sim, hopper);
        crew.clear();
        return crew;
    }
    for (const Candidate& candidate : candidates) {
        if (crew.size() >= CREW_SIZE) break;
        if (!can_come_now(sim, candidate.unit)) continue;
        take_over_unit(sim, candidate.unit);
        sim.unit_tow_hopper[candidate.unit] = hopper;
        crew.push_back(candidate.unit);
    }
    return crew;
}

// Sends the crew to an arc behind the hopper, and counts those who are near enough to push.
usize place_crew(Simulation& sim, const std::vector<RobotIndex>& crew, DVec3 hopper, DVec3 pad) {
    const DVec3 behind = -tangent_toward(hopper, pad);
    usize ready = 0;
    for (usize member = 0; member < crew.size(); ++member) {
        const f64 angle = (static_cast<f64>(member) - static_cast<f64>(crew.size() - 1) / 2) * CREW_SPACING_RAD;
        const DVec3 place = normalize(hopper + turned_about(hopper, behind, angle) * angle_of_metres(CREW_RING_M));
        sim.unit_goal[crew[member]] = place;
        sim.has_move[crew[member]] = 1;
        ready += is_within(sim.unit_pos[crew[member]], hopper, AT_HAND_M);
    }
    return ready;
}

void print_crew(const Simulation& sim, const std::vector<RobotIndex>& crew, usize ready, DVec3 hopper, DVec3 pad) {
    std::string distances;
    for (const RobotIndex unit : crew) {
        distances += fmt::format("{}\"{:.1f}/{:.1f}\"", distances.empty() ? "" : ", ",
                                 metres_between(sim.unit_pos[unit], hopper),
                                 metres_between(sim.unit_pos[unit], sim.unit_goal[unit]));
    }
    log::print("TOWDBG tick={} ready={} crew={} d_pad={:.1f} d_units=[{}]", sim.tick, ready, crew.size(),
               distance_m(hopper, pad), distances);
}

void push_toward(Simulation& sim, HopperIndex index, DVec3 pad, f32 dt) {
    Hopper& hopper = sim.hoppers[index];
    const f64 before = distance_m(hopper.pos, pad);
    const f64 step = min(before, TOW_SPEED_M_S * dt);
    hopper.pos = great_circle_step(hopper.pos, tangent_toward(hopper.pos, pad), angle_of_metres(step));
    hopper.heading = tangent_toward(hopper.pos, pad);

    const bool arrived = before - step < ON_PAD_M;
    if (arrived) {
        hopper.pos = pad;
        hopper.state = HopperState::Ready;
        release_tow_crew(sim, index);
        log::info(LOG_TARGET, "ХОППЕР {}: отбуксирован на пад — снова лётный", hopper.side);
    }
    // The hopper's obstacles are rebuilt once for each metre that it is towed.
    if (arrived || std::floor(before - step) != std::floor(before)) refresh_surroundings(sim, hopper.pos);
}

void tow(Simulation& sim, HopperIndex index, f32 dt) {
    const Hopper& hopper = sim.hoppers[index];
    const Building* const pad = nearest_pad(sim.buildings, hopper, TOW_REACH_M);
    if (!pad) return release_tow_crew(sim, index);

    const std::vector<RobotIndex>& crew = muster_crew(sim, index);
    if (crew.empty()) return;
    const usize ready = place_crew(sim, crew, hopper.pos, pad->normal);
    if (sim.config.towdbg && sim.tick % DEBUG_PERIOD_TICKS == 0) print_crew(sim, crew, ready, hopper.pos, pad->normal);
    if (ready >= CREW_SIZE) push_toward(sim, index, pad->normal, dt);
}

// Landed by hand, or robbed of its pad. With too little fuel for any launch it would lie there for ever, or be wrecked
// by whoever takes it up once more. Where no crew can push it to a pad, robots may board it while it still flies by
// hand.
bool is_stranded(const Simulation& sim, const Hopper& hopper) {
    return hopper.state == HopperState::Ready && hopper_range_m(hopper.fuel_kg, 0) < SHORTEST_HOP_M &&
           !is_over_pad(sim.buildings, hopper) &&
           (hopper.fuel_kg <= EMPTY_TANK_KG || nearest_pad(sim.buildings, hopper, TOW_REACH_M));
}

} // namespace

void release_tow_crew(Simulation& sim, HopperIndex hopper) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (sim.unit_tow_hopper[unit] != hopper) continue;
        sim.unit_tow_hopper[unit] = NO_INDEX;
        sim.has_move[unit] = 0;
    }
}

void tow_hoppers(Simulation& sim, f32 dt) {
    for (usize index = 0; index < sim.hoppers.size(); ++index) {
        Hopper& hopper = sim.hoppers[index];
        if (is_stranded(sim, hopper)) hopper.state = HopperState::LandedWild;
        if (hopper.state == HopperState::LandedWild) tow(sim, index, dt);
    }
}

} // namespace vantrel::simulation
