#include "runner/start/world_setup.h"

#include "base/env.h"
#include "runner/start/world_switches.h"
#include "savegame/save_game.h"

namespace vantrel::simulation {

void apply_start_switches(WorldSetup& setup, const std::function<bool(const char*)>& is_set) {
    if (is_set("QORV_MATCH"))
        setup.opponent = Opponent::ColonyMatch;
    else if (is_set("QORV_NOENEMY"))
        setup.opponent = Opponent::None;

    if (is_set("QORV_AIVSAI") || is_set("QORV_AISMOKE")) setup.mode = GameMode::AiVsAi;
    setup.mass_rally = is_set("QORV_BENCH") || is_set("QORV_MAPTEST");
    setup.intro = !is_set("QORV_NOINTRO");
}

WorldSetup setup_from_env(bool repeatable) {
    WorldSetup setup{.params = params_from_env(repeatable), .config = config_from_env()};
    apply_start_switches(setup, env::is_set);
    return setup;
}

void resume_from(WorldSetup& setup, SaveGame save) {
    setup.params.seed = save.origin.seed;
    setup.params.focus = to_unit(save.origin.home);
    setup.params.pack = save.origin.pack_surface;
    setup.params.per_side = 0;
    setup.save = std::make_shared<const SaveGame>(std::move(save));
}

WorldSetup network_setup(u64 match_seed) {
    return {.params = {.seed = match_seed, .per_side = 1}, .network_match = true};
}

} // namespace vantrel::simulation
