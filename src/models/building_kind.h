#pragma once

#include "base/types.h"

#include <array>
#include <optional>
#include <string_view>

namespace vantrel {

// Their numbers are stored in saves and sent to other machines, so a new kind comes last. The compiler then asks every
// table of kinds for its row.
// clang-format off
#define VANTREL_BUILDING_KINDS(X) \
    X(MainBase) X(Reactor) X(Extractor) X(Fabricator) X(RoboFactory) X(Warehouse) X(LandingPad) X(FuelPlant) \
    X(Compressor) X(Electrolyzer) X(Sabatier)
// clang-format on

#define VANTREL_ENUMERATOR(name) name,
enum class BuildingKind : u8 { VANTREL_BUILDING_KINDS(VANTREL_ENUMERATOR) };
#undef VANTREL_ENUMERATOR

#define VANTREL_KIND(name) BuildingKind::name,
inline constexpr std::array BUILDING_KINDS{VANTREL_BUILDING_KINDS(VANTREL_KIND)};
#undef VANTREL_KIND

inline constexpr std::size_t BUILDING_KIND_COUNT = BUILDING_KINDS.size();

constexpr std::size_t index_of(BuildingKind kind) { return static_cast<std::size_t>(kind); }

// A table with a row for each kind, in their order.
template <class Row, std::size_t ROW_COUNT>
constexpr std::array<Row, BUILDING_KIND_COUNT> row_per_kind(const Row (&rows)[ROW_COUNT]) {
    static_assert(ROW_COUNT == BUILDING_KIND_COUNT, "each kind of building needs a row of its own");
    return std::to_array(rows);
}

// A colony grows with these alone.
constexpr bool is_basic(BuildingKind kind) { return kind < BuildingKind::Warehouse; }

// Behind gates. The plants of the fuel chain have an open gallery, the Reactor and the LandingPad no room at all.
constexpr bool has_closed_hall(BuildingKind kind) {
    return kind <= BuildingKind::Warehouse && kind != BuildingKind::Reactor;
}

// The orders of a match and those of outside commanders know no later kinds.
constexpr bool can_be_ordered(BuildingKind kind) { return kind <= BuildingKind::FuelPlant; }

constexpr std::optional<BuildingKind> building_kind_from_byte(u8 value) {
    return value < BUILDING_KIND_COUNT ? std::optional(static_cast<BuildingKind>(value)) : std::nullopt;
}

// The enumerator's own spelling, for logs and the text form of commands.
std::string_view name_of(BuildingKind kind);

// The kind a player or a commander means by a word such as "hq" or "pad".
std::optional<BuildingKind> building_kind_from_name(std::string_view word);

} // namespace vantrel
