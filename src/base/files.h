#pragma once

#include "base/result.h"
#include "base/types.h"

#include <filesystem>
#include <span>
#include <system_error>
#include <vector>

namespace vantrel::files {

std::filesystem::path path_from_utf8(std::string_view text);
std::string to_utf8(const std::filesystem::path& path);

// Why the system refused, in the same English words on every system.
std::string reason_of(std::error_code failure);

// Reading and writing go on trying for a second while another program holds the file.

// At most `limit` bytes from the start of the file.
Result<std::vector<u8>> read(const std::filesystem::path& path, usize limit = SIZE_MAX);
Result<std::string> read_text(const std::filesystem::path& path);

// With the folders above it; one that is there already is no failure.
Status make_folder(const std::filesystem::path& path);

// All or nothing: a file already there stays whole until the new one is on the disk.
Status write(const std::filesystem::path& path, std::span<const u8> bytes);
// The name under which this process begins to write it.
std::filesystem::path temporary_name(const std::filesystem::path& path);
Status write(const std::filesystem::path& path, std::span<const u8> bytes, const std::filesystem::path& temporary);
Status write_text(const std::filesystem::path& path, std::string_view text);

// Under this name, or with a number behind it where other bytes have that name: "a-2.sav". Gives the path.
Result<std::filesystem::path> write_beside(const std::filesystem::path& path, std::span<const u8> bytes);

// Removes what write() left in a folder when its program was ended in the middle of it.
void remove_leftovers(const std::filesystem::path& folder);

// Renames a file that cannot be used, so that nothing is written over it: "a.sav" becomes "a.unreadable-1.sav".
Result<std::filesystem::path> set_aside(const std::filesystem::path& path);

} // namespace vantrel::files
