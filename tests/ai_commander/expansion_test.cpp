#include "ai_commander/colony/build_order.h"
#include "ai_commander/expansion/expand.h"
#include "ai_commander/expansion/expeditions.h"
#include "ai_commander/expansion/hopper_trip.h"
#include "ai_commander/expansion/olympus.h"
#include "ai_commander/expansion/sites.h"
#include "scene.h"
#include "vocabulary/hopper.h"

#include <gtest/gtest.h>

namespace vantrel::ai_commander {
namespace {

Scene colony_seen_from_above() {
    Scene scene;
    scene.add_colony(at(0)).kinds_present = kind_bit(BuildingKind::MainBase);
    scene.add_robots(12, at(30));
    scene.put_camera(at(0), SEARCH_ALTITUDE_M);
    return scene;
}

void add_hopper(Scene& scene, DVec3 place, f32 fuel_kg) {
    scene.view.hoppers = {{.faction = 1, .normal = place, .fuel_kg = fuel_kg, .pad_idx = 0}};
}

TEST(Expansion, JudgesEachDepositByTheFirstReasonAgainstIt) {
    using enum SiteVerdict;
    Scene scene = colony_seen_from_above();
    scene.add_building(BuildingKind::Reactor, at(2'000), 0);
    scene.ai.expeditions = {{{0}, at(-3'000)}};
    const std::pair<AiVisibleDeposit, SiteVerdict> cases[] = {
        {scene.add_deposit(at(701)), Free},
        {scene.add_deposit(at(699)), NearColony},
        {scene.add_deposit(at(900), 100), Unsuitable},
        {scene.add_deposit(at(900), 500, DepositKind::Ice), Unsuitable},
        {scene.add_deposit(at(2'259)), NearEnemy},
        {scene.add_deposit(at(-2'350)), NearExpedition},
        {scene.add_deposit(at(6'001)), TooFar},
    };
    scene.run([&](Decision& d) {
        for (const auto& [deposit, verdict] : cases)
            EXPECT_EQ(SiteJudge(d, 6'000).judge(deposit), verdict) << deposit.cell.lon;
    });
}

TEST(Expansion, TakesTheNearestSiteThenTheRicherAndNeverSendsARobotTwice) {
    Scene scene = colony_seen_from_above();
    scene.add_deposit(at(0, 1'400), 900);
    scene.add_deposit(at(1'000), 300);
    scene.add_deposit(at(-1'000), 400);
    const std::vector<WorldCommand> commands = scene.decide();
    ASSERT_EQ(scene.ai.expeditions.size(), 3u);
    for (int i = 0; const DVec3 site : {at(-1'000), at(1'000), at(0, 1'400)}) {
        EXPECT_EQ(scene.ai.expeditions[i].deposit_centre, site);
        EXPECT_EQ(std::get<cmd::MatchOrder>(commands.at(i)).ids, RobotList{i});
        ++i;
    }
}

TEST(Expansion, SiteThatNobodyCanBeSparedForDoesNotStopTheBuilding) {
    Scene scene = colony_seen_from_above();
    scene.add_building(BuildingKind::MainBase);
    scene.add_colony(at(1'000)).kinds_present = kind_bit(BuildingKind::MainBase);
    scene.add_robots(1, at(1'000), UnitRole::Carrier);
    scene.add_deposit(at(1'900));
    EXPECT_TRUE(scene.await<cmd::PlaceBuilding>(300));
    EXPECT_TRUE(scene.ai.expeditions.empty());
}

TEST(Expansion, FounderAtABareSiteIsServedBeforeAnythingElse) {
    Scene scene = colony_seen_from_above();
    scene.add_building(BuildingKind::MainBase);
    scene.add_deposit(at(-900));
    scene.add_colony(at(2'000));
    scene.add_robots(1, at(2'010));
    EXPECT_EQ(scene.await<cmd::PlaceBuilding>(30).value().normal, at(2'000));
    EXPECT_TRUE(scene.ai.expeditions.empty());
}

TEST(Expansion, ExpeditionFoundsAColonyOrIsGivenUp) {
    Scene scene = colony_seen_from_above();
    scene.ai.expeditions = {{{0}, at(900), at(950), scene.view.tick}, {{1}, at(-500), at(-550), scene.view.tick}};
    scene.view.units[0].normal = at(854.9);
    scene.view.units[2].normal = at(900);
    scene.run(settle_expeditions);
    EXPECT_EQ(scene.ai.colonies.size(), 1u);

    scene.view.units[0].normal = at(855.1);
    scene.view.tick += 57'000;
    scene.run(settle_expeditions);
    EXPECT_EQ(scene.ai.colonies.at(scene.ai.colony_cursor).centre, at(900));
    EXPECT_EQ(scene.ai.expeditions.size(), 1u);

    scene.view.tick += 1;
    scene.run(settle_expeditions);
    EXPECT_TRUE(scene.ai.expeditions.empty());
}

TEST(Expansion, DryAttemptSendsProbesUnlessTheyAreSwitchedOff) {
    for (const bool switched_off : {false, true}) {
        Scene scene = colony_seen_from_above();
        scene.config.noprospect = switched_off;
        scene.await<cmd::DeclareWar>(200);
        EXPECT_EQ(scene.ai.prospect_scans, switched_off ? 0u : 1u);
    }
}

TEST(HopperTrip, IsBegunOnlyWhenTheLaunchWouldBeAccepted) {
    const f32 enough_kg = fuel_needed_kg(5'062, 1);
    EXPECT_NEAR(simulation::hopper_range_m(enough_kg, 1), 5'062, 5);
    for (const auto& [site_m, fuel_kg, flies] :
         {std::tuple{5'000.0, enough_kg, true}, {5'000, 0.9f * enough_kg, false}, {1'400, 7'600.0f, false}}) {
        Scene scene = colony_seen_from_above();
        add_hopper(scene, at(0), fuel_kg);
        scene.add_deposit(at(site_m));
        EXPECT_TRUE(is<cmd::MatchOrder>(scene.run(expand, at(0))));
        EXPECT_EQ(scene.ai.hopper_trip.has_value(), flies) << site_m << " m, " << fuel_kg << " kg";
    }
}

TEST(HopperTrip, TakesItsFounderFromBesideThePad) {
    Scene scene = colony_seen_from_above();
    add_hopper(scene, at(-3'000), 7'600);
    scene.add_deposit(at(4'000));
    scene.add_deposit(at(5'000));
    scene.run(expand, at(0));
    EXPECT_FALSE(scene.ai.hopper_trip);
    scene.add_robots(1, at(-3'100));
    scene.run(expand, at(0));
    EXPECT_EQ(scene.ai.hopper_trip.value().passengers, RobotList{12});
}

TEST(HopperTrip, KeepsItsSiteAndItsFounderWhileOthersWalk) {
    Scene scene = colony_seen_from_above();
    add_hopper(scene, at(0), 7'600);
    scene.add_deposit(at(4'000));
    scene.add_deposit(at(-5'000));
    scene.decide();
    EXPECT_EQ(scene.ai.hopper_trip.value().deposit, at(4'000));
    EXPECT_EQ(scene.ai.expeditions.at(0).deposit_centre, at(-5'000));
    EXPECT_NE(scene.ai.expeditions.at(0).crew, scene.ai.hopper_trip->passengers);
}

TEST(HopperTrip, OutlastsAnyFlightAndLetsItsCrewOutWhenItFails) {
    Scene scene = colony_seen_from_above();
    add_hopper(scene, at(0), 7'600);
    scene.add_deposit(at(5'000));
    scene.run(expand, at(0));
    EXPECT_EQ(as<cmd::HopperBoard>(scene.run(step_hopper_trip)).ids, RobotList{0});
    AiVisibleHopper& hopper = scene.view.hoppers[0];
    hopper.passengers = 1;
    EXPECT_TRUE(is<cmd::HopperLaunch>(scene.run(step_hopper_trip)));

    hopper.state = HopperState::Flying;
    scene.view.tick += 20'000;
    EXPECT_FALSE(scene.run(step_hopper_trip));
    hopper.state = HopperState::LandedWild;
    hopper.normal = at(4'000);
    scene.view.tick += 7'200;
    EXPECT_FALSE(is<cmd::HopperUnload>(scene.run(step_hopper_trip)));
    scene.view.tick += 1;
    EXPECT_TRUE(is<cmd::HopperUnload>(scene.run(step_hopper_trip)));
    EXPECT_FALSE(scene.ai.hopper_trip);
}

TEST(HopperTrip, PassengersWithoutATripAreLetOutButNotThroughTheRampOfTheFirstLanding) {
    const struct {
        u32 alive;
        bool ramp_open;
        bool let_out;
    } cases[] = {{3, false, true}, {2, false, false}, {2, true, true}};
    for (const auto& [alive, ramp_open, let_out] : cases) {
        Scene scene;
        add_hopper(scene, at(0), 0);
        scene.view.hoppers[0].passengers = 2;
        scene.view.hoppers[0].ramp_open = ramp_open;
        scene.view.vantrel_alive = alive;
        EXPECT_EQ(bool{scene.run(step_hopper_trip)}, let_out) << alive << ramp_open;
    }
}

Scene colony_below_the_mountain(f64 distance_m) {
    const DVec3 base = point_on_ring(olympus_target(1), distance_m, 1);
    Scene scene;
    scene.config.olympus_at = 1;
    scene.config.olympus_units = 5;
    scene.add_colony(base);
    scene.add_robots(10, base);
    scene.put_camera(base, COLONY_ALTITUDE_M);
    add_hopper(scene, base, 7'600);
    return scene;
}

TEST(Olympus, MissionScansThenFliesAFullCrew) {
    Scene scene = colony_below_the_mountain(150'000);
    EXPECT_EQ(as<cmd::AiCameraLook>(scene.run(step_olympus)).altitude_m, 250'000);

    scene.add_deposit(olympus_target(1));
    scene.view.hoppers[0].fuel_kg = 6'000;
    EXPECT_FALSE(scene.run(step_olympus));
    scene.view.hoppers[0].fuel_kg = 7'600;
    scene.view.units[9].role = UnitRole::Carrier;
    EXPECT_FALSE(scene.run(step_olympus));
    scene.view.units[9].role = UnitRole::Gathering;

    const log::Capture lines;
    EXPECT_EQ(as<cmd::MatchOrder>(scene.run(step_olympus)).ids.size(), 10u);
    EXPECT_EQ(scene.ai.olympus, HopperTripState::InFlight);
    EXPECT_TRUE(lines.contains("экипаж 10 собирается к ракете, до Олимпа 150 км"));
}

TEST(Olympus, MissionIsLeftAloneOutOfRangeAndOverOnTheMountain) {
    Scene distant = colony_below_the_mountain(500'000);
    EXPECT_FALSE(distant.run(step_olympus));
    EXPECT_EQ(distant.ai.olympus, HopperTripState::Idle);

    Scene settled = colony_below_the_mountain(35'000);
    EXPECT_FALSE(settled.run(step_olympus));
    EXPECT_EQ(settled.ai.olympus, HopperTripState::Done);
}

} // namespace
} // namespace vantrel::ai_commander
