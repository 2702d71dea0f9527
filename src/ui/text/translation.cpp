#include "ui/text/translation.h"

#include "ui/captions.h"
#include "ui/characters.h"
#include "ui/text/tables.h"

#include <algorithm>
#include <cstdio>
#include <optional>
#include <vector>

namespace vantrel {
namespace {

constexpr char VERBATIM_BEGIN = '\x02', VERBATIM_END = '\x03';

} // namespace

std::string verbatim(std::string_view text) {
    std::string marked(1, VERBATIM_BEGIN);
    for (const char byte : text)
        if (byte != VERBATIM_BEGIN && byte != VERBATIM_END) marked += byte;
    return marked + VERBATIM_END;
}

namespace i18n {
namespace {

constexpr usize NOWHERE = std::string_view::npos;

bool is_cyrillic(char32_t c) { return (c >= U'А' && c <= U'я') || c == U'Ё' || c == U'ё'; }
bool is_digit(char32_t c) { return c >= '0' && c <= '9'; }

// Calls `visit` with each character and its bytes.
void for_each_character(std::string_view text, auto visit) {
    while (!text.empty()) {
        const std::string_view before = text;
        const char32_t character = take_character(text);
        visit(character, before.substr(0, before.size() - text.size()));
    }
}

bool has_cyrillic(std::string_view text) {
    while (!text.empty())
        if (is_cyrillic(take_character(text))) return true;
    return false;
}

std::string replaced(std::string text, std::string_view from, std::string_view to) {
    for (usize at = text.find(from); at != NOWHERE; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
    return text;
}

struct Pattern {
    std::vector<std::string> words; // before, between and after the values
    std::vector<bool> kept;         // for each value: {=} stays as it is, {} is translated in its turn
    std::string_view english;
    usize weight = 0;
};

Pattern pattern_of(const Row& row) {
    Pattern pattern{{}, {}, row.to};
    std::string_view rest = row.from;
    for (usize open = rest.find('{'); open != NOWHERE; open = rest.find('{')) {
        pattern.words.push_back(upper_case(rest.substr(0, open)));
        pattern.kept.push_back(rest.substr(open).starts_with("{=}"));
        rest.remove_prefix(std::min(rest.find('}', open), rest.size() - 1) + 1);
    }
    pattern.words.push_back(upper_case(rest));
    for (const std::string& word : pattern.words) pattern.weight += word.size();
    return pattern;
}

// The tables, arranged for looking up.
struct Dictionary {
    std::unordered_map<std::string, std::string_view> english, russian;
    std::vector<Pattern> patterns; // those that say most come first
    std::vector<Row> phrases;      // the longest first
};

Dictionary make_dictionary() {
    Dictionary d;
    for (const Row& row : ENGLISH_TEXTS) d.english.emplace(row.from, row.to);
    for (const Row& row : COMMON_TEXTS) d.english.emplace(row.from, row.to);
    for (u8 code = 1; code < ACTIVITY_COUNT; ++code)
        d.english.emplace(activity_caption(false, code), activity_caption(true, code));
    for (const Row& row : MESSAGES)
        if (row.from.find('{') == NOWHERE)
            d.english.emplace(upper_case(row.from), row.to);
        else
            d.patterns.push_back(pattern_of(row));
    for (const Row& row : RUSSIAN_TEXTS) {
        d.russian.emplace(row.from, row.to);
        d.english.emplace(row.to, row.from); // unless another table says it better
    }
    d.phrases.assign(PHRASES.begin(), PHRASES.end());
    std::ranges::stable_sort(d.patterns, std::greater{}, &Pattern::weight);
    std::ranges::stable_sort(d.phrases, std::greater{}, [](const Row& row) { return row.from.size(); });
    return d;
}

const Dictionary& dictionary() {
    static const Dictionary made = make_dictionary();
    return made;
}

std::optional<std::vector<std::string_view>> values_in(std::string_view text, const Pattern& pattern) {
    const std::string &first = pattern.words.front(), &last = pattern.words.back();
    if (text.size() < pattern.weight || !text.starts_with(first) || !text.ends_with(last)) return std::nullopt;
    text = text.substr(first.size(), text.size() - first.size() - last.size());
    std::vector<std::string_view> values;
    for (usize i = 1; i + 1 < pattern.words.size(); ++i) {
        const usize end = text.find(pattern.words[i]);
        if (end == NOWHERE) return std::nullopt;
        values.push_back(text.substr(0, end));
        text.remove_prefix(end + pattern.words[i].size());
    }
    values.push_back(text);
    return values;
}

// A phrase strikes out the bytes that it takes, so no shorter one finds them again.
std::string with_english_phrases(std::string text) {
    std::vector<const Row*> begins_here(text.size());
    for (const Row& row : dictionary().phrases)
        for (usize at = text.find(row.from); at != NOWHERE; at = text.find(row.from, at)) {
            std::fill_n(&text[at], row.from.size(), '\0');
            begins_here[at] = &row;
        }
    std::string english;
    for (usize at = 0; at < text.size(); at += begins_here[at] ? begins_here[at]->from.size() : 1)
        english += begins_here[at] ? begins_here[at]->to : std::string_view(&text[at], 1);
    return english;
}

// The units behind numbers: degrees, kilometres, and the letters for thousands, metres, regolith and seconds.
std::string with_english_units(std::string_view text) {
    constexpr std::u32string_view LETTERS = U"КМРС";
    constexpr std::string_view ENGLISH_LETTERS = "KMRS";
    std::u32string c;
    std::vector<std::string_view> bytes;
    for_each_character(text, [&](char32_t character, std::string_view its_bytes) {
        c += character;
        bytes.push_back(its_bytes);
    });
    const auto ends_at = [&](usize i, std::u32string_view stops) {
        return i >= c.size() || is_space(c[i]) || stops.find(c[i]) != NOWHERE;
    };
    std::string english;
    bool after_number = false;
    for (usize i = 0; i < c.size(); ++i) {
        const std::u32string_view pair = std::u32string_view(c).substr(i, 2);
        const char32_t before = i > 0 ? c[i - 1] : U' ';
        const usize letter = LETTERS.find(c[i]);
        if (after_number && pair == U"ГР" && ends_at(i + 2, U"),.:;]")) {
            english += "DEG";
            ++i;
        } else if (after_number && pair == U"КМ" && ends_at(i + 2, U"),./:;]")) {
            english += "KM";
            ++i;
        } else if (letter != NOWHERE &&
                   (is_digit(before) || ((after_number || before == '/') && ends_at(i + 1, U"),./:;]")))) {
            english += ENGLISH_LETTERS[letter];
        } else {
            english += bytes[i];
        }
        if (!is_space(c[i])) after_number = is_digit(c[i]);
    }
    return english;
}

std::string mask_cyrillic(std::string_view text) {
    std::string masked;
    for_each_character(text, [&](char32_t c, std::string_view bytes) { masked += is_cyrillic(c) ? "?" : bytes; });
    return masked;
}

// The same text twice: as it is shown, and with the Russian letters that were masked.
struct Draft {
    void add(std::string_view piece) {
        shown += piece;
        unmasked += piece;
    }

    std::string shown, unmasked;
};

// Patterns may nest, but a hostile text must not nest them without end.
void add_english(Draft& draft, std::string_view text, int nesting_left = 4) {
    if (!has_cyrillic(text)) return draft.add(text);
    const Dictionary& d = dictionary();
    const std::string upper = upper_case(text);
    if (const auto row = d.english.find(upper); row != d.english.end()) return draft.add(row->second);
    for (const Pattern& pattern : d.patterns) {
        const auto values = nesting_left > 0 ? values_in(upper, pattern) : std::nullopt;
        if (!values) continue;
        std::string_view rest = pattern.english;
        for (usize i = 0; i < values->size() && rest.find('}') != NOWHERE; ++i) {
            draft.add(rest.substr(0, rest.find('{')));
            rest.remove_prefix(rest.find('}') + 1);
            if (pattern.kept[i])
                draft.add((*values)[i]);
            else
                add_english(draft, (*values)[i], nesting_left - 1);
        }
        return draft.add(rest);
    }
    const std::string pieced = with_english_units(with_english_phrases(upper));
    draft.shown += mask_cyrillic(pieced);
    draft.unmasked += pieced;
}

std::string russian_of(std::string_view text) {
    if (has_cyrillic(text)) return std::string(text);
    const std::string upper = upper_case(text);
    const auto& rows = dictionary().russian;
    if (const auto row = rows.find(upper); row != rows.end()) return std::string(row->second);
    if (upper.starts_with("PAGE ") && upper.find(" MODELS") != NOWHERE)
        return replaced(replaced(replaced(upper, "PAGE ", "СТР "), " OF ", " ИЗ "), " MODELS", " МОДЕЛЕЙ");
    if (upper.starts_with("FREE ") && upper.find_first_not_of("0123456789 K", 5) == NOWHERE)
        return "БЕСПЛАТНО" + upper.substr(4);
    return std::string(text);
}

// Leaves only the opening mark of each verbatim piece, to hold its place.
std::string without_verbatim(std::string_view text, std::vector<std::string_view>& pieces) {
    std::string rest;
    for (usize begin = text.find(VERBATIM_BEGIN); begin != NOWHERE; begin = text.find(VERBATIM_BEGIN)) {
        rest += text.substr(0, begin + 1);
        text.remove_prefix(begin + 1);
        pieces.push_back(text.substr(0, text.find(VERBATIM_END)));
        text.remove_prefix(std::min(pieces.back().size() + 1, text.size()));
    }
    return rest += text;
}

std::string with_verbatim(std::string_view text, std::span<const std::string_view> pieces) {
    std::string whole;
    for (usize next = 0; const char byte : text)
        if (byte != VERBATIM_BEGIN)
            whole += byte;
        else if (next < pieces.size())
            whole += pieces[next++];
    return whole;
}

} // namespace

std::string upper_case(std::string_view text) {
    std::string upper;
    for_each_character(text, [&](char32_t c, std::string_view bytes) {
        const char32_t capital = capital_of(c);
        if (c >= 'a' && c <= 'z')
            upper += char(capital);
        else if (is_cyrillic(c))
            upper += {char(0xc0 | capital >> 6), char(0x80 | (capital & 0x3f))};
        else
            upper += bytes;
    });
    return upper;
}

Translation tr(bool english, std::string_view text) {
    std::vector<std::string_view> pieces;
    const std::string ours = without_verbatim(text, pieces);
    if (!english) return {with_verbatim(russian_of(ours), pieces), {}};
    Draft draft;
    add_english(draft, ours);
    return {with_verbatim(draft.shown, pieces),
            draft.unmasked == draft.shown ? "" : with_verbatim(draft.unmasked, pieces)};
}

std::string_view ui_text(bool english, u8 id) {
    if (id >= COMMON_TEXTS.size()) return {};
    return english ? COMMON_TEXTS[id].to : COMMON_TEXTS[id].from;
}

Label Translator::label(bool english, std::string_view text) {
    auto& known = known_[english];
    auto found = known.find(text);
    if (found == known.end()) {
        const Translation result = tr(english, text);
        const bool masked = !result.unmasked.empty();
        if (masked && trace_unknown && reported_.emplace(text).second)
            std::fputs(("I18N_UNKNOWN: " + std::string(text) + " => " + result.unmasked + "\n").c_str(), stderr);
        found = known.emplace(text, Entry{result.text, count_characters(result.text), masked}).first;
    }
    return {found->second.text, found->second.length, found->second.masked};
}

void Translator::trim() {
    for (auto& known : known_)
        if (known.size() > CAPACITY) known.clear();
}

} // namespace i18n
} // namespace vantrel
