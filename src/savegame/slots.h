#pragma once

#include "base/result.h"
#include "savegame/save_game.h"

#include <filesystem>

// Slots count from 0 here and from 1 on the screen. Nothing is cached.
namespace vantrel::savegame {

inline constexpr u64 SLOT_COUNT = 10;
inline constexpr u64 AUTOSAVE_SLOT = 9;

// Made when it is missing; none without a data folder.
std::optional<std::filesystem::path> saves_dir();
std::string saves_dir_label();
std::filesystem::path slot_path(const std::filesystem::path& folder, u64 slot);
std::optional<std::filesystem::path> find_slot_file(u64 slot);

// Writes only what can be read back. The file that was in the slot stays beside it under another name, unless it is the
// autosave that this game may write over: the one that it wrote itself or was loaded from.
SaveOutcome write_slot(u64 slot, const SaveGame& save, const std::optional<SaveHeader>& own_autosave = {});
// Among the earlier autosaves, so that the one in the slot stays there.
SaveOutcome write_beside_slots(const SaveGame& save);
Result<SaveGame> load_slot(u64 slot);
Result<SaveGame> load_file(const std::filesystem::path& path);
std::optional<SaveHeader> read_slot_header(u64 slot);

std::array<std::optional<SaveHeader>, SLOT_COUNT> list_slots();

// An empty one, or else the first whose file cannot be read: writing there keeps that file. When all others are taken
// it is the autosave's, whose game is kept too.
u64 slot_for_import();

u64 seconds_since_1970();

// The name of a save that was given none.
std::string slot_label(u64 tick, u64 saved_at = seconds_since_1970());

} // namespace vantrel::savegame
