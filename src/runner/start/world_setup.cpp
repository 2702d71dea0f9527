#include "runner/start/world_setup.h"

#include "base/env.h"
#include "savegame/save_game.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr const char* WITHOUT_OPPONENT[] = {"QORV_NOENEMY",  "QORV_BUSTEST",      "QORV_HQPERF",
                                            "QORV_CEXDEMO",  "QORV_WORKSHOPTEST", "QORV_GATESTAND",
                                            "QORV_SAVETEST", "QORV_BUILDPADTEST", "QORV_FUELTEST"};
constexpr const char* WITH_SCRIPTED_BASE[] = {"QORV_PERFTEST", "QORV_MARCHTEST", "QORV_LASERDEMO"};
constexpr const char* WITHOUT_INTRO[] = {"QORV_FPTEST",       "QORV_HOPDEMO", "QORV_HOPFP",     "QORV_ISRUTEST",
                                         "QORV_LLMHOPTEST",   "QORV_LLMTEST", "QORV_BARSTEST",  "QORV_SHADOWZOOM",
                                         "QORV_SHADOWSTRESS", "QORV_PANTEST", "QORV_F12TEST",   "QORV_SCALECMP",
                                         "QORV_BUILDDEMO",    "QORV_GATEFP",  "QORV_PORTWATCH", "QORV_FACTORYUI"};

} // namespace

void apply_start_switches(WorldSetup& setup, const std::function<bool(const char*)>& is_set, bool screenshot_pending) {
    if (is_set("QORV_MATCH"))
        setup.opponent = Opponent::ColonyMatch;
    else if (std::ranges::any_of(WITHOUT_OPPONENT, is_set))
        setup.opponent = Opponent::None;
    else if (std::ranges::any_of(WITH_SCRIPTED_BASE, is_set))
        setup.opponent = Opponent::ScriptedBase;

    if (is_set("QORV_AIVSAI") || is_set("QORV_AISMOKE")) setup.mode = GameMode::AiVsAi;
    setup.mass_rally = is_set("QORV_BENCH") || is_set("QORV_MAPTEST");
    setup.intro = !is_set("QORV_NOINTRO") &&
                  (is_set("QORV_INTRO") || screenshot_pending || std::ranges::none_of(WITHOUT_INTRO, is_set));
}

WorldSetup setup_from_env(bool repeatable, bool screenshot_pending) {
    WorldSetup setup{.config = config_from_env()};
    setup.params.apply_env(repeatable);
    apply_start_switches(setup, env::is_set, screenshot_pending);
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
