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

// At most `limit` bytes from the start of the file.
Result<std::vector<u8>> read(const std::filesystem::path& path, usize limit = SIZE_MAX);
Result<std::string> read_text(const std::filesystem::path& path);

// With the folders above it; one that is there already is no failure.
Status make_folder(const std::filesystem::path& path);

// All or nothing: a file already there stays whole until the new one is on the disk.
Status write(const std::filesystem::path& path, std::span<const u8> bytes);
Status write(const std::filesystem::path& path, std::span<const u8> bytes, const std::filesystem::path& temporary);
Status write_text(const std::filesystem::path& path, std::string_view text);

} // namespace vantrel::files
