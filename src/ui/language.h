#pragma once

#include "settings/settings.h"

#include <optional>

namespace vantrel::i18n {

// What a value of QORV_LANG asks for. An unknown one is reported and means Auto.
Language forced_language(std::string_view value);

// Russian or English: the forced one, else by the setting, else by the system's locale.
Language resolve_language(Language forced, Language setting, const std::optional<std::string>& system_locale);

} // namespace vantrel::i18n
