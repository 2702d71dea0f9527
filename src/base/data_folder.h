#pragma once

#include <filesystem>
#include <optional>

// Where the settings and the saves are kept: the folder that QORV_DATA_DIR names, else the one that holds the program.
namespace vantrel::data_folder {

// Made when it is missing; none when the system does not tell where the program is.
std::optional<std::filesystem::path> path();

// Of files that a game was writing when it was ended.
void remove_leftovers();

void set(std::filesystem::path folder);

// From now on, keeps everything in this folder below the present one, away from the player's own files.
void enter(const std::filesystem::path& subfolder);

} // namespace vantrel::data_folder
