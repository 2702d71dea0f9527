#include "base/text.h"
#include "vocabulary/command.h"
#include "vocabulary/for_each_field.h"
#include "vocabulary/names.h"

#include <fmt/core.h>
#include <utility>

namespace vantrel {
namespace {

// Keeps the first thing it missed and reads nothing after that.
class Reader {
public:
    explicit Reader(std::string_view text) : rest_(text) {}

    std::string_view word() {
        rest_ = text::trim(rest_);
        const std::string_view found = rest_.substr(0, rest_.find_first_of(" \t,:(){}[]\""));
        rest_.remove_prefix(found.size());
        return found;
    }

    template <class T>
    void fields(T& record) {
        if constexpr (HasFields<T>) {
            expect("{");
            bool first = true;
            for_each_field(record, [&](std::string_view name, auto& field) {
                if (!std::exchange(first, false)) expect(",");
                expect(name);
                expect(":");
                value(field);
            });
            expect("}");
        }
    }

    std::optional<Error> finish() {
        if (!text::trim(rest_).empty()) miss("the end of the command", rest_);
        return error_;
    }

private:
    void miss(std::string_view wanted, std::string_view found) {
        if (!error_) error_ = Error{fmt::format("expected {} at \"{}\"", wanted, text::trim(found))};
        rest_ = {};
    }

    bool take(std::string_view token) {
        rest_ = text::trim(rest_);
        const bool found = rest_.starts_with(token);
        if (found) rest_.remove_prefix(token.size());
        return found;
    }

    void expect(std::string_view token) {
        if (!take(token)) miss(fmt::format("\"{}\"", token), rest_);
    }

    void tuple(auto& record) {
        expect("(");
        bool first = true;
        for_each_field(record, [&](std::string_view, auto& field) {
            if (!std::exchange(first, false)) expect(",");
            value(field);
        });
        expect(")");
    }

    template <class Enum>
    void enumerator(Enum& result, Enum last) {
        const std::string_view name = word();
        for (u8 code = 0; code <= static_cast<u8>(last); ++code) {
            result = static_cast<Enum>(code);
            if (name_of(result) == name) return;
        }
        miss("a kind", name);
    }

    void value(BuildingKind& kind) { enumerator(kind, BUILDING_KINDS.back()); }
    void value(DepositKind& kind) { enumerator(kind, DepositKind::Ice); }

    void value(bool& flag) {
        flag = take("true");
        if (!flag && !take("false")) miss("true or false", rest_);
    }

    void value(std::string& content) {
        expect("\"");
        while (!rest_.empty() && rest_[0] != '"') {
            const bool escaped = rest_[0] == '\\' && rest_.size() > 1;
            const char c = rest_[escaped];
            content += escaped && c == 'n' ? '\n' : escaped && c == 'r' ? '\r' : c;
            rest_.remove_prefix(escaped ? 2 : 1);
        }
        expect("\"");
    }

    void value(Deposit& deposit) {
        expect("Deposit");
        fields(deposit);
    }

    template <class T>
    void value(std::vector<T>& list) {
        expect("[");
        if (take("]")) return;
        do value(list.emplace_back());
        while (take(","));
        expect("]");
    }

    template <class T>
    void value(std::optional<T>& content) {
        if (take("None")) return;
        expect("Some(");
        value(content.emplace());
        expect(")");
    }

    template <class T>
    void value(T& content) {
        if constexpr (IS_INDEX<T>) {
            value(content.value);
        } else if constexpr (Number<T>) {
            const std::string_view digits = word();
            const std::optional<T> number = text::parse<T>(digits);
            content = number.value_or(0);
            if (!number) miss("a number that fits the field", digits);
        } else {
            tuple(content);
        }
    }

    std::string_view rest_;
    std::optional<Error> error_;
};

std::optional<WorldCommand> blank_command(std::string_view wanted) {
#define VANTREL_TRY(name)                                                                                              \
    if (wanted == #name) return cmd::name{};
    VANTREL_WORLD_COMMANDS(VANTREL_TRY)
    return std::nullopt;
}

} // namespace

Result<WorldCommand> parse_world_command(std::string_view text) {
    Reader reader(text);
    const std::string_view name = reader.word();
    std::optional<WorldCommand> command = blank_command(name);
    if (!command) return Error{fmt::format("unknown world command \"{}\"", name)};
    std::visit([&](auto& alternative) { reader.fields(alternative); }, *command);
    if (const auto error = reader.finish()) return *error;
    return std::move(*command);
}

} // namespace vantrel
