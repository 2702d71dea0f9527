#include "base/text.h"

#include <bit>

namespace vantrel::text {

bool is_utf8(std::string_view text) {
    constexpr char32_t SMALLEST_OF_LENGTH[] = {0, 0, 0x80, 0x800, 0x10000};
    while (!text.empty()) {
        const auto lead = static_cast<unsigned char>(text[0]);
        const auto ones = static_cast<std::size_t>(std::countl_one(lead));
        if (ones == 1 || ones > 4 || ones > text.size()) return false;
        char32_t code = lead & 0x7f >> ones;
        for (std::size_t i = 1; i < ones; ++i) {
            if ((text[i] & 0xc0) != 0x80) return false;
            code = code << 6 | (text[i] & 0x3f);
        }
        if (code < SMALLEST_OF_LENGTH[ones] || code > 0x10ffff || (code >= 0xd800 && code <= 0xdfff)) return false;
        text.remove_prefix(ones == 0 ? 1 : ones);
    }
    return true;
}

bool is_control(char letter) { return static_cast<unsigned char>(letter) < 0x20 || letter == 0x7f; }

bool has_blank_or_control(std::string_view text) {
    constexpr std::pair<std::string_view, std::string_view> RANGES[] = {
        {" ", " "},           {"\xc2\x80", "\u00a0"}, {"\u1680", "\u1680"}, {"\u2000", "\u200a"},
        {"\u2028", "\u2029"}, {"\u202f", "\u202f"},   {"\u205f", "\u205f"}, {"\u3000", "\u3000"}};
    for (; !text.empty(); text.remove_prefix(1)) {
        if (is_control(text[0])) return true;
        for (const auto& [first, last] : RANGES)
            if (const auto letter = text.substr(0, first.size()); letter >= first && letter <= last) return true;
    }
    return false;
}

std::string_view trim(std::string_view text) {
    constexpr std::string_view BLANKS = " \t\r\n";
    const auto first = text.find_first_not_of(BLANKS);
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(BLANKS) - first + 1);
}

std::string ascii_lower(std::string_view text) {
    std::string lower(text);
    for (char& letter : lower) {
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
    }
    return lower;
}

std::vector<std::string_view> split(std::string_view text, char separator) {
    std::vector<std::string_view> pieces;
    for (auto end = text.find(separator); end != text.npos; end = text.find(separator)) {
        pieces.push_back(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    pieces.push_back(text);
    return pieces;
}

} // namespace vantrel::text
