#include "base/result.h"

#include "base/log.h"
#include "base/text.h"
#include "platform/platform.h"

#include <cstdlib>

namespace vantrel {

Error with_context(std::string message, const Error& cause) {
    return {std::move(message), cause.causes.empty() ? cause.message : cause.message + '\n' + cause.causes};
}

std::string to_string(const Error& error) {
    std::string line = error.message;
    for (const std::string_view cause : text::split(error.causes, '\n'))
        if (!cause.empty()) line.append(": ").append(cause);
    return line;
}

int report_failure(const Error& error) {
    log::print("Error: {}", error.message);
    if (error.causes.empty()) return EXIT_FAILURE;
    log::print("\nCaused by:");
    for (const std::string_view cause : text::split(error.causes, '\n')) log::print("    {}", cause);
    return EXIT_FAILURE;
}

void fatal(std::string_view what) {
    log::print("fatal: {}", what);
    platform::show_if_unseen(std::string(what));
    std::abort();
}

} // namespace vantrel
