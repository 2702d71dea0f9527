#pragma once

#include "base/types.h"

#include <array>
#include <compare>
#include <concepts>

namespace vantrel {

// A place in one of the world's lists, or none (-1). It is made from any integer and subscripts any
// list, but never turns into or compares with an index of another kind. As a subscript, none lies
// beyond every list, so `index < list.size()` rejects both none and a stale index.
template <class Tag>
struct Index {
    i32 value = -1;

    constexpr Index() = default;
    constexpr Index(std::integral auto place) : value(static_cast<i32>(place)) {}

    template <std::integral Number>
    requires(!std::same_as<Number, bool>) constexpr operator Number() const { return static_cast<Number>(value); }
    constexpr explicit operator bool() const { return value >= 0; }
    constexpr bool in(const auto& list) const { return static_cast<usize>(value) < list.size(); }

    constexpr bool operator==(const Index&) const = default;
    constexpr auto operator<=>(const Index&) const = default;
    template <std::integral Number>
    constexpr bool operator==(Number number) const {
        return static_cast<Number>(value) == number;
    }
    template <std::integral Number>
    constexpr auto operator<=>(Number number) const {
        return static_cast<Number>(value) <=> number;
    }
    template <class OtherTag>
    bool operator==(const Index<OtherTag>&) const = delete;
    template <class OtherTag>
    bool operator<=>(const Index<OtherTag>&) const = delete;
};

template <class T>
inline constexpr bool IS_INDEX = false;
template <class Tag>
inline constexpr bool IS_INDEX<Index<Tag>> = true;

using RobotIndex = Index<struct RobotTag>;
using BuildingIndex = Index<struct BuildingTag>;
using DepositIndex = Index<struct DepositTag>;
using HopperIndex = Index<struct HopperTag>;
using PortIndex = Index<struct PortTag>;
// These count within one side's list.
using BuildSiteIndex = Index<struct BuildSiteTag>;
using StoreIndex = Index<struct StoreTag>;
using WorkshopIndex = Index<struct WorkshopTag>;
using FuelPlantIndex = Index<struct FuelPlantTag>;

inline constexpr i32 NO_INDEX = -1;

using Side = u8;      // 0 or 1
using ColonyId = u32; // 0: none
using GroupId = u32;  // 0: none

template <class T>
using PerSide = std::array<T, 2>;

inline constexpr Side BOTH_SIDES[] = {0, 1};

constexpr Side other_side(Side side) { return side == 0 ? 1 : 0; }

} // namespace vantrel
