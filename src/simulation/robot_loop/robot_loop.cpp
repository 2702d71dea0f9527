// The robot loop. Its outcome is that of all turns taken in order, later robots seeing where earlier ones have gone.
// Most turns do not depend on that order, so a crowd takes those side by side and leaves only the rest in order.
#include "simulation/robot_loop/robot_loop.h"

#include "simulation/movement/neighbours.h"
#include "simulation/movement/robot_loops.h"
#include "simulation/robot_loop/turn.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr usize TURNS_PER_CHUNK = 64;
constexpr usize FEWEST_TURNS_WORTH_A_ROUND = 256;

struct LoopScratch {
    std::vector<Turn> turns;
    std::vector<TurnProgress> progress;
    std::vector<u32> waiting;           // ascending
    std::vector<u8> finished;           // in this round, for each of the waiting
    std::vector<TickCounters> counters; // one for each chunk
};

// Calls visit(index, counters) for every index below `count`.
template <class Visit>
void side_by_side(Simulation& sim, LoopScratch& loop, usize count, const Visit& visit) {
    loop.counters.assign(count / TURNS_PER_CHUNK + 1, {});
    parallel_for(count, TURNS_PER_CHUNK, [&](usize begin, usize end) {
        TickCounters counters;
        for (usize index = begin; index < end; ++index) visit(static_cast<u32>(index), counters);
        loop.counters[begin / TURNS_PER_CHUNK] = counters;
    });
    for (const TickCounters& counters : loop.counters) sim.counters += counters;
}

TurnProgress progress_of(const Simulation& sim, u32 unit, const Turn& turn) {
    if (turn.stage == Turn::Stage::Done)
        return {true, chord_squared(sim.unit_pos[unit], sim.unit_prev_pos[unit]) < square(SHORT_STEP)};
    const bool may_be_pushed = !sim.unit_open_ground[unit].untouched(sim.unit_pos[unit]);
    return {false, turn.stage != Turn::Stage::Drive && turn.step < SHORT_STEP && !may_be_pushed};
}

void take_turns_in_order(Simulation& sim, LoopScratch& loop, const TurnRules& rules) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        Turn turn;
        advance(sim, unit, turn, rules, sim.counters);
        loop.progress[unit] = progress_of(sim, unit, turn);
    }
}

void begin_turns(Simulation& sim, LoopScratch& loop, const TurnRules& rules) {
    if (sim.at_war) sort_grids_by_side(sim);
    loop.turns.resize(unit_count(sim));
    side_by_side(sim, loop, unit_count(sim), [&](u32 unit, TickCounters& counters) {
        Turn turn;
        advance(sim, unit, turn, rules, counters);
        loop.progress[unit] = progress_of(sim, unit, turn);
        if (!loop.progress[unit].done) loop.turns[unit] = turn;
    });
    list_robots(sim, loop.waiting, [&](u32 unit) { return !loop.progress[unit].done; });
}

// Who is done shows only after the round, so that no thread reads a position that another one writes.
// Returns how many turns it ended.
usize look_ahead_once(Simulation& sim, LoopScratch& loop, const TurnRules& rules) {
    loop.finished.resize(loop.waiting.size());
    side_by_side(sim, loop, loop.waiting.size(), [&](u32 place, TickCounters& counters) {
        Turn& turn = loop.turns[loop.waiting[place]];
        if (turn.stage == Turn::Stage::LookAhead) advance(sim, loop.waiting[place], turn, rules, counters);
        loop.finished[place] = turn.stage == Turn::Stage::Done;
    });
    for (usize place = 0; place < loop.waiting.size(); ++place)
        loop.progress[loop.waiting[place]].done = loop.finished[place];
    return std::erase_if(loop.waiting, [&](u32 unit) { return loop.progress[unit].done; });
}

void finish_turns_in_order(Simulation& sim, LoopScratch& loop, const TurnRules& rules) {
    for (const u32 unit : loop.waiting) {
        advance(sim, unit, loop.turns[unit], rules, sim.counters);
        loop.progress[unit].done = true;
    }
}

} // namespace

void prepare_robot_loop(Simulation& sim) {
    std::ranges::copy(sim.unit_pos, sim.unit_prev_pos.begin());
    std::ranges::fill(sim.unit_damage_taken, 0.0f);
    sim.building_damage_taken.assign(sim.buildings.size(), 0.0f);
}

void run_robot_loop(Simulation& sim, f32 dt) {
    LoopScratch& loop = sim.scratch.get<LoopScratch>();
    loop.progress.assign(unit_count(sim), {});
    const ContactGrid& contacts = refresh_contacts(sim).contacts;
    if (sim.at_war) refresh_presence(sim);
    const TurnLimit turning(min(TURN_RATE * dt, 1.0));
    const auto with = [&](Access access) { return TurnRules{dt, turning, contacts, loop.progress, access}; };

    // The move statistics are one record for all robots.
    if (!shares_loops(sim) || sim.config.movedbg) return take_turns_in_order(sim, loop, with(Access::Everything));

    begin_turns(sim, loop, with(Access::Nothing));
    while (look_ahead_once(sim, loop, with(Access::Positions)) >= FEWEST_TURNS_WORTH_A_ROUND) {
    }
    finish_turns_in_order(sim, loop, with(Access::Everything));
}

} // namespace vantrel::simulation
