// Notices, verdicts, errors and every other text that english_texts.cpp lacks. A key may be written in either case.
// In a key, {} stands for a value that is translated in its turn and {=} for one that stays as it is, such as a name
// or a path. The English text takes the values in the same order, each at a {}.
#include "ui/text/tables.h"

namespace vantrel::i18n {
namespace {

// clang-format off
constexpr Row ROWS[] = {
    // Menus and settings
    {"АВТО: ЯЗЫК СИСТЕМЫ ({=}) ИЛИ АНГЛИЙСКИЙ, ЕСЛИ ОН НЕ РУССКИЙ", "AUTO: SYSTEM LANGUAGE ({}) OR ENGLISH IF IT IS NOT RUSSIAN"},
    {"АВТО: ЯЗЫК СИСТЕМЫ {=}, ИНАЧЕ АНГЛИЙСКИЙ", "AUTO: SYSTEM LANGUAGE {}, OTHERWISE ENGLISH"},

    // Saves

    // The game from above

    // Panels of the selection

    // First person and cockpit

    // Language models
    {"СТР {=} ИЗ {=} МОДЕЛЕЙ{}", "PAGE {} OF {} MODELS{}"},

    // Network matches

    // The science pack

    // The stand

};
// clang-format on

} // namespace

constinit const std::span<const Row> MESSAGES = ROWS;

} // namespace vantrel::i18n
