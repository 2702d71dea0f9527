#include "ui/language.h"

#include "base/log.h"
#include "base/text.h"

namespace vantrel::i18n {
namespace {

std::string plain(std::string_view word) { return text::ascii_lower(text::trim(word)); }

} // namespace

Language forced_language(std::string_view value) {
    const std::string word = plain(value);
    if (word == "ru" || word == "russian") return Language::Russian;
    if (word == "en" || word == "english") return Language::English;
    if (word != "auto") log::warn("qorv::i18n", "QORV_LANG имеет неизвестное значение {}; использую AUTO", word);
    return Language::Auto;
}

Language resolve_language(Language forced, Language setting, const std::optional<std::string>& system_locale) {
    if (forced != Language::Auto) return forced;
    if (setting != Language::Auto) return setting;
    const std::string locale = plain(system_locale.value_or(""));
    return locale.substr(0, locale.find_first_of("-_.@")) == "ru" ? Language::Russian : Language::English;
}

} // namespace vantrel::i18n
