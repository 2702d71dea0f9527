#include "bus/command.h"

#include "bus/bus_queue.h"
#include "vocabulary/command.h"
#include "vocabulary/command_fields.h"

#include <cstdlib>

namespace vantrel {
namespace {

struct CommandKind {
    std::string_view name;
    bool runs_in_world;
};

#define VANTREL_WORLD_KIND(name) {#name, true},
#define VANTREL_APP_KIND(name) {#name, false},
constexpr CommandKind KINDS[] = {VANTREL_COMMANDS(VANTREL_WORLD_KIND, VANTREL_APP_KIND)};

static_assert(std::ranges::count(KINDS, true, &CommandKind::runs_in_world) == std::variant_size_v<WorldCommandVariant>,
              "The bus's list of commands and the world's must agree on what the world executes.");

struct Narrowing {
#define VANTREL_PASS(name)                                                                                             \
    WorldCommand operator()(cmd::name& command) const { return std::move(command); }
#define VANTREL_NEVER(name)                                                                                            \
    WorldCommand operator()(cmd::name&) const { std::abort(); }
    VANTREL_COMMANDS(VANTREL_PASS, VANTREL_NEVER)
};

bool carries_access_key(const cmd::LlmInput& input) { return input.field != 1 && input.field != 2; }

} // namespace

#define VANTREL_CONSTRUCTOR(name)                                                                                      \
    Command::Command(cmd::name command) : variant(std::in_place_type<cmd::name>, std::move(command)) {}
VANTREL_COMMANDS(VANTREL_CONSTRUCTOR, VANTREL_CONSTRUCTOR)

Command::Command(WorldCommand command)
    : Command(std::visit([](auto& one) { return Command(std::move(one)); }, command)) {}

Command::Command(const Command&) = default;
Command::Command(Command&&) noexcept = default;
Command& Command::operator=(const Command&) = default;
Command& Command::operator=(Command&&) noexcept = default;
Command::~Command() = default;

bool is_world_command(const Command& command) { return KINDS[command.index()].runs_in_world; }

WorldCommand to_world_command(Command command) { return std::visit(Narrowing{}, command); }

std::string_view command_name(const Command& command) { return KINDS[command.index()].name; }

std::optional<std::string> command_fault(const Command& command) {
    return std::visit([](const auto& one) { return command_fields::fault_of(one); }, command);
}

std::string to_text(const Command& command) {
    const auto write = [&](const auto& one) { return command_fields::text_of(command_name(command), one); };
    const auto* input = std::get_if<cmd::LlmInput>(&command);
    if (input && carries_access_key(*input)) return write(cmd::LlmInput{input->field, "***"});
    return std::visit(write, command);
}

BusQueue::BusQueue() = default;
BusQueue::~BusQueue() = default;

void BusQueue::push(Command command, CommandOrigin origin) { pending.push_back({std::move(command), origin}); }

} // namespace vantrel
