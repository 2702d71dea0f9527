#pragma once

#include <filesystem>
#include <optional>

// Where the settings and the saves are kept: the folder that QORV_DATA_DIR names, else the chosen one.
namespace vantrel::data_folder {

// The one beside the program, unless it takes no files or is a temporary one. Then it is the user's own, into which the
// settings and saves are copied when it is begun. A game that was begun there goes on there.
std::filesystem::path choose(const std::filesystem::path& beside, const std::filesystem::path& users);

// Made when it is missing; none when the system does not tell where the program is.
std::optional<std::filesystem::path> path();

// Of files that a game was writing when it was ended.
void remove_leftovers();

void set(std::filesystem::path folder);

// From now on, keeps everything in this folder below the present one, away from the player's own files.
void enter(const std::filesystem::path& subfolder);

} // namespace vantrel::data_folder
