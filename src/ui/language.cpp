#include "ui/language.h"

#include "base/env.h"
#include "base/log.h"

namespace vantrel::i18n {
namespace {

std::string plain(std::string_view word) { return text::ascii_lower(text::trim(word)); }

Language language_from_env() {
    const std::string word = plain(env::get("QORV_LANG").value_or("auto"));
    if (word == "ru" || word == "russian") return Language::Russian;
    if (word == "en" || word == "english") return Language::English;
    if (word != "auto") log::warn("qorv::i18n", "QORV_LANG имеет неизвестное значение {}; использую AUTO", word);
    return Language::Auto;
}

} // namespace

Language resolve_language(Language setting, const std::optional<std::string>& system_locale) {
    if (const Language forced = language_from_env(); forced != Language::Auto) return forced;
    if (setting != Language::Auto) return setting;
    const std::string locale = plain(system_locale.value_or(""));
    return locale.substr(0, locale.find_first_of("-_.@")) == "ru" ? Language::Russian : Language::English;
}

} // namespace vantrel::i18n
