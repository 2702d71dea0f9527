#include "runner/replay/command_file.h"

#include "base/text.h"

namespace vantrel {
namespace {

Result<TimedCommand> parse_line(std::string_view line) {
    const std::string_view digits = line.substr(0, line.find_first_of(" \t"));
    const auto tick = text::parse<u64>(digits);
    if (!tick) return Error{"expected a tick at \"" + std::string(digits) + '"'};
    Result<WorldCommand> command = parse_world_command(line.substr(digits.size()));
    if (!command) return command.error();
    if (const auto fault = command_fault(*command)) return Error{*fault};
    return TimedCommand{std::move(*command), *tick, {CommandOrigin::Replay}};
}

} // namespace

Result<std::vector<TimedCommand>> parse_command_file(std::string_view content) {
    std::vector<TimedCommand> commands;
    usize number = 0;
    for (const std::string_view raw_line : text::split(content, '\n')) {
        ++number;
        const std::string_view line = text::trim(raw_line);
        if (line.empty() || line.starts_with('#')) continue;
        Result<TimedCommand> command = parse_line(line);
        if (!command) return with_context("line " + std::to_string(number), command.error());
        commands.push_back(std::move(*command));
    }
    return commands;
}

} // namespace vantrel
