#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

// The calls that differ between Windows and Linux. Text goes in and out as UTF-8.
namespace vantrel::platform {

// For the start of a program with a window. On Windows its sleeps end to the millisecond, and it has no console: with
// one it would end when that closes, and stand still while text is marked there. On Linux it takes the end of its
// terminal for a request to end, and goes on when nobody reads what it prints any more.
void prepare_process();

// Joins the console that the program was started from.
void join_console();

// Shows a text in a box where standard error goes nowhere, as with a program that was double-clicked on Windows.
void show_if_unseen(const std::string& text);

// Waits for a key if the console closes with this program, as with one that was double-clicked on Windows.
void keep_console_open();

// Without the program's own name.
std::vector<std::string> arguments(int argc, char** argv);

std::optional<std::string> environment_variable(const char* name);

// The user's locale as the system names it, such as "ru-RU" or "ru_RU.UTF-8".
std::optional<std::string> system_locale();

// The proxy that is switched on in the user's Internet Settings of Windows, as it stands there; else empty.
std::string system_proxy();

// Empty when the system does not tell.
std::filesystem::path program_path();

// Where this program may keep files of its user's; not made yet. Empty when the system does not tell.
std::filesystem::path user_data_folder();

// Windows' names may hold what is no text; it becomes a replacement character.
std::string to_utf8(const std::filesystem::path& path);
std::filesystem::path path_from_utf8(std::string_view text);

#ifdef _WIN32
// The raw data resource of this name in the program file; empty when there is none.
std::span<const std::uint8_t> program_resource(const char* name);
#endif

// Returns once the bytes would survive a power cut.
std::error_code write_to_disk(const std::filesystem::path& path, std::span<const std::uint8_t> bytes);

// Whether it may help to try again soon: on Windows a virus scanner or a cloud folder holds a file for an instant.
bool may_pass(std::error_code failure);

std::uint32_t process_id();
bool is_running(std::uint32_t process_id);

// Raises the number of connections that the program may hold as far as the system lets it.
void allow_many_sockets();

void name_this_thread(const char* name);
// To below normal, for work that can wait.
void lower_this_thread_priority();

// Of the drives that Windows has now; none on other systems.
std::string drive_letters();

// How far the user's clock is ahead of UTC at that moment, which counts from 1970. All in seconds.
std::int64_t clock_offset_s(std::int64_t moment);

// Keeps the machine and its screen from sleeping while the program runs; false when the system refuses.
bool keep_awake();

} // namespace vantrel::platform
