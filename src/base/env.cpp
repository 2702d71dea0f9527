#include "base/env.h"

#include "platform/platform.h"

namespace vantrel::env {

std::optional<std::string> get(const char* name) { return platform::environment_variable(name); }

} // namespace vantrel::env
