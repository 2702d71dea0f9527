#pragma once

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

} // namespace vantrel
