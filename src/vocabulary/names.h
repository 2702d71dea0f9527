#pragma once

#include "planet/deposit.h"
#include "vocabulary/codes.h"

#include <string_view>

namespace vantrel {

constexpr std::string_view name_of(UnitRole role) {
    constexpr std::string_view NAMES[] = {"Free", "Moving", "Gathering", "Carrier", "Building", "Fighting", "Avatar"};
    return NAMES[static_cast<u8>(role)];
}

constexpr std::string_view name_of(DepositKind kind) {
    constexpr std::string_view NAMES[] = {"Regolith", "Ore", "Ice"};
    return NAMES[static_cast<u8>(kind)];
}

} // namespace vantrel
