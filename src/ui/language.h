#pragma once

#include "settings/settings.h"

namespace vantrel::i18n {

// Russian or English: by QORV_LANG, else by the setting, else by the system's locale.
Language resolve_language(Language setting, const std::optional<std::string>& system_locale);

} // namespace vantrel::i18n
