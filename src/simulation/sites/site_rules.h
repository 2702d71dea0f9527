#pragma once

#include "models/objects.h"
#include "planet/deposit.h"
#include "planet/scatter.h"
#include "simulation/world/building.h"
#include "vocabulary/hopper.h"

#include <optional>
#include <span>
#include <string_view>
#include <vector>

// The placement rules over a plain view, which is filled from the world or from a snapshot.
namespace vantrel {
struct Terrain;
}

namespace vantrel::simulation {

// None: the building may stand there.
using PlacementRefusal = std::optional<std::string_view>;

namespace refusal {
inline constexpr std::string_view OUT_OF_REACH = "НУЖНА СВОЯ ВАНТРЕЛА ИЛИ СВОЁ ЗДАНИЕ БЛИЖЕ 500 М";
inline constexpr std::string_view ENEMY_TERRITORY = "ТЕРРИТОРИЯ ЗАНЯТА ПРОТИВНИКОМ";
inline constexpr std::string_view NO_MAIN_BASE = "СНАЧАЛА ПОСТРОЙ ШТАБ - ОН ОТКРОЕТ ЗОНУ СТРОИТЕЛЬСТВА";
inline constexpr std::string_view OUTSIDE_ZONE = "ВНЕ ЗОНЫ СТРОИТЕЛЬСТВА ШТАБА (250 М)";
inline constexpr std::string_view TOO_STEEP = "СЛИШКОМ КРУТО";
inline constexpr std::string_view NEAR_ROCK = "СЛИШКОМ БЛИЗКО К КАМНЮ - НУЖЕН ПРОХОД 6 М";
inline constexpr std::string_view NEAR_HOPPER = "СЛИШКОМ БЛИЗКО К ХОППЕРУ - НУЖЕН ПРОХОД 27 М";
inline constexpr std::string_view NEAR_BUILDING = "РЯДОМ ЗДАНИЕ - НУЖЕН ПРОХОД 16 М";
inline constexpr std::string_view NEEDS_DEPOSIT = "НУЖНА ЗАЛЕЖЬ";
inline constexpr std::string_view NEAR_DEPOSIT = "СЛИШКОМ БЛИЗКО К ЗАЛЕЖИ";
inline constexpr std::string_view CANNOT_AFFORD = "НЕ ХВАТАЕТ РЕСУРСОВ";
} // namespace refusal

inline constexpr f64 COLONY_REACH_M = 500;
inline constexpr f64 BUILD_ZONE_M = 250;

struct SiteCircle {
    DVec3 centre;
    f64 radius_m = 0;
};

struct SiteBuilding {
    DVec3 normal;
    BuildingKind kind = BuildingKind::MainBase;
    Side faction = 0;
    BuildingState state = BuildingState::Operational;
    f32 health = 0;
};

struct SiteSurroundings {
    const SpecTable* specs = nullptr;
    const Terrain* terrain = nullptr;
    std::vector<SiteBuilding> buildings;
    std::vector<SiteCircle> rocks;
    std::vector<SiteCircle> hoppers;       // with the reach of their ramps
    std::vector<SiteCircle> deposits;      // other kinds keep off these
    std::vector<SiteCircle> rich_deposits; // an Extractor needs one of these
    std::vector<DVec3> robots;             // of the side that wants to build

    void add_hopper_at(DVec3 place);
    void add_rocks(std::span<const RockDisc> discs);

    // From a world or its snapshot: the robots from which a site within `reach_m` of the centre can be reached.
    void add_robots(const auto& world, Side side, DVec3 centre, f64 reach_m) {
        for (usize unit = 0; unit < world.unit_pos.size(); ++unit)
            if (world.unit_side[unit] == side && world.unit_state[unit] != UnitState::Dead &&
                is_within(centre, world.unit_pos[unit], reach_m + COLONY_REACH_M))
                robots.push_back(world.unit_pos[unit]);
    }
};

// Whatever a side builds has a robot or a building of its own near.
PlacementRefusal reach_refusal(const SiteSurroundings& around, Side side, DVec3 site);

// A MainBase keeps away from the enemy's buildings.
PlacementRefusal territory_refusal(const SiteSurroundings& around, Side side, DVec3 site);

// Every other kind stands near a MainBase of its side.
PlacementRefusal zone_refusal(const SiteSurroundings& around, Side side, DVec3 site);

// The ground, then rocks, hoppers, buildings and deposits.
PlacementRefusal check_site_clearance(const SiteSurroundings& around, BuildingKind kind, DVec3 site);

// The relief that every kind but the Extractor needs.
bool is_level_ground(const Terrain& terrain, DVec3 site, f64 radius_m);

} // namespace vantrel::simulation
