#include "ai_commander/pulse.h"

#include "ai_commander/colony/build_order.h"
#include "ai_commander/colony/manager.h"
#include "ai_commander/colony/upkeep.h"
#include "ai_commander/colony/work_orders.h"
#include "ai_commander/expansion/expand.h"
#include "ai_commander/expansion/expeditions.h"
#include "ai_commander/expansion/hopper_trip.h"
#include "ai_commander/expansion/olympus.h"
#include "ai_commander/war.h"

#include <algorithm>

namespace vantrel::ai_commander {
namespace {

constexpr usize MOST_REFUSED_SPOTS = 256;
constexpr u64 PULSE_LOG_TICKS = 1'800;
constexpr u64 LONGEST_SURVEY_TICKS = 2'700;
constexpr u64 SURVEY_BLOCK_TICKS = 9'000;
constexpr u32 IDLE_FOR_EXTRA_GATHERING = 3;

struct Branch {
    std::string_view label;
    Order (*run)(Decision&);
};

// These come first, and the first with a command ends the decision.
constexpr Branch ERRANDS[] = {
    {"рейс", step_hopper_trip}, {"олимп", step_olympus}, {"прибытия", visit_oldest_expedition}};

constexpr Branch SURVEY = {"survey", survey};
constexpr Branch START_SURVEY = {"survey-старт", start_survey};
constexpr Branch STRIKE = {"удар", strike};
constexpr Branch PROBE = {"разведка недр", probe};
constexpr Branch START_PROBE = {"разведка недр — старт", start_probe};
constexpr Branch DEVELOP = {"развитие", develop};

void watch_construction(Decision& d) {
    auto& pending = d.ai.pending_build;
    const auto site = std::ranges::find_if(d.view.buildings, [&](const AiVisibleBuilding& building) {
        return building.faction == d.view.faction && building.construction;
    });
    if (site == d.view.buildings.end()) {
        pending.reset();
    } else if (!pending || pending->index != site->index || *site->construction > pending->progress + 0.001f) {
        pending = PendingBuild{site->index, d.view.tick, *site->construction};
    }
}

void learn_from_refusal(Decision& d) {
    AiCommander& ai = d.ai;
    const auto& refusal = d.view.build_deny;
    if (!refusal || (ai.deny_seen_tick && *ai.deny_seen_tick >= refusal->tick)) return;
    ai.deny_seen_tick = refusal->tick;
    if (const auto spot = std::exchange(ai.last_placement, std::nullopt)) {
        if (ai.refused_spots.size() >= MOST_REFUSED_SPOTS) {
            ai.refused_spots.erase(ai.refused_spots.begin());
        }
        ai.refused_spots.push_back(*spot);
    }
    if (ai.colony_cursor < ai.colonies.size()) {
        count_up(ai.colonies[ai.colony_cursor].failures);
        count_up(ai.colonies[ai.colony_cursor].refusals);
    }
    d.note("ИИ: меняю площадку после отказа стройки «{}» на тике {}", refusal->reason, refusal->tick);
}

void note_pulse(Decision& d) {
    constexpr std::string_view MISSION_STATES[] = {"Idle", "InFlight", "Done"};
    AiCommander& ai = d.ai;
    if (!take_turn(ai.pulse_log_tick, d.view, PULSE_LOG_TICKS)) return;
    d.note("ИИ-{}: пульс — ветка={}, attention={}, колоний {}, экспедиций {}, survey={}, "
           "ударная_группа={}, рейс_хоппера={}, олимп={}, война={}",
           d.view.faction, ai.branch_label, attention_text(ai), ai.colonies.size(), ai.expeditions.size(),
           ai.survey_target.has_value(), ai.strike_group.size(), ai.hopper_trip.has_value(),
           MISSION_STATES[static_cast<usize>(ai.olympus)], d.view.war_mode);
}

// Judged from memory, because the camera may be elsewhere.
bool has_something_to_build(const Decision& d, DVec3 centre) {
    const auto belongs = [&](const auto& seen) {
        return seen && seen->thing.faction == d.view.faction &&
               no_farther_than(seen->thing.normal, centre, COLONY_RADIUS_M);
    };
    std::vector<AiVisibleBuilding> buildings;
    for (const auto& seen : d.ai.memory.buildings) {
        if (belongs(seen)) buildings.push_back(seen->thing);
    }
    const auto workforce = std::ranges::count_if(
        d.ai.memory.units, [&](const auto& seen) { return belongs(seen) && roles::WORKFORCE.has(seen->thing.role); });
    return build_order_sequence(buildings, static_cast<u32>(workforce), 0).has_value();
}

bool colonies_need_attention(const Decision& d) {
    const AiCommander& ai = d.ai;
    if (ai.colonies.empty() || ai.pending_build || !ai.expeditions.empty() || ai.phase == AiPhase::Expansion) {
        return true;
    }
    const DVec3 centre = served_colony(d.ai).centre;
    return count_near(d, centre, roles::FREE) > 0 || has_something_to_build(d, centre);
}

// A side that is ready for war puts its surveys before its colonies, but not for ever.
std::optional<Branch> urgent_survey(Decision& d, bool busy) {
    AiCommander& ai = d.ai;
    const u64 tick = d.view.tick;
    if (tick < ai.survey_block_tick) {
        return ai.survey_target && !busy ? std::optional(SURVEY) : std::nullopt;
    }
    if (ai.survey_target) {
        if (ai.survey_started_tick == 0) ai.survey_started_tick = tick;
        if (ticks_since(ai.survey_started_tick, d.view) <= LONGEST_SURVEY_TICKS) return SURVEY;
        ai.survey_target.reset();
        ai.survey_started_tick = 0;
        ai.survey_block_tick = tick + SURVEY_BLOCK_TICKS;
    }
    return scouting_due(d) ? std::optional(START_SURVEY) : std::nullopt;
}

Branch choose_branch(Decision& d) {
    AiCommander& ai = d.ai;
    const bool busy = colonies_need_attention(d);
    if (!ai.survey_target) ai.survey_started_tick = 0;

    if (ready_for_war(d)) {
        if (const auto branch = urgent_survey(d, busy)) return *branch;
    } else if (ai.survey_target && !busy) {
        return SURVEY;
    } else if (strike_due(d)) {
        return STRIKE;
    }
    if (ai.prospect_target) return PROBE;
    if (prospecting_due(d)) return START_PROBE;
    return !busy && scouting_due(d) ? START_SURVEY : DEVELOP;
}

Order run_errand(Decision& d) {
    for (const Branch& errand : ERRANDS) {
        if (Order order = errand.run(d)) {
            d.ai.branch_label = errand.label;
            return order;
        }
    }
    return {};
}

Order run_branch(Decision& d) {
    const Branch branch = choose_branch(d);
    d.ai.branch_label = branch.label;
    return branch.run(d);
}

Order employ_idle(Decision& d) {
    if (d.ai.colony_cursor >= d.ai.colonies.size()) return {};
    if (idle_in_view(d.view) < IDLE_FOR_EXTRA_GATHERING) return {};
    return gather_order(d, served_colony(d.ai).centre);
}

} // namespace

std::vector<WorldCommand> pulse(AiCommander& ai, const AiWorldView& view, const SpecTable& specs,
                                const SimConfig& config) {
    Decision d{ai, view, specs, config};
    ai.next_decision_tick = view.tick + 8 + next_u32(ai.rng) % 5;
    remember(ai.memory, view);
    watch_construction(d);
    learn_from_refusal(d);
    note_pulse(d);

    Order errand = run_errand(d);
    Order order = errand ? errand : run_branch(d);

    std::vector<WorldCommand> commands = upkeep(d);
    std::ranges::move(d.queued_commands, std::back_inserter(commands));
    if (order) commands.push_back(std::move(*order));
    if (Order extra = errand ? Order{} : employ_idle(d)) commands.push_back(std::move(*extra));
    return commands;
}

} // namespace vantrel::ai_commander
