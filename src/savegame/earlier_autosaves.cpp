#include "savegame/earlier_autosaves.h"

#include "base/files.h"
#include "base/log.h"
#include "platform/platform.h"
#include "savegame/format.h"
#include "vocabulary/constants.h"

#include <algorithm>
#include <chrono>
#include <fmt/format.h>

namespace vantrel::savegame {
namespace {

namespace fs = std::filesystem;

// By the player's clock. In the order of their names, the files are in that of their dates.
std::string name_of(const SaveHeader& header) {
    using namespace std::chrono;
    const seconds saved_at{i64(header.saved_at + u64(platform::clock_offset_s(i64(header.saved_at))))};
    const year_month_day date{floor<days>(sys_seconds{saved_at})};
    return fmt::format("autosave_{:04}-{:02}-{:02}_{:02}-{:02}_{}min.sav", int{date.year()}, unsigned{date.month()},
                       unsigned{date.day()}, saved_at.count() / 3600 % 24, saved_at.count() / 60 % 60,
                       header.tick / TICKS_PER_MINUTE);
}

bool has_such_a_name(const fs::path& path) {
    std::string shape; // with one 0 for each number
    for (const char c : files::to_utf8(path.filename())) {
        const bool is_digit = c >= '0' && c <= '9';
        if (!is_digit || !shape.ends_with('0')) shape += is_digit ? '0' : c;
    }
    return shape == "autosave_0-0-0_0-0_0min.sav" || shape == "autosave_0-0-0_0-0_0min-0.sav";
}

struct Earlier {
    fs::path path;
    std::optional<u64> seed; // none for a file that cannot be read
};

std::vector<Earlier> oldest_first(const fs::path& folder) {
    std::vector<Earlier> files;
    std::error_code failure;
    for (fs::directory_iterator next(folder, failure), end; !failure && next != end; next.increment(failure)) {
        if (!has_such_a_name(next->path())) continue;
        const auto start = files::read(next->path(), MAX_HEADER_BYTES);
        files.push_back({next->path(), start ? read_seed(*start) : std::nullopt});
    }
    std::ranges::sort(files, {}, &Earlier::path);
    return files;
}

void make_room(const fs::path& folder, const fs::path& just_written) {
    std::vector<Earlier> files = oldest_first(folder);
    while (files.size() > MOST_EARLIER_AUTOSAVES) {
        const auto goes = std::ranges::max_element(files, {}, [&](const Earlier& file) {
            return file.path == just_written ? 0 : std::ranges::count(files, file.seed, &Earlier::seed);
        });
        std::error_code ignored;
        fs::remove(goes->path, ignored);
        files.erase(goes);
    }
}

} // namespace

Status keep_earlier_autosave(const fs::path& folder, const SaveHeader& header, std::span<const u8> bytes) {
    const auto kept = files::write_beside(folder / name_of(header), bytes);
    if (!kept) return kept.error();
    log::info("qorv::savegame", "прежнее автосохранение отложено: {}", files::to_utf8(*kept));
    make_room(folder, *kept);
    return Ok{};
}

} // namespace vantrel::savegame
