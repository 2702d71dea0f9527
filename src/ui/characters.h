#pragma once

#include "base/types.h"

#include <bit>
#include <string_view>

namespace vantrel {

// Takes the first character off a UTF-8 text that is not empty. Broken text gives nonsense, but ends.
constexpr char32_t take_character(std::string_view& text) {
    const auto take_byte = [&text] {
        const auto byte = static_cast<unsigned char>(text.front());
        text.remove_prefix(1);
        return byte;
    };
    const unsigned char first = take_byte();
    const int length = std::countl_one(first);
    char32_t character = first & 0x7fu >> length;
    for (int i = 1; i < length && !text.empty(); ++i) character = character << 6 | (take_byte() & 0x3fu);
    return character;
}

constexpr u32 count_characters(std::string_view text) {
    u32 count = 0;
    for (; !text.empty(); ++count) take_character(text);
    return count;
}

constexpr bool is_space(char32_t c) {
    return c == ' ' || (c >= '\t' && c <= '\r') || c == 0x85 || c == 0xa0 || c == 0x1680 ||
           (c >= 0x2000 && c <= 0x200a) || c == 0x2028 || c == 0x2029 || c == 0x202f || c == 0x205f || c == 0x3000;
}

// Takes the first word and the white space around it off a text. Empty when no word is left.
constexpr std::string_view take_word(std::string_view& text) {
    while (!text.empty()) {
        const std::string_view start = text;
        usize size = 0;
        while (!text.empty() && !is_space(take_character(text))) size = start.size() - text.size();
        if (size > 0) return start.substr(0, size);
    }
    return {};
}

// Covers every character whose upper case begins with a letter of the font.
constexpr char32_t capital_of(char32_t character) {
    constexpr std::u32string_view ODD = U"ёßıſǰẖẗẘẙẚﬀﬁﬂﬃﬄﬅﬆᲀᲁᲂᲃᲄᲅᲆ";
    constexpr std::u32string_view CAPITALS = U"ЁSISJHTWYAFFFFFSSВДОСТТЪ";
    if ((character >= U'a' && character <= U'z') || (character >= U'а' && character <= U'я')) return character - 0x20;
    const bool plain = character < U'ß' || (character >= U'А' && character <= U'Я');
    const usize place = plain ? ODD.npos : ODD.find(character);
    return place == ODD.npos ? character : CAPITALS[place];
}

} // namespace vantrel
