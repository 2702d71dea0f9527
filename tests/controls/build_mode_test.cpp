#include "app/build_mode/placement_verdict.h"
#include "app/commands/queries.h"
#include "app/frame/frame.h"
#include "planet/scatter.h"
#include "player.h"
#include "simulation/sites/placement.h"

#include <algorithm>

namespace vantrel::test {
namespace {

using namespace cmd;
using enum BuildingKind;
namespace refusal = simulation::refusal;

class Placing : public Player {
protected:
    std::string_view verdict(BuildingKind kind, DVec3 site, Side side = 0) {
        return placement_verdict(*app.world, *app.world->host.latest_snapshot(), kind, site, side).message;
    }

    f64 radius_m(BuildingKind kind) { return objects::spec(*sim().specs, kind).radius; }

    const BuildingIndex base = add_building(sim(), MainBase, at(0, 0));
};

TEST_F(Placing, TheVerdictNamesTheFirstRuleThatIsBroken) {
    constexpr std::string_view ALLOWED = "МОЖНО СТРОИТЬ";
    add_deposit(sim(), at(-100, 0));
    add_deposit(sim(), at(-100, 100), DepositKind::Regolith, 0);
    add_robot(sim(), at(0, 100), 1);
    EXPECT_EQ(verdict(Reactor, at(100, 0)), ALLOWED);
    EXPECT_EQ(verdict(Reactor, at(100, 0), 1), refusal::NO_MAIN_BASE);
    EXPECT_EQ(verdict(Reactor, at(251, 0)), refusal::OUTSIDE_ZONE);
    EXPECT_EQ(verdict(Reactor, at(25, 0)), refusal::NEAR_BUILDING);
    EXPECT_EQ(verdict(Reactor, at(radius_m(Reactor) + 1.9, 100)), "МЕШАЕТ ВАНТРЕЛА");
    EXPECT_EQ(verdict(Reactor, at(radius_m(Reactor) + 2.1, 100)), ALLOWED);
    EXPECT_EQ(verdict(Reactor, at(-100, 0)), refusal::NEAR_DEPOSIT);
    EXPECT_EQ(verdict(Extractor, at(-100, 0)), ALLOWED);
    EXPECT_EQ(verdict(Extractor, at(-100, 100)), refusal::NEEDS_DEPOSIT);

    add_building(sim(), FuelPlant, at(0, -200));
    EXPECT_EQ(verdict(LandingPad, at(100, 0)), ALLOWED);
    EXPECT_TRUE(verdict(LandingPad, at(100, 50)).starts_with("СНАЧАЛА ТОПЛИВНЫЙ ЗАВОД"));

    sim().hoppers.push_back({.pos = at(0, 200)});
    EXPECT_EQ(verdict(Reactor, at(radius_m(Reactor) + 26.9, 200)), refusal::NEAR_HOPPER);
    EXPECT_EQ(verdict(Reactor, at(radius_m(Reactor) + 27.1, 200)), ALLOWED);

    app.world->rock_field = 42;
    std::vector<RockDisc> rocks;
    scatter::placement_rocks(42, at(50'000, 0), angle_of_metres(1000), rocks);
    add_robot(sim(), point_beside(rocks.at(0).centre, 100, 0));
    EXPECT_EQ(verdict(MainBase, rocks[0].centre), refusal::NEAR_ROCK);
}

TEST_F(Placing, TheGhostSaysYesWhereverTheWorldWill) {
    add_robot(sim(), at(900, 0));
    add_building(sim(), Reactor, at(-600, 0), 1);
    for (const BuildingKind kind : {MainBase, Reactor}) {
        usize allowed = 0;
        for (int k = 0; k < 400; ++k) {
            const DVec3 site = point_on_ring(at(0, 0), 20 + 4 * k, k * GOLDEN_ANGLE);
            const bool by_world = !simulation::placement_refusal(sim(), 0, kind, site);
            ASSERT_EQ(verdict(kind, site) == "МОЖНО СТРОИТЬ", by_world) << name_of(kind) << k;
            allowed += by_world;
        }
        EXPECT_GT(allowed, 20u);
    }
}

TEST_F(Placing, TheGhostFollowsThePointerAndAClickFoundsIt) {
    order(BuildBegin{Reactor});
    click(LEFT, at(10, 0));
    drain();
    EXPECT_EQ(answer_query(app, query::PlacementValid{}).message, refusal::NEAR_BUILDING);

    click(LEFT, at(100, 20));
    drain();
    EXPECT_FALSE(app.world->build_mode);
    EXPECT_EQ(sim().buildings.size(), 1u) << "what the executor pushes waits for the next drain";
    drain();
    ASSERT_EQ(sim().buildings.size(), 2u);
    EXPECT_LT(distance_m(sim().buildings[1].normal, at(100, 20)), 0.05);
}

TEST_F(Placing, TheGhostStaysUnderAPointerThatRestsWhileTheCameraSinks) {
    const DVec3 site = at(100, 20);
    app.view.camera.set_altitude(250);
    const Vec2 pixel = pixel_of(site);
    app.view.camera.set_altitude(400);
    order(BuildBegin{Reactor});
    play({event::CursorMoved{pixel}});
    drain();
    app.view.camera.set_altitude(250);
    play({event::MouseButton{LEFT, true, pixel}});
    drain();
    EXPECT_LT(distance_m(std::get<PlaceBuilding>(app.bus.pending.at(0).command).normal, site), 0.05);

    app.stepped = true;
    order(BuildBegin{Reactor});
    play({event::CursorMoved{pixel}});
    drain();
    app.view.camera.set_altitude(300);
    run_frame(app, 0.01);
    EXPECT_LT(length(pixel_of(app.world->build_mode.value().ghost.value().pos) - pixel), 1);
}

TEST_F(Placing, TheRightClickThatCancelsSendsNobody) {
    order(Select{{add_robot(sim(), at(50, 0))}});
    order(BuildBegin{Reactor});
    play({event::MouseButton{RIGHT, true, {100, 100}}});
    EXPECT_EQ(drain(), texts({BuildCancel{}}));
    play({event::MouseButton{RIGHT, false, {100, 100}}});
    EXPECT_EQ(drain(), Lines{});
    EXPECT_EQ(answer_query(app, query::PlacementValid{}).message, "НЕТ ПРИЗРАКА");
}

TEST_F(Placing, OnlyASingleRestingFingerPlaces) {
    using event::Touch;
    order(BuildBegin{Reactor});
    const Touch down{Touch::Started, 1, {960, 400}}, up{Touch::Ended, 1, {960, 400}};
    play({down, Touch{Touch::Started, 2, {100, 100}}, Touch{Touch::Ended, 2, {100, 100}}, up});
    play({down, Touch{Touch::Moved, 1, {990, 400}}, Touch{Touch::Moved, 1, {960, 400}}, up});
    EXPECT_EQ(drain_orders(), Lines{});
    play({down, up});
    EXPECT_EQ(drain_orders(), texts({BuildMove{{0.5f, 0}}, BuildConfirm{}}));
}

TEST_F(Placing, ThePriceIsCheckedAtTheStartAndAtTheEnd) {
    order(BuildBegin{Reactor});
    sim().sides[0].resources = {.metal = 79.9f, .regolith = 500};
    click(LEFT, at(100, 0));
    drain();
    EXPECT_EQ(app.world->build_mode.value().banner.message, refusal::CANNOT_AFFORD);

    order(BuildBegin{Reactor});
    EXPECT_FALSE(app.world->build_mode);
    EXPECT_EQ(app.notice.text, "НЕ ХВАТАЕТ РЕСУРСОВ: НУЖНО 80М/120Р - ЕСТЬ 79М/500Р");

    add_building(sim(), Reactor, at(-100, 0));
    add_building(sim(), Fabricator, at(-100, 100));
    sim().sides[0].resources.metal = 79.9997f; // enough for the world
    order(BuildBegin{Reactor});
    click(LEFT, at(100, 0));
    drain();
    drain();
    EXPECT_EQ(sim().buildings.size(), 4u);
}

TEST_F(Placing, NobodySpendsTheMetalOfHisFirstWorkshopUnwarned) {
    for (const auto& [metal, advice] : {std::pair{190.0f, "СНАЧАЛА РЕАКТОР И ЦЕХ - БЕЗ НИХ НЕ БУДЕТ МЕТАЛЛА"},
                                        {99.9997f, "СНАЧАЛА ЕЩЁ ОДИН ШТАБ И ЦЕХ - БЕЗ НИХ НЕ БУДЕТ МЕТАЛЛА"}}) {
        sim().sides[0].resources = {.metal = metal, .regolith = 190};
        order(BuildBegin{RoboFactory});
        EXPECT_FALSE(app.world->build_mode);
        EXPECT_EQ(app.notice.text, advice);
    }

    add_building(sim(), Reactor, at(-100, 0));
    add_building(sim(), RoboFactory, at(-100, 100));
    sim().sides[0].resources.metal = 10;
    order(BuildBegin{Fabricator});
    EXPECT_EQ(app.notice.text, "НУЖНО 40М - ЕСТЬ 10М. НА СНОС: ФАБРИКА - ПОЛОВИНА ЦЕНЫ ВЕРНЁТСЯ");
}

TEST_F(Placing, TheNextChoiceEndsTheRefusalOfACardButNotThatOfASite) {
    const Resources enough = std::exchange(sim().sides[0].resources, {});
    order(BuildBegin{Reactor});
    EXPECT_TRUE(app.notice.is_refusal());
    sim().sides[0].resources = enough;
    order(BuildBegin{Reactor});
    EXPECT_FALSE(app.notice.is_refusal());

    sim().tick = 1;
    order(PlaceBuilding{0, Reactor, at(25, 0), tangent_basis(at(25, 0)).first});
    catch_up();
    order(BuildBegin{Reactor});
    EXPECT_TRUE(app.world->build_mode);
    EXPECT_TRUE(app.notice.is_refusal()) << app.notice.text;
}

TEST_F(Placing, ThereIsNoGhostInSpace) {
    app.view.camera.set_altitude(20'000'000);
    order(BuildBegin{Reactor});
    order(BuildMove{{0.9f, 0.9f}});
    EXPECT_FALSE(app.world->build_mode.value().ghost);
    EXPECT_EQ(app.world->build_mode->banner.message, "НАВЕДИ НА ПОВЕРХНОСТЬ");
}

TEST_F(Placing, TheSiteGridAgreesWithTheGhostAndKeepsItsLattice) {
    World& world = *app.world;
    world.rock_field = 42;
    world.snapshot = world.host.latest_snapshot();
    order(BuildBegin{Reactor});
    const auto sweep = [&] {
        while (update_site_grid(world, app.view.camera, app.view.aspect())) {
        }
        return world.build_mode->grid.cells;
    };
    const std::vector<SiteCell> before = sweep();
    app.view.camera.set_focus(at(33, 0));
    usize buildable = 0, kept = 0;
    const std::vector<SiteCell> cells = sweep();
    for (const SiteCell& cell : cells) {
        ASSERT_EQ(cell.suitability > 0.75f, placement_verdict(world, *world.snapshot, Reactor, cell.pos, 0).valid);
        buildable += cell.suitability > 0.75f;
        kept += std::ranges::count(before, cell.pos, &SiteCell::pos);
    }
    EXPECT_GT(buildable, 0u);
    EXPECT_LT(buildable, cells.size());
    EXPECT_GT(kept, cells.size() / 2);
    EXPECT_LT(kept, cells.size());
}

TEST_F(Placing, BuildAtIsRefusedInTheOrderReachGroundPrice) {
    const auto refused = [this](BuildingKind kind, DVec3 site) {
        order(BuildAt{0, kind, site * 3.0});
        drain();
        return std::exchange(app.world->refusals[0], {}).reason;
    };
    EXPECT_EQ(refused(Reactor, at(600, 0)), refusal::OUT_OF_REACH);
    EXPECT_EQ(refused(Reactor, at(400, 0)), refusal::OUTSIDE_ZONE);
    EXPECT_EQ(refused(Reactor, at(100, 0)), "");
    EXPECT_EQ(refused(Reactor, at(-100, 0)), refusal::CANNOT_AFFORD);
    EXPECT_EQ(sim().buildings.size(), 2u);
}

TEST_F(Placing, DemolishAtTakesOnlyAnOwnBuildingWithinReach) {
    add_building(sim(), Reactor, at(32, 0), 1);
    order(DemolishAt{0, at(31, 0)});
    EXPECT_EQ(drain(), Lines{});
    EXPECT_EQ(app.world->refusals[0].reason, "НЕТ СВОЕГО ЗДАНИЯ В 30 М");
    order(DemolishAt{0, at(29, 0)});
    EXPECT_EQ(drain(), texts({RemoveBuilding{0, base}}));
}

} // namespace
} // namespace vantrel::test
