#include "base/files.h"

#include "base/scalar.h"
#include "platform/platform.h"

#include <cerrno>
#include <fstream>

namespace vantrel::files {

namespace fs = std::filesystem;

fs::path path_from_utf8(std::string_view text) { return std::u8string(text.begin(), text.end()); }

std::string to_utf8(const fs::path& path) {
    const std::u8string text = path.u8string();
    return {text.begin(), text.end()};
}

// On Windows a code of the system's own has a message in the user's language and in a local encoding.
std::string reason_of(std::error_code failure) { return failure.default_error_condition().message(); }

Result<std::vector<u8>> read(const fs::path& path, usize limit) {
    std::error_code failure;
    const usize size = fs::file_size(path, failure);
    if (failure) return Error{"cannot read " + to_utf8(path), reason_of(failure)};
    std::vector<u8> bytes(min(size, limit));
    errno = 0;
    std::ifstream file(path, std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size())))
        return Error{"cannot read " + to_utf8(path), errno ? std::generic_category().message(errno) : ""};
    return bytes;
}

Result<std::string> read_text(const fs::path& path) {
    const auto bytes = read(path);
    if (!bytes) return bytes.error();
    return std::string(bytes->begin(), bytes->end());
}

Status make_folder(const fs::path& path) {
    std::error_code failure;
    if (!path.empty()) fs::create_directories(path, failure);
    if (failure) return Error{"cannot make the folder " + to_utf8(path), reason_of(failure)};
    return Ok{};
}

Status write(const fs::path& path, std::span<const u8> bytes) { return write(path, bytes, fs::path(path) += ".tmp"); }

Status write(const fs::path& path, std::span<const u8> bytes, const fs::path& temporary) {
    std::error_code failure = platform::write_to_disk(temporary, bytes);
    if (!failure) fs::rename(temporary, path, failure);
    if (!failure) return Ok{};
    std::error_code ignored;
    fs::remove(temporary, ignored);
    return Error{"cannot write " + to_utf8(path), reason_of(failure)};
}

Status write_text(const fs::path& path, std::string_view text) {
    return write(path, {reinterpret_cast<const u8*>(text.data()), text.size()});
}

} // namespace vantrel::files
