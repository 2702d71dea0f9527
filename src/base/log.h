#pragma once

#include <fmt/core.h>
#include <string>
#include <string_view>
#include <vector>

// Lines on standard error. QORV_LOG filters them: "warn", or "info,qorv::simulation=trace"; the default is "info".
namespace vantrel::log {

enum class Level { Trace, Debug, Info, Warn, Error, Off };

bool enabled(Level level, std::string_view target);
void write(Level level, std::string_view target, fmt::string_view format, fmt::format_args arguments);
void write_plain(fmt::string_view format, fmt::format_args arguments);

// The level that holds where QORV_LOG names none.
void set_default_level(Level level);

template <Level LEVEL>
struct Channel {
    template <class... Args>
    void operator()(std::string_view target, fmt::format_string<Args...> format, Args&&... arguments) const {
        write(LEVEL, target, format, fmt::make_format_args(arguments...));
    }
};

// log::info(target, format, arguments...)
inline constexpr Channel<Level::Trace> trace;
inline constexpr Channel<Level::Debug> debug;
inline constexpr Channel<Level::Info> info;
inline constexpr Channel<Level::Warn> warn;
inline constexpr Channel<Level::Error> error;

// One unfiltered line without time or target, for the output of debug switches.
template <class... Args>
void print(fmt::format_string<Args...> format, Args&&... arguments) {
    write_plain(format, fmt::make_format_args(arguments...));
}

// While it lives, the calling thread's lines of level info and above go here instead.
struct Capture {
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    Capture& operator=(const Capture&) = delete;

    bool contains(std::string_view piece) const;

    std::vector<std::string> lines;
};

} // namespace vantrel::log
