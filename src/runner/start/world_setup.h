#pragma once

#include "planet/world_params.h"
#include "vocabulary/config.h"

#include <functional>
#include <memory>

namespace vantrel {

struct SaveGame;

enum class GameMode : u8 { Ordinary, AiVsAi, LlmVsAi, PlayerVsLlm, LlmVsLlm };

// Who meets the single robot of an ordinary start. Two armies (`per_side` above 0) are each other's opponents.
enum class Opponent : u8 {
    None,
    ByGameMode,
    ScriptedBase,
    ColonyMatch, // one robot of side 1 in a symmetric match
};

// Everything that decides how a world begins.
struct WorldSetup {
    WorldParams params;
    SimConfig config;
    GameMode mode = GameMode::Ordinary;
    Opponent opponent = Opponent::ByGameMode;
    bool intro = true;       // in an ordinary game both sides come down from orbit
    bool mass_rally = false; // side 0 charges at side 1 from the first tick
    bool network_match = false;
    std::shared_ptr<const SaveGame> save; // see resume_from
};

namespace simulation {

// Sets what follows from the switches that are merely set or not, such as QORV_NOENEMY.
void apply_start_switches(WorldSetup& setup, const std::function<bool(const char*)>& is_set);

// A local game under all the QORV_ switches of the environment. A repeatable one, as for a screenshot, never draws
// its seed from the clock.
WorldSetup setup_from_env(bool repeatable);

// The world will be built on the save's ground and go on where the save was made.
void resume_from(WorldSetup& setup, SaveGame save);

// Nothing but the seed enters, so that both machines build the same world.
WorldSetup network_setup(u64 match_seed);

} // namespace simulation
} // namespace vantrel
