#pragma once

#include "base/result.h"
#include "savegame/save_header.h"

#include <filesystem>
#include <span>

// Games that had to make room for another one's autosave. Each lies beside the slots in a file of its own, whose name
// tells a player when it was saved and how long it had been played.
namespace vantrel::savegame {

inline constexpr usize MOST_EARLIER_AUTOSAVES = 20;

// Of more than these, the game that has the most loses its oldest: many saves of one game must not drive out the only
// one of another. A file that the player has given another name is his, and stays.
Status keep_earlier_autosave(const std::filesystem::path& folder, const SaveHeader& header, std::span<const u8> bytes);

} // namespace vantrel::savegame
