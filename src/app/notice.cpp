#include "app/notice.h"

#include "ui/text/translation.h"

namespace vantrel {

std::string reason_of(const Error& error) {
    return error.causes.empty() ? error.message : i18n::tr(false, error.causes).text;
}

} // namespace vantrel
