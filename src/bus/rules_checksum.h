#pragma once

#include <string_view>

namespace vantrel {

// Of the sources of everything that two machines must agree on. The build computes it.
std::string_view rules_checksum();

} // namespace vantrel
