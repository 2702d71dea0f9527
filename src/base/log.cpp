#include "base/log.h"

#include "base/env.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <spdlog/sinks/stdout_color_sinks.h>
#include <spdlog/spdlog.h>

namespace vantrel::log {
namespace {

struct Rule {
    std::string target_prefix;
    Level level = Level::Info;
};

std::atomic<Level> default_level = Level::Info;
thread_local Capture* capture = nullptr;

std::optional<Level> level_named(std::string_view name) {
    constexpr std::string_view NAMES[] = {"trace", "debug", "info", "warn", "error", "off"};
    const auto found = std::ranges::find(NAMES, name);
    if (found == std::end(NAMES)) return std::nullopt;
    return static_cast<Level>(found - NAMES);
}

// The most specific rule comes first.
std::vector<Rule> read_rules() {
    std::vector<Rule> rules;
    const std::string filter = env::get("QORV_LOG").value_or("");
    for (const std::string_view item : text::split(filter, ',')) {
        const auto words = text::split(text::trim(item), '=');
        if (const auto level = level_named(words.back()))
            rules.push_back({std::string(words.size() > 1 ? words.front() : ""), *level});
    }
    std::ranges::stable_sort(rules, std::greater{}, [](const Rule& rule) { return rule.target_prefix.size(); });
    return rules;
}

// Left to itself, the log is in colour only on a terminal.
spdlog::color_mode read_style() {
    const auto style = env::get("QORV_LOG_STYLE");
    if (style == "always") return spdlog::color_mode::always;
    return style == "never" ? spdlog::color_mode::never : spdlog::color_mode::automatic;
}

spdlog::logger make_logger() {
    spdlog::logger logger("", std::make_shared<spdlog::sinks::stderr_color_sink_mt>(read_style()));
    logger.set_pattern("[%Y-%m-%dT%H:%M:%SZ %^%-7l%$ %v", spdlog::pattern_time_type::utc);
    logger.set_level(spdlog::level::trace);
    return logger;
}

} // namespace

bool enabled(Level level, std::string_view target) {
    if (capture) return level >= Level::Info;
    // Never destroyed, like the logger: a worker may still log while the program ends.
    static const auto& rules = *new std::vector<Rule>(read_rules());
    for (const Rule& rule : rules)
        if (target.starts_with(rule.target_prefix)) return level >= rule.level;
    return level >= default_level;
}

void write(Level level, std::string_view target, fmt::string_view format, fmt::format_args arguments) {
    if (!enabled(level, target)) return;
    std::string message = fmt::vformat(format, arguments);
    if (capture) return capture->lines.push_back(std::move(message));
    static auto& logger = *new spdlog::logger(make_logger());
    logger.log(static_cast<spdlog::level::level_enum>(level), "{}] {}", target, message);
}

void write_plain(fmt::string_view format, fmt::format_args arguments) {
    std::string line = fmt::vformat(format, arguments);
    if (capture) return capture->lines.push_back(std::move(line));
    try {
        fmt::print(stderr, "{}\n", line);
    } catch (const std::system_error&) { // nobody reads it any more, or the disk is full
    }
    std::fflush(stderr); // Windows holds it back when it goes to a file
}

void set_default_level(Level level) { default_level = level; }

Capture::Capture() { capture = this; }
Capture::~Capture() { capture = nullptr; }

bool Capture::contains(std::string_view piece) const {
    return std::ranges::any_of(lines, [&](const std::string& line) { return line.find(piece) != line.npos; });
}

} // namespace vantrel::log
