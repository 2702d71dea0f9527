#ifndef _WIN32

#include "platform/platform.h"

#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <pthread.h>
#include <sys/resource.h>
#include <unistd.h>

namespace vantrel::platform {
namespace {

std::error_code last_error() { return {errno, std::generic_category()}; }

} // namespace

void prepare_process() {
    const auto close = [](int) { std::raise(SIGTERM); };
    if (std::signal(SIGHUP, close) == SIG_IGN) std::signal(SIGHUP, SIG_IGN); // started to outlive its terminal
    std::signal(SIGPIPE, [](int) {}); // not SIG_IGN, which the programs that it starts would inherit
}
void join_console() {}
void show_if_unseen(const std::string&) {}
void keep_console_open() {}

std::vector<std::string> arguments(int argc, char** argv) { return {argv + (argc > 0), argv + argc}; }

std::optional<std::string> environment_variable(const char* name) {
    const char* const value = std::getenv(name);
    if (!value) return std::nullopt;
    return value;
}

std::optional<std::string> system_locale() {
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (auto value = environment_variable(name); value && !value->empty()) return value;
    return std::nullopt;
}

std::string system_proxy() { return {}; }

std::filesystem::path program_path() {
    std::error_code ignored;
    return std::filesystem::read_symlink("/proc/self/exe", ignored);
}

std::filesystem::path user_data_folder() {
    if (const auto folder = environment_variable("XDG_DATA_HOME"); folder && folder->starts_with('/'))
        return std::filesystem::path(*folder) / "vantrel";
    const auto home = environment_variable("HOME");
    return home && !home->empty() ? std::filesystem::path(*home) / ".local/share/vantrel" : "";
}

std::string to_utf8(const std::filesystem::path& path) { return path.native(); }
std::filesystem::path path_from_utf8(std::string_view text) { return text; }

std::error_code write_to_disk(const std::filesystem::path& path, std::span<const std::uint8_t> bytes) {
    std::FILE* const file = std::fopen(path.c_str(), "wb");
    if (!file) return last_error();
    const bool written = bytes.empty() || std::fwrite(bytes.data(), bytes.size(), 1, file) == 1;
    std::error_code failure;
    if (!written || std::fflush(file) != 0 || fsync(fileno(file)) != 0) failure = last_error();
    if (std::fclose(file) != 0 && !failure) failure = last_error();
    return failure;
}

bool may_pass(std::error_code) { return false; }

std::uint32_t process_id() { return static_cast<std::uint32_t>(getpid()); }
bool is_running(std::uint32_t process_id) { return kill(static_cast<pid_t>(process_id), 0) == 0 || errno == EPERM; }

void allow_many_sockets() {
    rlimit files{};
    if (getrlimit(RLIMIT_NOFILE, &files) != 0) return;
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
}

void name_this_thread(const char* name) { pthread_setname_np(pthread_self(), name); }

// Linux keeps this value for each thread.
void lower_this_thread_priority() { setpriority(PRIO_PROCESS, 0, 5); }

std::string drive_letters() { return {}; }

std::int64_t clock_offset_s(std::int64_t moment) {
    const std::time_t time = moment;
    std::tm local{};
    return localtime_r(&time, &local) ? local.tm_gmtoff : 0;
}

// Here the window sees to it, by holding off the screen saver.
bool keep_awake() { return true; }

} // namespace vantrel::platform

#endif
