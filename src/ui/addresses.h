#pragma once

#include <string_view>

// Where the player finds us.
namespace vantrel::addresses {

inline constexpr std::string_view PRIVACY_POLICY = "https://vantrel.example/privacy";
inline constexpr std::string_view SUPPORT = "support@vantrel.example";
inline constexpr std::string_view SAMPLE_SAVE = "https://vantrel.example/saves/BATTLE.SAV";

} // namespace vantrel::addresses
