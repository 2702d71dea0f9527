#include "simulation/commands/command_text.h"

#include "simulation/world/for_each_field.h"
#include "simulation/world/names.h"

#include <fmt/core.h>

#include <utility>

namespace vantrel {
namespace {

struct Writer {
    std::string text;

    void quoted(std::string_view content) {
        text += '"';
        for (const char c : content) {
            if (c == '"' || c == '\\' || c == '\n' || c == '\r') text += '\\';
            text += c == '\n' ? 'n' : c == '\r' ? 'r' : c;
        }
        text += '"';
    }

    void separate(bool& first) { text += std::exchange(first, false) ? "" : ", "; }

    template <class T>
    void record(std::string_view name, const T& content) {
        text += name;
        if constexpr (HasFields<const T>) {
            text += " { ";
            bool first = true;
            for_each_field(content, [&](std::string_view field_name, const auto& field) {
                separate(first);
                text.append(field_name).append(": ");
                value(field);
            });
            text += " }";
        }
    }

    void tuple(const auto& content) {
        text += '(';
        bool first = true;
        for_each_field(content, [&](std::string_view, const auto& field) {
            separate(first);
            value(field);
        });
        text += ')';
    }

    template <class T>
    void value(const std::vector<T>& list) {
        text += '[';
        bool first = true;
        for (const T& element : list) {
            separate(first);
            value(element);
        }
        text += ']';
    }

    template <class T>
    void value(const std::optional<T>& content) {
        text += content ? "Some(" : "None";
        if (!content) return;
        value(*content);
        text += ')';
    }

    void value(const std::string& content) { quoted(content); }
    void value(UiButton button) { text += to_text(button); }
    void value(const Deposit& deposit) { record("Deposit", deposit); }
    void value(BuildingKind kind) { text += index_of(kind) < BUILDING_KIND_COUNT ? name_of(kind) : "?"; }
    void value(DepositKind kind) { text += kind <= DepositKind::Ice ? name_of(kind) : "?"; }

    template <class T>
    void value(const T& content) {
        if constexpr (IS_INDEX<T>)
            value(content.value);
        else if constexpr (Number<T>)
            text += fmt::format("{}", content);
        else
            tuple(content);
    }
};

bool carries_access_key(const cmd::LlmInput& input) { return input.field != 1 && input.field != 2; }

} // namespace

std::string to_text(const Command& command) {
    Writer writer;
    const auto* input = std::get_if<cmd::LlmInput>(&command);
    if (input && carries_access_key(*input))
        writer.record(command_name(command), cmd::LlmInput{input->field, "***"});
    else
        std::visit([&](const auto& alternative) { writer.record(command_name(command), alternative); }, command);
    return writer.text;
}

std::string to_text(CommandOrigin origin) {
    constexpr std::string_view FORMS[] = {"Pc",     "Mobile", "Ai {{ id: {} }}", "Remote {{ peer: {} }}",
                                          "Replay", "System"};
    return fmt::format(fmt::runtime(FORMS[origin.kind]), origin.id);
}

std::string to_text(const Deposit& deposit) {
    Writer writer;
    writer.value(deposit);
    return writer.text;
}

} // namespace vantrel
