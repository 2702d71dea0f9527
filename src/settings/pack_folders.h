#pragma once

#include <optional>
#include <string>
#include <vector>

namespace vantrel::settings {

// Up to five folders that hold a pack: the player's choice, that of the switch, and the usual places.
std::vector<std::string> pack_candidates(const std::optional<std::string>& pack_path,
                                         const std::optional<std::string>& switch_path);

} // namespace vantrel::settings
