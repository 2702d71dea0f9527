#include "saves.h"

#include "base/files.h"
#include "savegame/format.h"
#include "savegame/slots.h"
#include "savegame/world/payload.h"

namespace vantrel {
namespace {

constexpr f64 CAMERA_ALTITUDE_M = 400;

DVec3 home_of_side_0(const SaveGame& save) {
    for (const SavedBuilding& building : save.buildings)
        if (building.side == 0 && building.kind == index_of(BuildingKind::MainBase)) return building.pos;
    for (const SavedUnit& unit : save.units)
        if (unit.side == 0) return unit.pos;
    return save.origin.home;
}

} // namespace

Status load_if_asked(RunOptions& options) {
    if (options.load_file.empty()) return Ok{};
    auto save = savegame::load_file(files::path_from_utf8(options.load_file));
    if (!save) return with_context("--load", save.error());
    options.setup.mode = save->ai_commanders[0] ? GameMode::AiVsAi : GameMode::Ordinary;
    simulation::resume_from(options.setup, std::move(*save));
    return Ok{};
}

void pass_through_save(Replay& replay, const WorldSetup& setup) {
    WorldSetup resumed = setup;
    auto save = savegame::decode_save(savegame::encode_save(simulation::to_save_game(replay.sim)));
    simulation::resume_from(resumed, std::move(*save));
    replay.sim = simulation::start_world(resumed, replay.sim.terrain).sim;
}

Status save_if_asked(const RunOptions& options, const Simulation& sim) {
    if (options.save_file.empty()) return Ok{};
    SaveGame save = simulation::to_save_game(sim);
    save.name = "simulate";
    save.saved_at = savegame::seconds_since_1970();
    save.camera = {home_of_side_0(save), CAMERA_ALTITUDE_M};
    return files::write(files::path_from_utf8(options.save_file), savegame::encode_save(save));
}

} // namespace vantrel
