#pragma once

#include <array>
#include <optional>
#include <string_view>

#include "base/types.h"

namespace vantrel {

// The values are stored in saves, snapshots and commands.
enum class BuildingKind : u8 {
    MainBase,
    Reactor,
    Extractor,
    Fabricator,
    RoboFactory,
    Warehouse,
    LandingPad,
    FuelPlant,
    Compressor,
    Electrolyzer,
    Sabatier,
};

inline constexpr std::size_t BUILDING_KIND_COUNT = 11;

inline constexpr std::array<BuildingKind, BUILDING_KIND_COUNT> BUILDING_KINDS{
    BuildingKind::MainBase,    BuildingKind::Reactor,      BuildingKind::Extractor,  BuildingKind::Fabricator,
    BuildingKind::RoboFactory, BuildingKind::Warehouse,    BuildingKind::LandingPad, BuildingKind::FuelPlant,
    BuildingKind::Compressor,  BuildingKind::Electrolyzer, BuildingKind::Sabatier};

constexpr std::size_t index_of(BuildingKind kind) { return static_cast<std::size_t>(kind); }

constexpr std::optional<BuildingKind> building_kind_from_byte(u8 value) {
    return value < BUILDING_KIND_COUNT ? std::optional(static_cast<BuildingKind>(value)) : std::nullopt;
}

// The enumerator's own spelling, for logs and the text form of commands.
std::string_view name_of(BuildingKind kind);

// The kind a player or a commander means by a word such as "hq" or "pad".
std::optional<BuildingKind> building_kind_from_name(std::string_view word);

} // namespace vantrel
