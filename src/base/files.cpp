#include "base/files.h"

#include "base/scalar.h"
#include "base/text.h"
#include "platform/platform.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <fmt/format.h>
#include <fstream>
#include <thread>

namespace vantrel::files {
namespace {

namespace fs = std::filesystem;

constexpr std::string_view TEMPORARY = ".tmp";

std::error_code try_for_a_second(const auto& attempt) {
    std::error_code failure = attempt();
    for (int more = 20; more > 0 && failure && platform::may_pass(failure); --more) {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        failure = attempt();
    }
    return failure;
}

std::error_code move_file(const fs::path& from, const fs::path& to) {
    std::error_code failure;
    fs::rename(from, to, failure);
    return failure;
}

// The process that gave this temporary name.
std::optional<u32> writer_of(const fs::path& path) {
    const std::string stem = to_utf8(path.stem());
    const usize mark = stem.rfind('~');
    if (path.extension() != TEMPORARY || mark == stem.npos || mark == 0) return std::nullopt;
    return text::parse<u32>(std::string_view(stem).substr(mark + 1));
}

} // namespace

fs::path path_from_utf8(std::string_view text) { return platform::path_from_utf8(text); }
std::string to_utf8(const fs::path& path) { return platform::to_utf8(path); }

// On Windows a code of the system's own has a message in the user's language and in a local encoding.
std::string reason_of(std::error_code failure) { return failure.default_error_condition().message(); }

Result<std::vector<u8>> read(const fs::path& path, usize limit) {
    std::error_code failure;
    const usize size = fs::file_size(path, failure);
    if (failure) return Error{"cannot read " + to_utf8(path), reason_of(failure)};
    std::vector<u8> bytes(min(size, limit));
    bool whole = false;
    failure = try_for_a_second([&]() -> std::error_code {
        errno = 0;
        std::ifstream file(path, std::ios::binary);
        whole = bool(file.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size())));
        return {whole ? 0 : errno, std::generic_category()};
    });
    if (!whole) return Error{"cannot read " + to_utf8(path), failure ? reason_of(failure) : ""};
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

Status write(const fs::path& path, std::span<const u8> bytes) { return write(path, bytes, temporary_name(path)); }

fs::path temporary_name(const fs::path& path) {
    return fs::path(path) += fmt::format("~{}{}", platform::process_id(), TEMPORARY);
}

Status write(const fs::path& path, std::span<const u8> bytes, const fs::path& temporary) {
    std::error_code failure = try_for_a_second([&] { return platform::write_to_disk(temporary, bytes); });
    if (!failure) failure = try_for_a_second([&] { return move_file(temporary, path); });
    if (!failure) return Ok{};
    std::error_code ignored;
    fs::remove(temporary, ignored);
    return Error{"cannot write " + to_utf8(path), reason_of(failure)};
}

Status write_text(const fs::path& path, std::string_view text) {
    return write(path, {reinterpret_cast<const u8*>(text.data()), text.size()});
}

Result<fs::path> write_beside(const fs::path& path, std::span<const u8> bytes) {
    fs::path free = path;
    std::error_code missing;
    for (u32 number = 2; fs::exists(free, missing); ++number) {
        if (const auto there = read(free); there && std::ranges::equal(*there, bytes)) return free;
        free = path.parent_path() / path.stem();
        free += fmt::format("-{}", number);
        free += path.extension();
    }
    if (const Status written = write(free, bytes); !written) return written.error();
    return free;
}

void remove_leftovers(const fs::path& folder) {
    std::error_code failure, ignored;
    std::vector<fs::path> leftovers;
    for (fs::directory_iterator next(folder, failure), end; !failure && next != end; next.increment(failure))
        if (const auto writer = writer_of(next->path()); writer && !platform::is_running(*writer))
            leftovers.push_back(next->path());
    for (const fs::path& path : leftovers) fs::remove(path, ignored);
}

Result<fs::path> set_aside(const fs::path& path) {
    std::error_code ignored;
    fs::path aside;
    for (u32 number = 1; aside.empty() || fs::exists(aside, ignored); ++number)
        aside = fs::path(path).replace_extension(fmt::format("unreadable-{}{}", number, to_utf8(path.extension())));
    const std::error_code failure = try_for_a_second([&] { return move_file(path, aside); });
    if (failure) return Error{"cannot rename " + to_utf8(path), reason_of(failure)};
    return aside;
}

} // namespace vantrel::files
