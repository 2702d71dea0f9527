#pragma once

#include "savegame/save_header.h"

#include <filesystem>
#include <span>
#include <vector>

// Saves leave and enter the game as plain files. What comes in is decoded in full before a slot is touched.
namespace vantrel::savegame {

inline constexpr usize MAX_IMPORT_BYTES = 64 << 20;
inline constexpr const char* TOO_LARGE_TO_IMPORT = "файл слишком большой (> 64 МБ)";

struct Exported {
    usize count = 0;
    std::filesystem::path folder;
    usize missing = 0; // saves that could not be read or written
    Error why_missing; // the first of them
};

// Every slot that holds a file. It fails only when none was written.
Result<Exported> export_all();

SaveOutcome import_bytes(u64 slot, std::span<const u8> bytes);
SaveOutcome import_file(u64 slot, const std::filesystem::path& path);

struct BrowseEntry {
    std::string name;
    std::filesystem::path path;
    bool is_dir = false;
};

// Folders first, then saves; nothing for a folder that cannot be read.
std::vector<BrowseEntry> list_dir(const std::filesystem::path& folder);

// The places where the search for a file begins.
std::vector<BrowseEntry> browse_roots(const std::optional<std::string>& home_folder);

} // namespace vantrel::savegame
