#pragma once

#include <span>
#include <string_view>

namespace vantrel::i18n {

struct Row {
    std::string_view from, to;
};

extern const std::span<const Row> ENGLISH_TEXTS; // whole texts of the screens
extern const std::span<const Row> MESSAGES;      // more whole texts, and patterns around values
extern const std::span<const Row> PHRASES;       // pieces of texts; of two equally long the earlier goes first
extern const std::span<const Row> RUSSIAN_TEXTS; // whole texts that are written in English, and back
extern const std::span<const Row> COMMON_TEXTS;  // Russian and English, by number

} // namespace vantrel::i18n
