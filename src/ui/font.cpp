#include "ui/font.h"

#include "ui/characters.h"

#include <array>
#include <string_view>

namespace vantrel::menu {
namespace {

struct Drawing {
    std::u32string_view characters; // Latin and Cyrillic letters of the same shape share one
    u64 rows;                       // as they read, from the top
};

// clang-format off
constexpr Drawing DRAWINGS[] = {
    {U" ", 0x00'00'00'00'00'00'00},     {U"!", 0x04'04'04'04'04'00'04},     {U"%", 0x19'1a'04'0b'13'00'00},
    {U"(", 0x02'04'08'08'08'04'02},     {U")", 0x08'04'02'02'02'04'08},     {U"+", 0x00'04'04'1f'04'04'00},
    {U",", 0x00'00'00'00'0c'04'08},     {U"-—–−", 0x00'00'00'1f'00'00'00},  {U".", 0x00'00'00'00'00'0c'0c},
    {U"/", 0x01'02'04'04'08'10'10},     {U"0", 0x0e'11'13'15'19'11'0e},     {U"1", 0x04'0c'04'04'04'04'0e},
    {U"2", 0x0e'11'01'06'08'10'1f},     {U"3З", 0x1e'01'01'0e'01'01'1e},    {U"4", 0x02'06'0a'12'1f'02'02},
    {U"5", 0x1f'10'1e'01'01'11'0e},     {U"6", 0x06'08'10'1e'11'11'0e},     {U"7", 0x1f'01'02'04'08'08'08},
    {U"8", 0x0e'11'11'0e'11'11'0e},     {U"9", 0x0e'11'11'0f'01'02'0c},     {U":", 0x00'0c'0c'00'0c'0c'00},
    {U"<", 0x02'04'08'10'08'04'02},     {U">", 0x08'04'02'01'02'04'08},     {U"?", 0x0e'11'01'06'04'00'04},
    {U"@", 0x0e'11'17'15'16'10'0f},     {U"AА", 0x0e'11'11'1f'11'11'11},    {U"B", 0x1e'11'11'1e'11'11'1e},
    {U"C", 0x0e'11'10'10'10'11'0e},     {U"D", 0x1e'11'11'11'11'11'1e},     {U"EЕ", 0x1f'10'10'1e'10'10'1f},
    {U"F", 0x1f'10'10'1e'10'10'10},     {U"G", 0x0e'11'10'17'11'11'0e},     {U"HН", 0x11'11'11'1f'11'11'11},
    {U"I", 0x1f'04'04'04'04'04'1f},     {U"J", 0x07'02'02'02'02'12'0c},     {U"KК", 0x11'12'14'18'14'12'11},
    {U"L", 0x10'10'10'10'10'10'1f},     {U"MМ", 0x11'1b'15'15'11'11'11},    {U"N", 0x11'19'15'13'11'11'11},
    {U"OО", 0x0e'11'11'11'11'11'0e},    {U"PР", 0x1e'11'11'1e'10'10'10},    {U"Q", 0x0e'11'11'11'15'12'0d},
    {U"R", 0x1e'11'11'1e'14'12'11},     {U"S", 0x0f'10'10'0e'01'01'1e},     {U"TТ", 0x1f'04'04'04'04'04'04},
    {U"U", 0x11'11'11'11'11'11'0e},     {U"V", 0x11'11'11'11'11'0a'04},     {U"W", 0x11'11'11'15'15'1b'11},
    {U"XХ", 0x11'11'0a'04'0a'11'11},    {U"Y", 0x11'11'0a'04'04'04'04},     {U"Z", 0x1f'01'02'04'08'10'1f},
    {U"^", 0x04'0e'15'04'04'04'04},     {U"°", 0x0c'12'12'0c'00'00'00},     {U"Ё", 0x0a'1f'10'1e'10'10'1f},
    {U"Б", 0x1f'10'1e'11'11'11'1e},     {U"В", 0x1e'11'1e'11'11'11'1e},     {U"Г", 0x1f'10'10'10'10'10'10},
    {U"Д", 0x0e'0a'0a'0a'0a'1f'11},     {U"Ж", 0x15'15'15'1f'15'15'15},     {U"И", 0x11'11'13'15'19'11'11},
    {U"Й", 0x0a'04'11'13'15'19'11},     {U"Л", 0x06'0a'0a'0a'0a'0a'11},     {U"П", 0x1f'11'11'11'11'11'11},
    {U"С", 0x0f'10'10'10'10'10'0f},     {U"У", 0x11'11'0f'01'01'02'0c},     {U"Ф", 0x04'0e'15'15'0e'04'04},
    {U"Ц", 0x12'12'12'12'12'1f'01},     {U"Ч", 0x11'11'11'0f'01'01'01},     {U"Ш", 0x15'15'15'15'15'15'1f},
    {U"Щ", 0x15'15'15'15'15'1f'01},     {U"Ъ", 0x18'08'08'0e'09'09'0e},     {U"Ы", 0x11'11'11'1d'13'13'1d},
    {U"Ь", 0x10'10'10'1e'11'11'1e},     {U"Э", 0x1e'01'01'0f'01'01'1e},     {U"Ю", 0x12'15'15'1d'15'15'12},
    {U"Я", 0x0f'11'11'0f'05'09'11},
    {U"\"“”„", 0x0a'0a'0a'00'00'00'00}, {U"#", 0x0a'0a'1f'0a'1f'0a'0a},     {U"$", 0x04'0f'14'0e'05'1e'04},
    {U"&", 0x0c'12'14'08'15'12'0d},     {U"'‘’", 0x04'04'08'00'00'00'00},   {U"*", 0x00'04'15'0e'15'04'00},
    {U";", 0x00'0c'0c'00'0c'04'08},     {U"=", 0x00'00'1f'00'1f'00'00},     {U"_", 0x00'00'00'00'00'00'1f},
    {U"[", 0x0e'08'08'08'08'08'0e},     {U"\\", 0x10'10'08'04'04'02'01},    {U"]", 0x0e'02'02'02'02'02'0e},
    {U"{", 0x02'04'04'08'04'04'02},     {U"|", 0x04'04'04'04'04'04'04},     {U"}", 0x08'04'04'02'04'04'08},
    {U"~≈", 0x00'00'08'15'02'00'00},    {U"`", 0x08'04'02'00'00'00'00},     {U"«", 0x00'05'0a'14'0a'05'00},
    {U"»", 0x00'14'0a'05'0a'14'00},     {U"№", 0x12'1a'16'12'13'00'03},     {U"…", 0x00'00'00'00'00'00'15},
    {U"·", 0x00'00'00'04'00'00'00},     {U"•", 0x00'00'0e'0e'0e'00'00},     {U"×", 0x00'11'0a'04'0a'11'00},
    {U"→", 0x00'04'02'1f'02'04'00},     {U"←", 0x00'04'08'1f'08'04'00},     {U"±", 0x04'04'1f'04'04'00'1f},
};
// clang-format on
constexpr u64 BOX = 0x1f'11'15'15'15'11'1f;

constexpr u64 packed(u64 rows) {
    u64 glyph = 0;
    for (u32 row = 0; row < GLYPH_HEIGHT; ++row, rows >>= 8) glyph = glyph << 8 | (rows & 0xff);
    return glyph;
}

struct Glyph {
    u64 bits = 0;
    std::array<Stroke, 18> strokes{}; // enough for a chequerboard
    u8 stroke_count = 0;
};

// Each stroke takes a run of a row and grows downward for as long as that run is lit.
constexpr Glyph glyph_from(u64 rows) {
    Glyph glyph{packed(rows)};
    u64 left_over = glyph.bits;
    for (u8 row = 0; row < GLYPH_HEIGHT; ++row)
        for (u8 column = 0; column < GLYPH_WIDTH; ++column) {
            Stroke stroke{column, row, column, row};
            u64 run = 0;
            while (stroke.right < GLYPH_WIDTH && is_lit(left_over, stroke.right, row)) run |= 0x10u >> stroke.right++;
            if (run == 0) continue;
            for (run <<= 8 * row; stroke.bottom < GLYPH_HEIGHT && (left_over & run) == run; run <<= 8) {
                left_over &= ~run;
                ++stroke.bottom;
            }
            glyph.strokes[glyph.stroke_count++] = stroke;
        }
    return glyph;
}

struct Font {
    std::array<Glyph, std::size(DRAWINGS) + 1> glyphs{glyph_from(BOX)};
    std::array<u8, U'≈' + 1> places{}; // by character; 0 is the box
};

constexpr Font FONT = [] {
    Font font;
    for (u8 place = 1; const Drawing& drawing : DRAWINGS) {
        for (const char32_t character : drawing.characters) font.places[character] = place;
        font.glyphs[place++] = glyph_from(drawing.rows);
    }
    return font;
}();

u8 place_of(char32_t character) {
    const char32_t capital = capital_of(character);
    return capital < FONT.places.size() ? FONT.places[capital] : 0;
}

} // namespace

u64 glyph_5x7(char32_t character) { return FONT.glyphs[place_of(character)].bits; }

bool has_glyph(char32_t character) { return place_of(character) != 0; }

std::span<const Stroke> strokes_of(char32_t character) {
    const Glyph& glyph = FONT.glyphs[place_of(character)];
    return {glyph.strokes.data(), glyph.stroke_count};
}

} // namespace vantrel::menu
