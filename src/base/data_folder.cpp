#include "base/data_folder.h"

#include "base/env.h"
#include "base/files.h"
#include "platform/platform.h"

#include <fstream>
#include <mutex>
#include <vector>

namespace vantrel::data_folder {
namespace {

namespace fs = std::filesystem;

constexpr const char* SETTINGS = "settings.json";
constexpr const char* SAVES = "saves";

bool is_there(const fs::path& path) {
    std::error_code missing;
    return fs::exists(path, missing);
}

// An archive that is opened without being unpacked puts the program into such a folder.
bool is_emptied_now_and_then(fs::path folder) {
    std::error_code failure;
    // Windows ends it with a separator, with which nothing is equivalent to it.
    const fs::path temporary = (fs::temp_directory_path(failure) / "any").parent_path();
    for (; !failure && folder.has_relative_path(); folder = folder.parent_path())
        if (fs::equivalent(folder, temporary, failure)) return true;
    return false;
}

bool takes_files(const fs::path& folder) {
    const fs::path trial = files::temporary_name(folder / "trial");
    const bool written = bool(std::ofstream(trial) << "trial" << std::flush);
    std::error_code ignored;
    fs::remove(trial, ignored);
    return written;
}

// Under another name until all is there, so that it happens once and whole. What cannot be read stays behind.
bool copy_data(const fs::path& from, const fs::path& to) {
    std::vector<fs::path> kept{SETTINGS};
    std::error_code failure, ignored;
    for (fs::directory_iterator next(from / SAVES, failure), end; !failure && next != end; next.increment(failure))
        kept.push_back(SAVES / next->path().filename());
    const fs::path draft = files::temporary_name(to);
    bool whole = bool(files::make_folder(draft / SAVES));
    for (const fs::path& file : kept)
        if (fs::is_regular_file(from / file, ignored))
            if (const auto bytes = files::read(from / file)) whole = whole && files::write(draft / file, *bytes);
    if (whole) fs::rename(draft, to, failure);
    fs::remove_all(draft, ignored);
    return whole && !failure;
}

fs::path folder_at_start() {
    const std::string named = env::get("QORV_DATA_DIR").value_or("");
    return named.empty() ? choose(platform::program_path().parent_path(), platform::user_data_folder())
                         : files::path_from_utf8(named);
}

std::mutex mutex; // saves are written by a thread of their own
std::optional<fs::path> chosen;

fs::path& current() {
    if (!chosen) chosen = folder_at_start();
    return *chosen;
}

} // namespace

fs::path choose(const fs::path& beside, const fs::path& users) {
    const bool lasts = !beside.empty() && !is_emptied_now_and_then(beside) && takes_files(beside);
    const bool holds_data = is_there(beside / SETTINGS) || is_there(beside / SAVES), goes_on = is_there(users);
    if (users.empty() || (lasts && (holds_data || !goes_on))) return beside;
    // Should that fail, the game can still be played where it lies, and the next start tries again.
    return !holds_data || goes_on || copy_data(beside, users) ? users : beside;
}

std::optional<fs::path> path() {
    const std::lock_guard lock(mutex);
    if (current().empty()) return std::nullopt;
    std::error_code reported_by_the_write;
    fs::create_directories(current(), reported_by_the_write);
    return current();
}

void remove_leftovers() {
    const auto folder = path();
    if (!folder) return;
    for (const char* subfolder : {"", SAVES, "export", "screenshots"}) files::remove_leftovers(*folder / subfolder);
}

void set(fs::path folder) {
    const std::lock_guard lock(mutex);
    chosen = std::move(folder);
}

void enter(const fs::path& subfolder) {
    const std::lock_guard lock(mutex);
    if (!current().empty()) current() /= subfolder;
}

} // namespace vantrel::data_folder
