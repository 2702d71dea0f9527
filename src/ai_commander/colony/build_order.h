#pragma once

#include "ai_commander/view.h"
#include "models/objects.h"

#include <optional>
#include <span>

namespace vantrel::ai_commander {

constexpr u16 kind_bit(BuildingKind kind) { return static_cast<u16>(1u << static_cast<u32>(kind)); }

constexpr u8 given_up_bit(BuildingKind kind) { return static_cast<u8>(1u << (static_cast<u32>(kind) % 8)); }

u32 count_of(std::span<const AiVisibleBuilding> buildings, BuildingKind kind);

// What a colony with a working MainBase needs next, going by its stores, power and deposits.
std::optional<BuildingKind> build_order_rules(const AiWorldView& view, std::span<const AiVisibleBuilding> buildings,
                                              u32 robots, u8 given_up, DVec3 centre);

// The next kind of the fixed list that the colony's head count has unlocked.
std::optional<BuildingKind> build_order_sequence(std::span<const AiVisibleBuilding> buildings, u32 robots, u8 given_up);

struct Price {
    f32 metal = 0;
    f32 regolith = 0;
};

bool affordable(const Resources& stock, Price price);

// The stock would pay for a new colony's MainBase, Extractor and Reactor.
bool kit_affordable(const SpecTable& specs, const Resources& stock);

} // namespace vantrel::ai_commander
