// Screens write their texts in Russian, and a few in English. Each passes through the translation on its way to the
// font, so no screen asks which language is on. Toward English a text is looked up whole, then matched against the
// patterns, then put together from phrases and units; a Russian letter that is still left shows as a question mark.
// The rows are in the files beside this one, and a new text gets its row in messages.cpp.
#pragma once

#include "base/types.h"

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>

namespace vantrel {

// Marks what people typed or named, so that it is drawn as it is: alone, or as a piece of a longer text.
std::string verbatim(std::string_view text);

namespace i18n {

struct Translation {
    std::string text;
    std::string unmasked; // the text with its Russian letters, where question marks stand for them; else empty
};

// Of Latin and Russian letters, which keys and save names are made of: the font folds the others.
std::string upper_case(std::string_view text);

Translation tr(bool english, std::string_view text);

// The common texts by number, 0 to 56. Empty for any other.
std::string_view ui_text(bool english, u8 id);

// A text as it is shown.
struct Label {
    std::string_view text;
    u32 length = 0;      // in characters
    bool masked = false; // the tables lack it

    f32 width(f32 px) const { return (6 * f32(length) - 1) * px; }
};

// Remembers translations, since a frame shows nearly the same texts as the one before.
class Translator {
public:
    static constexpr usize CAPACITY = 4096;

    // The label stays valid until the next `trim`, whatever becomes of the given text.
    Label label(bool english, std::string_view text);
    // Between frames: forgets everything once there is too much.
    void trim();

    bool trace_unknown = false; // tells the standard error of each masked text, once

private:
    struct Hash {
        using is_transparent = void;
        usize operator()(std::string_view text) const { return std::hash<std::string_view>{}(text); }
    };
    struct Entry {
        std::string text;
        u32 length = 0;
        bool masked = false;
    };
    std::unordered_map<std::string, Entry, Hash, std::equal_to<>> known_[2]; // toward Russian, toward English
    std::unordered_set<std::string> reported_;
};

} // namespace i18n
} // namespace vantrel
