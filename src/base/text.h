#pragma once

#include <charconv>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// All text is UTF-8.
namespace vantrel::text {

bool is_utf8(std::string_view text);

// Of ASCII.
bool is_control(char letter);
// Any of Unicode's.
bool has_blank_or_control(std::string_view text);

std::string_view trim(std::string_view text);

// Letters outside ASCII stay as they are.
std::string ascii_lower(std::string_view text);

// Empty pieces are kept.
std::vector<std::string_view> split(std::string_view text, char separator);

// The whole text as a number, whatever the locale; none when anything is left over or out of range.
template <class T>
std::optional<T> parse(std::string_view text) {
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value{};
    const char* const end = text.data() + text.size();
    const auto [stop, error] = std::from_chars(text.data(), end, value);
    if (error != std::errc{} || stop != end) return std::nullopt;
    return value;
}

} // namespace vantrel::text
