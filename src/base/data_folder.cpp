#include "base/data_folder.h"

#include "base/env.h"
#include "base/files.h"
#include "platform/platform.h"

#include <mutex>

namespace vantrel::data_folder {
namespace {

namespace fs = std::filesystem;

fs::path folder_at_start() {
    const std::string named = env::get("QORV_DATA_DIR").value_or("");
    return named.empty() ? platform::program_path().parent_path() : files::path_from_utf8(named);
}

std::mutex mutex; // saves are written by a thread of their own
fs::path current = folder_at_start();

} // namespace

std::optional<fs::path> path() {
    const std::lock_guard lock(mutex);
    if (current.empty()) return std::nullopt;
    std::error_code reported_by_the_write;
    fs::create_directories(current, reported_by_the_write);
    return current;
}

void remove_leftovers() {
    const auto folder = path();
    if (!folder) return;
    for (const char* subfolder : {"", "saves", "export", "screenshots"}) files::remove_leftovers(*folder / subfolder);
}

void set(fs::path folder) {
    const std::lock_guard lock(mutex);
    current = std::move(folder);
}

void enter(const fs::path& subfolder) {
    const std::lock_guard lock(mutex);
    if (!current.empty()) current /= subfolder;
}

} // namespace vantrel::data_folder
