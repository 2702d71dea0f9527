#ifdef _WIN32

#include "platform/platform.h"

#define WIN32_LEAN_AND_MEAN
#include <windows.h>
#include <conio.h>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <mmsystem.h>
#include <shellapi.h>

// A laptop with two graphics chips gives the strong one to a program that exports these.
extern "C" {
__declspec(dllexport) DWORD NvOptimusEnablement = 1;
__declspec(dllexport) int AmdPowerXpressRequestHighPerformance = 1;
}

namespace vantrel::platform {
namespace {

std::error_code last_error() { return {static_cast<int>(GetLastError()), std::system_category()}; }

std::wstring widen(std::string_view text) {
    const int size = static_cast<int>(text.size());
    std::wstring wide(text.size(), L'\0');
    wide.resize(MultiByteToWideChar(CP_UTF8, 0, text.data(), size, wide.data(), size));
    return wide;
}

std::string narrow(std::wstring_view wide) {
    const int size = static_cast<int>(wide.size());
    std::string text(3 * wide.size(), '\0');
    text.resize(WideCharToMultiByte(CP_UTF8, 0, wide.data(), size, text.data(), 3 * size, nullptr, nullptr));
    return text;
}

bool goes_somewhere(DWORD stream) { return GetFileType(GetStdHandle(stream)) != FILE_TYPE_UNKNOWN; }

} // namespace

void prepare_process() {
    timeBeginPeriod(1);
    // Some systems hand a console down even to a program with a window.
    for (const auto& [name, stream] : {std::pair(STD_OUTPUT_HANDLE, stdout), std::pair(STD_ERROR_HANDLE, stderr)}) {
        DWORD mode;
        if (!GetConsoleMode(GetStdHandle(name), &mode)) continue;
        std::freopen("NUL", "w", stream);
        SetStdHandle(name, nullptr);
    }
    FreeConsole();
}

void join_console() {
    // A stream that goes to a file or a pipe stays there.
    const bool has_output = goes_somewhere(STD_OUTPUT_HANDLE), has_errors = goes_somewhere(STD_ERROR_HANDLE);
    if (!(has_output && has_errors) && AttachConsole(ATTACH_PARENT_PROCESS)) {
        if (!has_output) std::freopen("CONOUT$", "w", stdout);
        if (!has_errors) std::freopen("CONOUT$", "w", stderr);
    }
    // The console is shared with whoever was there before.
    static const UINT found = GetConsoleOutputCP();
    if (SetConsoleOutputCP(CP_UTF8)) std::atexit([] { SetConsoleOutputCP(found); });
}

void show_if_unseen(const std::string& text) {
    if (!goes_somewhere(STD_ERROR_HANDLE) && !GetConsoleWindow())
        MessageBoxW(nullptr, widen(text).c_str(), L"Vantrel", MB_ICONERROR | MB_SETFOREGROUND | MB_TOPMOST);
}

void keep_console_open() {
    DWORD processes[2], mode;
    const bool is_own = GetConsoleProcessList(processes, 2) == 1;
    if (!is_own || !GetConsoleMode(GetStdHandle(STD_INPUT_HANDLE), &mode)) return;
    std::fputs("\nPress any key to close this window.\n", stderr);
    _getwch();
}

std::vector<std::string> arguments(int, char**) {
    int count = 0;
    wchar_t** const words = CommandLineToArgvW(GetCommandLineW(), &count);
    std::vector<std::string> result;
    for (int i = 1; i < count; ++i) result.push_back(narrow(words[i]));
    LocalFree(words);
    return result;
}

std::optional<std::string> environment_variable(const char* name) {
    const std::wstring wide_name = widen(name);
    const DWORD size = GetEnvironmentVariableW(wide_name.c_str(), nullptr, 0);
    if (size == 0) return std::nullopt;
    std::wstring value(size, L'\0');
    value.resize(GetEnvironmentVariableW(wide_name.c_str(), value.data(), size));
    return narrow(value);
}

std::optional<std::string> system_locale() {
    wchar_t name[LOCALE_NAME_MAX_LENGTH];
    if (GetUserDefaultLocaleName(name, LOCALE_NAME_MAX_LENGTH) < 2) return std::nullopt;
    return narrow(name);
}

std::string system_proxy() {
    const auto read = [](const wchar_t* name, DWORD type, void* value, DWORD size) {
        return RegGetValueW(HKEY_CURRENT_USER, LR"(Software\Microsoft\Windows\CurrentVersion\Internet Settings)", name,
                            type, nullptr, value, &size) == ERROR_SUCCESS;
    };
    DWORD enabled = 0;
    wchar_t server[2048] = L"";
    if (!read(L"ProxyEnable", RRF_RT_REG_DWORD, &enabled, sizeof enabled) || enabled != 1) return {};
    return read(L"ProxyServer", RRF_RT_REG_SZ, server, sizeof server) ? narrow(server) : "";
}

std::filesystem::path program_path() {
    std::wstring path(32768, L'\0');
    path.resize(GetModuleFileNameW(nullptr, path.data(), static_cast<DWORD>(path.size())));
    return path;
}

std::filesystem::path user_data_folder() {
    const std::string folder = environment_variable("LOCALAPPDATA").value_or("");
    return folder.empty() ? "" : path_from_utf8(folder) / "Vantrel";
}

std::string to_utf8(const std::filesystem::path& path) { return narrow(path.native()); }
std::filesystem::path path_from_utf8(std::string_view text) { return widen(text); }

std::span<const std::uint8_t> program_resource(const char* name) {
    const HRSRC found = FindResourceW(nullptr, widen(name).c_str(), reinterpret_cast<LPCWSTR>(RT_RCDATA));
    if (!found) return {};
    return {static_cast<const std::uint8_t*>(LockResource(LoadResource(nullptr, found))),
            SizeofResource(nullptr, found)};
}

std::error_code write_to_disk(const std::filesystem::path& path, std::span<const std::uint8_t> bytes) {
    const HANDLE file =
        CreateFileW(path.c_str(), GENERIC_WRITE, 0, nullptr, CREATE_ALWAYS, FILE_ATTRIBUTE_NORMAL, nullptr);
    if (file == INVALID_HANDLE_VALUE) return last_error();
    std::error_code failure;
    DWORD written = 0;
    if (!WriteFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &written, nullptr) || !FlushFileBuffers(file))
        failure = last_error();
    else if (written != bytes.size())
        failure = std::make_error_code(std::errc::file_too_large);
    CloseHandle(file);
    return failure;
}

bool may_pass(std::error_code failure) {
    using enum std::errc;
    // As an I/O error the standard library reports whatever it does not know, such as a file that is being read.
    return failure == permission_denied || failure == device_or_resource_busy || failure == io_error;
}

std::uint32_t process_id() { return GetCurrentProcessId(); }

bool is_running(std::uint32_t process_id) {
    const HANDLE process = OpenProcess(SYNCHRONIZE, FALSE, process_id);
    if (!process) return GetLastError() == ERROR_ACCESS_DENIED;
    const bool running = WaitForSingleObject(process, 0) == WAIT_TIMEOUT;
    CloseHandle(process);
    return running;
}

void allow_many_sockets() {} // Windows sets no such limit

// Looked up by name: older systems lack it.
void name_this_thread(const char* name) {
    using Describe = HRESULT(WINAPI*)(HANDLE, PCWSTR);
    const auto address =
        reinterpret_cast<void*>(GetProcAddress(GetModuleHandleW(L"kernel32.dll"), "SetThreadDescription"));
    if (address) reinterpret_cast<Describe>(address)(GetCurrentThread(), widen(name).c_str());
}

void lower_this_thread_priority() { SetThreadPriority(GetCurrentThread(), THREAD_PRIORITY_BELOW_NORMAL); }

std::string drive_letters() {
    std::string letters;
    const DWORD present = GetLogicalDrives();
    for (char letter = 'A'; letter <= 'Z'; ++letter)
        if (present >> (letter - 'A') & 1) letters += letter;
    return letters;
}

std::int64_t clock_offset_s(std::int64_t moment) {
    const __time64_t time = moment;
    std::tm local{};
    return _localtime64_s(&local, &time) == 0 ? _mkgmtime64(&local) - time : 0;
}

bool keep_awake() { return SetThreadExecutionState(ES_CONTINUOUS | ES_SYSTEM_REQUIRED | ES_DISPLAY_REQUIRED) != 0; }

} // namespace vantrel::platform

#endif
