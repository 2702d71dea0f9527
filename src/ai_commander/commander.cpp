#include "ai_commander/commander.h"

#include "ai_commander/geometry.h"

#include <algorithm>
#include <cmath>

namespace vantrel::ai_commander {
namespace {

constexpr u64 SIDE_SEED_KEYS[] = {0x3ff764597bfd347b, 0x3ff7645921a76e21};

AiColony restored(const AiColony& saved) {
    return {.centre = to_unit(saved.centre),
            .deposit_centre = to_unit(saved.deposit_centre),
            .founded_tick = saved.founded_tick,
            .given_up = saved.given_up};
}

} // namespace

AiCommander create(u64 world_seed, Side side) {
    AiCommander ai;
    ai.rng = Pcg{world_seed ^ SIDE_SEED_KEYS[side]};
    ai.war_threshold = 1.15f + 0.5f * next_fraction(ai.rng);
    ai.strike_all = (next_u32(ai.rng) & 1) == 0;
    return ai;
}

DVec3 scatter_home(AiCommander& ai, DVec3 centre) {
    ai.start_point = centre;
    set_home(ai, random_point(ai.rng, centre, 4'500, 7'000));
    return ai.home;
}

void set_home(AiCommander& ai, DVec3 site) { ai.home = ai.home_copy = normalize(site); }

bool is_sound(const SavedCommander& saved) {
    const auto placed = [](const AiColony& colony) {
        return is_direction(colony.centre) && is_direction(colony.deposit_centre);
    };
    return is_direction(saved.home) && is_direction(saved.start_point) && is_direction(saved.home_copy) &&
           std::isfinite(saved.war_threshold) && std::ranges::all_of(saved.colonies, placed);
}

AiCommander restore(SavedCommander saved, u64 tick) {
    AiCommander ai;
    static_cast<SavedCommander&>(ai) = std::move(saved);
    for (DVec3* point : {&ai.home, &ai.start_point, &ai.home_copy}) *point = to_unit(*point);
    for (AiColony& colony : ai.colonies) colony = restored(colony);

    const auto colonies = static_cast<u32>(ai.colonies.size());
    ai.colony_cursor = colonies == 0 ? 0 : min(ai.colony_cursor, colonies - 1);
    ai.phase = colonies == 0 ? AiPhase::Start : AiPhase::Colony;
    ai.next_decision_tick = tick + 60;
    ai.camera_cooldown_tick = tick;
    ai.recall_tick = tick + 600;
    ai.scout_tick = tick + 900;
    ai.assess_tick = tick + 1'200;
    return ai;
}

} // namespace vantrel::ai_commander
