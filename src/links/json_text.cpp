#include "links/json_text.h"

#include <nlohmann/json.hpp>

namespace vantrel::json_text {
namespace {

constexpr i64 MAX_DEPTH = 128;

bool is_too_deep(std::string_view text) {
    i64 depth = 0;
    bool in_string = false;
    for (usize i = 0; i < text.size() && depth <= MAX_DEPTH; ++i) {
        const char letter = text[i];
        if (letter == '"')
            in_string = !in_string;
        else if (in_string)
            i += letter == '\\';
        else
            depth += (letter == '[' || letter == '{') - (letter == ']' || letter == '}');
    }
    return depth > MAX_DEPTH;
}

} // namespace

Result<Json> parse(std::string_view text) {
    if (is_too_deep(text)) return Error{"nesting deeper than 128"};
    try {
        return Json::parse(text);
    } catch (const Json::exception& fault) {
        // Without the library's tag in front and its quotation of the text behind.
        std::string_view why = fault.what();
        why.remove_prefix(why.find(' ') + 1);
        return Error{std::string(why.substr(0, why.find("; last read")))};
    }
}

std::string write(const Json& value) { return value.dump(-1, ' ', false, Json::error_handler_t::replace); }

std::string quoted(std::string_view text) { return write(Json(text)); }

const Json& member(const Json& object, std::string_view key) {
    static const Json NOTHING;
    const auto found = object.find(key);
    return found == object.end() ? NOTHING : *found;
}

std::string_view text_of(const Json& value) {
    return value.is_string() ? std::string_view(value.get_ref<const std::string&>()) : "";
}

std::optional<f64> number_of(const Json& value) {
    return value.is_number() ? std::optional(value.get<f64>()) : std::nullopt;
}

std::optional<u64> count_of(const Json& value) {
    return value.is_number_unsigned() ? std::optional(value.get<u64>()) : std::nullopt;
}

} // namespace vantrel::json_text
