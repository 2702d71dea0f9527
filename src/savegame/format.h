#pragma once

#include "savegame/save_game.h"

#include <span>

namespace vantrel::savegame {

inline constexpr usize MAX_HEADER_BYTES = 4132; // with the seed behind it

// Always the newest version. A name that is too long is cut.
std::vector<u8> encode_save(const SaveGame& save);

// Any of the twelve versions; none for a file that is damaged.
std::optional<SaveGame> decode_save(std::span<const u8> bytes);

// The beginning of the file is enough.
std::optional<SaveHeader> read_header(std::span<const u8> bytes);
// All saves of one game have the same.
std::optional<u64> read_seed(std::span<const u8> bytes);

} // namespace vantrel::savegame
