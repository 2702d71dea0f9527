#include "app/world/start_save.h"

#include "base/env.h"
#include "base/files.h"
#include "base/log.h"
#include "runner/start/world_setup.h"
#include "savegame/slots.h"

namespace vantrel {
namespace {

void resume_from_slot_or_file(WorldSetup& setup, const std::string& name) {
    const auto slot = text::parse<u64>(name);
    auto save = slot ? savegame::load_slot(*slot) : savegame::load_file(files::path_from_utf8(name));
    if (!save) return log::print("SAVESHOT: сейв «{}» не прочитан: {}", name, to_string(save.error()));
    simulation::resume_from(setup, std::move(*save));
}

void resume_for_gate_view(WorldSetup& setup, u64 slot) {
    auto save = savegame::load_slot(slot);
    if (!save) return log::print("GATEFP: сейв слот {} не прочитан: {}", slot, to_string(save.error()));
    simulation::resume_from(setup, std::move(*save));
}

bool resume_from_slot(WorldSetup& setup, u64 slot) {
    auto save = savegame::load_slot(slot);
    if (!save) {
        log::print("LOADSLOT: сейв слот {} не прочитан: {}", slot, to_string(save.error()));
        return false;
    }
    log::print("LOADSLOT: продолжаем с сейва слота {} (тик {})", slot, save->tick);
    simulation::resume_from(setup, std::move(*save));
    return true;
}

} // namespace

std::optional<u64> resume_from_switches(WorldSetup& setup) {
    if (const auto name = env::get("QORV_SAVESHOT")) resume_from_slot_or_file(setup, *name);
    if (const auto slot = env::get("QORV_GATEFP")) resume_for_gate_view(setup, text::parse<u64>(*slot).value_or(0));
    const u64 slot = env::number<u64>("QORV_LOADSLOT").value_or(savegame::AUTOSAVE_SLOT);
    if (env::is_set("QORV_LOADSLOT") && !resume_from_slot(setup, slot)) return slot;
    return std::nullopt;
}

} // namespace vantrel
