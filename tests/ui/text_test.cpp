#include "ui/canvas.h"
#include "ui/characters.h"
#include "ui/font.h"
#include "ui/text/tables.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::menu {
namespace {

using Cases = std::initializer_list<std::pair<std::string, std::string>>;

TEST(Translation, TowardEnglish) {
    for (const auto& [text, english] : Cases{
             {"", ""},
             {"f12", "f12"},
             {"Настройки", "SETTINGS"},
             {"ИДЁТ В", "GOES TO"},
             {"{:.1}КМ", "{:.1}KM"},
             {"СТР 2 ИЗ 7 · 120 МОДЕЛЕЙ", "PAGE 2 OF 7 · 120 MODELS"},
             {"АВТО: ЯЗЫК СИСТЕМЫ (ru-RU) ИЛИ АНГЛИЙСКИЙ, ЕСЛИ ОН НЕ РУССКИЙ",
              "AUTO: SYSTEM LANGUAGE (RU-RU) OR ENGLISH IF IT IS NOT RUSSIAN"},
             {"12 КМ", "12 KM"},
             {"45 ГР.", "45 DEG."},
             {"5 С", "5 S"},
             {"40М/20Р", "40M/20R"},
             {"ЗАДЕРЖКА РАМКИ ВЫДЕЛЕНИЯ 350 МС", "SELECTION BOX DELAY 350 MS"},
             {"45ГРАД", "45????"},
             {"ПОБЕДА ПО ВРЕМЕНИ: 12 ПРОТИВ 7", "TIME IS UP - VICTORY: 12 TO 7"},
             {"ССЫЛКА НЕ ОТКРЫЛАСЬ: сеть: слишком много перенаправлений",
              "THE LINK DID NOT OPEN: NETWORK: TOO MANY REDIRECTS"},
             {"СОХРАНЕНИЕ НЕ УДАЛОСЬ: НА ДИСКЕ НЕТ МЕСТА", "SAVING FAILED: NO SPACE LEFT ON DEVICE"},
             {"ИМПОРТ НЕ УДАЛСЯ: cannot read C:/Иван/цех.sav", "IMPORT FAILED: CANNOT READ C:/ИВАН/ЦЕХ.SAV"},
             {"ИМПОРТ: «" + verbatim("ШТАБ") + "» → СЛОТ 3", "IMPORTED: «ШТАБ» → SLOT 3"},
             {verbatim("Штаб"), "Штаб"},
             {"СЛОТ 1: " + verbatim("мой цех") + ", 5 МИН " + verbatim("\x03ЦЕХ"), "SLOT 1: мой цех, 5 MIN ЦЕХ"},
         })
        EXPECT_EQ(i18n::tr(true, text).text, english);
}

TEST(Translation, TowardRussian) {
    for (const auto& [text, russian] : Cases{{"Settings", "НАСТРОЙКИ"},
                                             {"PAGE 3 OF 9 MODELS", "СТР 3 ИЗ 9 МОДЕЛЕЙ"},
                                             {"FREE 128K", "БЕСПЛАТНО 128K"},
                                             {"free", "БЕСПЛАТНО"},
                                             {"No space left on device", "НА ДИСКЕ НЕТ МЕСТА"},
                                             {"Free space", "Free space"},
                                             {"Настройки", "Настройки"},
                                             {verbatim("play"), "play"}})
        EXPECT_EQ(i18n::tr(false, text).text, russian);
    EXPECT_EQ(i18n::ui_text(false, 19), "ИГРАТЬ");
    EXPECT_EQ(i18n::ui_text(true, 56), "TOWING HOPPER");
}

TEST(Translation, EveryRowCanBeDrawnAndKeepsItsValues) {
    using namespace i18n;
    for (const auto table : {ENGLISH_TEXTS, MESSAGES, PHRASES, RUSSIAN_TEXTS, COMMON_TEXTS})
        for (const Row& row : table) {
            EXPECT_EQ(std::ranges::count(row.from, '{'), std::ranges::count(row.to, '{')) << row.from;
            for (std::string_view text : {row.from, row.to})
                while (!text.empty()) EXPECT_TRUE(has_glyph(take_character(text))) << row.from;
        }
}

TEST(Translation, AnUnknownTextIsReportedOnceEvenAfterItWasForgotten) {
    i18n::Translator translator;
    translator.trace_unknown = true;
    testing::internal::CaptureStderr();
    EXPECT_TRUE(translator.label(true, "45ГРАД").masked);
    for (usize i = 0; i < i18n::Translator::CAPACITY; ++i) translator.label(true, std::to_string(i));
    translator.trim();
    for (const char* text : {"45ГРАД", "45град", "ГДЕ ХРАНИТЬ СОХРАНЕНИЯ?"}) translator.label(true, text);
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "I18N_UNKNOWN: 45ГРАД => 45ГРАД\nI18N_UNKNOWN: 45град => 45ГРАД\n");
}

TEST(Translation, BrokenTextIsStillDrawn) {
    MenuBatch batch;
    batch.english = true;
    Canvas canvas(batch);
    const std::string whole = "ОШИБКА: СЕТЬ: " + verbatim("Ё") + ": А: Б: В: ИМПОРТ: «…» → СЛОТ 5 КМ\xff\xf0";
    for (usize cut = 1; cut < whole.size(); ++cut)
        for (const std::string& text : {whole.substr(0, cut), whole.substr(cut)}) {
            EXPECT_GT(clip_text(canvas, text, 1, 40, Keep::End).length, 0u) << cut;
            for (const Label& line : wrap_lines(canvas, text, 1, 40)) draw_text(canvas, line, 0, 0, 1, {});
        }
}

TEST(Font, TheStrokesOfAGlyphCoverEachLitPixelOnce) {
    for (char32_t character = ' '; character <= U'№'; ++character) {
        u64 covered = 0;
        for (const Stroke& s : strokes_of(character))
            for (u32 row = s.top; row < s.bottom; ++row)
                for (u32 column = s.left; column < s.right; ++column) covered += u64(0x10 >> column) << 8 * row;
        EXPECT_EQ(covered, glyph_5x7(character)) << u32(character);
    }
}

struct Lines : testing::Test {
    std::vector<std::string_view> wrapped(const Text& text, f32 width) {
        std::vector<std::string_view> lines;
        for (const Label& line : wrap_lines(canvas, text, 1, width)) lines.push_back(line.text);
        return lines;
    }

    MenuBatch batch;
    Canvas canvas{batch};
};

TEST_F(Lines, AreMeasuredInCharactersAndBreakBetweenWords) {
    using List = std::vector<std::string_view>;
    EXPECT_EQ(canvas.text_width("АБВ", 2), 34);
    EXPECT_EQ(wrapped(" \t ", 10), List{});
    EXPECT_EQ(wrapped("AA BB", 28), (List{"AA", "BB"}));
    EXPECT_EQ(wrapped(" ЖЖ \n ЮЮ ДЛИННОЕ", 29), (List{"ЖЖ ЮЮ", "ДЛИННОЕ"}));
    EXPECT_EQ(wrapped("TO PLAY", 10), (List{"TO", "PLAY"})) << "a line is not translated again";
}

TEST_F(Lines, AreClippedOrLeftOutWhereTheyDoNotFit) {
    EXPECT_EQ(clip_text(canvas, "АБВГД", 1, 29).text, "АБВГД");
    EXPECT_EQ(clip_text(canvas, "АБВГД", 1, 28).text, "АБВ…");
    EXPECT_EQ(clip_text(canvas, "АБВГД", 1, 28, Keep::End).text, "…ВГД");
    EXPECT_EQ(clip_text(canvas, "АБВГД", 1, -5).text, "…");
}

TEST_F(Lines, ANumberShowsItsLastFourDigits) {
    draw_number(canvas, 81'111, 0, 0, 1, {});
    EXPECT_EQ(batch.instances.size(), 4 * 8u);
}

} // namespace
} // namespace vantrel::menu
