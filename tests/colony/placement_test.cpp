#include "colony/base.h"
#include "planet/terrain.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"

#include <set>

namespace vantrel::test {
namespace {

using namespace simulation;

class Placement : public ColonyTest {
protected:
    std::string_view verdict(BuildingKind kind, DVec3 site) {
        return placement_refusal(sim, 0, kind, site).value_or("");
    }

    // Rises southward by about this much a metre at the start, before the fine relief.
    void tilt_ground(f64 slope) {
        auto terrain = std::make_shared<Terrain>();
        constexpr usize ROWS = 64;
        TerrainGrid grid{{}, 1, ROWS};
        for (usize row = 0; row < ROWS; ++row)
            grid.heights.push_back(f32(slope * PI * PLANET_RADIUS_M * f64(row) / ROWS));
        terrain->levels = one_level(std::move(grid));
        terrain->flat = false;
        sim.terrain = terrain;
    }
};

TEST_F(Placement, EachRuleRefusesJustInsideItsDistanceAndAllowsJustOutside) {
    add_robot(sim, at(0, 0));
    EXPECT_EQ(verdict(Reactor, at(0, 50)), "СНАЧАЛА ПОСТРОЙ ШТАБ - ОН ОТКРОЕТ ЗОНУ СТРОИТЕЛЬСТВА");
    place(MainBase, at(0, 0)); // a site opens the zone and blocks like a finished building
    add(Reactor, -600, 0, 1);
    sim.hoppers.push_back({.pos = at(0, 100)});
    sim.hoppers.push_back({.pos = at(100, 0), .launch_to = at(0, -100), .state = HopperState::Flying});
    add_deposit(sim, at(-100, 0));

    const struct {
        BuildingKind kind;
        DVec3 refused, allowed;
        std::string_view text;
    } cases[] = {
        {MainBase, at(0, 500.1), at(0, 499.9), "НУЖНА СВОЯ ВАНТРЕЛА ИЛИ СВОЁ ЗДАНИЕ БЛИЖЕ 500 М"},
        {MainBase, at(-340.1, 0), at(-339.9, 0), "ТЕРРИТОРИЯ ЗАНЯТА ПРОТИВНИКОМ"},
        {Reactor, at(0, 250.1), at(0, 249.9), "ВНЕ ЗОНЫ СТРОИТЕЛЬСТВА ШТАБА (250 М)"},
        {Reactor, at(0, 134.9), at(0, 135.1), "СЛИШКОМ БЛИЗКО К ХОППЕРУ - НУЖЕН ПРОХОД 27 М"},
        {Reactor, at(0, -100), at(100, 0), "СЛИШКОМ БЛИЗКО К ХОППЕРУ - НУЖЕН ПРОХОД 27 М"},
        {Reactor, at(32.9, 0), at(33.1, 0), "РЯДОМ ЗДАНИЕ - НУЖЕН ПРОХОД 16 М"},
        {Extractor, at(-115.1, 0), at(-114.9, 0), "НУЖНА ЗАЛЕЖЬ"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(verdict(c.kind, c.refused), c.text);
        EXPECT_EQ(verdict(c.kind, c.allowed), "") << c.text;
    }
}

TEST_F(Placement, AnEmptyDepositTakesNoExtractorAndStillKeepsOthersOff) {
    sim.deposit_seed = 42;
    regen_deposits_near(sim, at(0, 0), 1000);
    Deposit& deposit = sim.deposits.at(0);
    add_building(sim, MainBase, point_on_ring(deposit.normal, 100, 0));
    deposit.amount = 0;

    EXPECT_EQ(verdict(Extractor, deposit.normal), "НУЖНА ЗАЛЕЖЬ");
    EXPECT_EQ(verdict(Reactor, point_on_ring(deposit.normal, deposit.radius_m + 17.9, PI)), "СЛИШКОМ БЛИЗКО К ЗАЛЕЖИ");
    EXPECT_EQ(verdict(Reactor, point_on_ring(deposit.normal, deposit.radius_m + 18.1, PI)), "");
}

TEST_F(Placement, AnExtractorBearsASlopeThatOtherKindsDoNot) {
    add(MainBase, 100, 0);
    add_deposit(sim, at(0, 0));
    bool only_extractor = false;
    for (f64 slope = 0; slope < 1.5; slope += 0.02) {
        tilt_ground(slope);
        only_extractor |= verdict(Extractor, at(0, 0)) == "" && verdict(Fabricator, at(0, 0)) == "СЛИШКОМ КРУТО";
    }
    EXPECT_TRUE(only_extractor);
    EXPECT_EQ(verdict(Extractor, at(0, 0)), "СЛИШКОМ КРУТО");
}

TEST_F(Placement, ASurveyJudgesEverySiteAsASingleQuestionWould) {
    sim.rock_field = sim.deposit_seed = 42;
    regen_deposits_near(sim, at(0, 0), 2000);
    const DVec3 centre = sim.deposits.at(0).normal;
    add_building(sim, MainBase, point_on_ring(centre, 80, 0));
    add_robot(sim, point_on_ring(centre, 700, PI));

    const PlacementSurvey survey(sim, 0, centre, 600);
    std::set<PlacementRefusal> seen;
    for (int k = 0; k < 3000; ++k) {
        const DVec3 site = point_on_ring(centre, k * 0.2, k * GOLDEN_ANGLE);
        const BuildingKind kind = BUILDING_KINDS[k % BUILDING_KIND_COUNT];
        ASSERT_EQ(survey.refusal(kind, site), placement_refusal(sim, 0, kind, site));
        seen.insert(survey.refusal(kind, site));
    }
    EXPECT_EQ(seen.size(), 7u);
}

TEST_F(Placement, ASiteScoreFollowsTheGroundItIsAskedAbout) {
    EXPECT_EQ(site_score(sim, {1, 1}, at(0, 0)), 1.0f);
    tilt_ground(2);
    EXPECT_EQ(site_score(sim, {1, 1}, at(0, 0)), 0.0f);
}

TEST_F(Placement, ASiteIsPaidForAndPartlyRefunded) {
    add(MainBase, 0, 0);
    player.resources = {.metal = 79.98f, .regolith = 200};
    run_ticks(sim, 3);
    place(Reactor, at(50, 0));
    EXPECT_EQ(sim.last_refusal[0].reason, "НЕ ХВАТАЕТ РЕСУРСОВ");
    EXPECT_EQ(sim.last_refusal[0].tick, 3u);
    EXPECT_TRUE(lines.contains("sim PlaceBuilding: сторона 0 Reactor — ОТКАЗ: НЕ ХВАТАЕТ РЕСУРСОВ (тик 3)"));

    player.resources.metal = 79.995f;
    place(Reactor, at(50, 0));
    EXPECT_EQ(player.resources.regolith, 80);
    const f32 metal = player.resources.metal;
    apply(cmd::RemoveBuilding{1, 1});
    apply(cmd::RemoveBuilding{0, 2});
    ASSERT_EQ(sim.buildings.size(), 2u);

    apply(cmd::RemoveBuilding{0, 1});
    EXPECT_EQ(player.resources.regolith, 80 + 90);
    EXPECT_EQ(player.resources.metal, metal + 60);
    apply(cmd::RemoveBuilding{0, add(Reactor, 50, 0)});
    EXPECT_EQ(player.resources.regolith, 80 + 90 + 60);
    EXPECT_EQ(player.resources.metal, metal + 60 + 40);
}

} // namespace
} // namespace vantrel::test
