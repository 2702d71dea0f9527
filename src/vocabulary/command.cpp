#include "vocabulary/command.h"

#include "vocabulary/command_fields.h"

namespace vantrel {

#define VANTREL_CONSTRUCTOR(name)                                                                                      \
    WorldCommand::WorldCommand(cmd::name command) : variant(std::in_place_type<cmd::name>, std::move(command)) {}
VANTREL_WORLD_COMMANDS(VANTREL_CONSTRUCTOR)

WorldCommand::WorldCommand(const WorldCommand&) = default;
WorldCommand::WorldCommand(WorldCommand&&) noexcept = default;
WorldCommand& WorldCommand::operator=(const WorldCommand&) = default;
WorldCommand& WorldCommand::operator=(WorldCommand&&) noexcept = default;
WorldCommand::~WorldCommand() = default;

std::string_view command_name(const WorldCommand& command) {
#define VANTREL_NAME(name) #name,
    static constexpr std::string_view NAMES[] = {VANTREL_WORLD_COMMANDS(VANTREL_NAME)};
    return NAMES[command.index()];
}

std::optional<std::string> command_fault(const WorldCommand& command) {
    return std::visit([](const auto& one) { return command_fields::fault_of(one); }, command);
}

std::string to_text(const WorldCommand& command) {
    return std::visit([&](const auto& one) { return command_fields::text_of(command_name(command), one); }, command);
}

std::string to_text(CommandOrigin origin) {
    constexpr std::string_view FORMS[] = {"Pc",     "Mobile", "Ai {{ id: {} }}", "Remote {{ peer: {} }}",
                                          "Replay", "System"};
    return fmt::format(fmt::runtime(FORMS[origin.kind]), origin.id);
}

} // namespace vantrel
