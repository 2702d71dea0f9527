#include "scene.h"

#include <gtest/gtest.h>

namespace vantrel::ai_commander {
namespace {

TEST(Commander, SeedAndSideDecideItsTemperAndHome) {
    AiCommander one = create(42, 1);
    EXPECT_EQ(one.rng.state, 0xeb4e1dd9cea00435u);
    EXPECT_NEAR(one.war_threshold, 1.397182, 1e-6);
    EXPECT_FALSE(one.strike_all);
    EXPECT_LT(distance_m(scatter_home(one, at(0)), point_on_ring(at(0), 5'654.03, 4.182371)), 0.01);

    const AiCommander zero = create(42, 0);
    EXPECT_EQ(zero.rng.state, 0x07d62f3404c8c7ebu);
    EXPECT_NEAR(zero.war_threshold, 1.545884, 1e-6);
    EXPECT_FALSE(zero.strike_all);
}

TEST(Commander, RestoredOneKeepsItsColoniesAndForgetsWhatItWasDoing) {
    Scene scene;
    for (const f64 east : {0, 900, 1'800}) scene.add_colony(at(east)).failures = 5;
    scene.ai.colonies[1].given_up = 4;
    scene.ai.colony_cursor = 7;
    scene.ai.home = at(0) * 2.0;
    scene.ai.war_confirmations = 1;

    const AiCommander ai = restore(save_state(scene.ai), 1'000);
    EXPECT_EQ(ai.rng.state, scene.ai.rng.state);
    EXPECT_EQ(attention_text(ai), "Colony(2)");
    EXPECT_EQ(ai.home, at(0));
    EXPECT_EQ(ai.colonies[1].centre, at(900));
    EXPECT_EQ(ai.colonies[1].given_up, 4);
    EXPECT_EQ(ai.colonies[1].failures, 0u);
    EXPECT_EQ(ai.war_confirmations, 0);
    EXPECT_EQ(ai.next_decision_tick, 1'060u);
    EXPECT_EQ(restore({.colony_cursor = 3}, 0).phase, AiPhase::Start);
}

TEST(Commander, RecordWithAZeroOrNonFiniteVectorIsUnsound) {
    EXPECT_TRUE(is_sound({.colonies = {{at(0), at(50)}}}));
    EXPECT_FALSE(is_sound({.home = {}}));
    EXPECT_FALSE(is_sound({.home_copy = {INF, 0, 0}}));
    EXPECT_FALSE(is_sound({.colonies = {{at(0), {0, std::nan(""), 1}}}}));
}

TEST(Camera, SeesFartherFromHigherUp) {
    for (const auto& [altitude_m, radius_m] :
         {std::pair{5.0, 25.0}, {1'300, 300.13}, {2'800, 646.43}, {14'000, 3'232.15}, {50'000, 23'315.38}})
        EXPECT_NEAR(view_radius_m(altitude_m), radius_m, 0.01) << altitude_m;
    EXPECT_LT(view_radius_m(1e9), PLANET_RADIUS_M * PI / 2) << "never beyond the horizon";
}

TEST(Camera, CrossesAThousandKilometresIn36SecondsAndKeepsTheTickItSettled) {
    AiCamera camera = camera_at_rest(at(0));
    camera.target = great_circle_step(at(0), {1, 0, 0}, angle_of_metres(1e6));
    for (u64 tick = 0; tick < 2'000; ++tick) glide(camera, tick, TICK_DT);
    EXPECT_EQ(camera.settled_since_tick, 1'071u);
}

TEST(Camera, IsNotSentTwiceToOnePlaceNorWithinItsCooldown) {
    Scene scene;
    EXPECT_FALSE(scene.run(look_at, at(0.5), COLONY_ALTITUDE_M));
    EXPECT_TRUE(scene.run(look_at, at(0), SEARCH_ALTITUDE_M));
    scene.view.tick += 14;
    EXPECT_FALSE(scene.run(look_at, at(900), SEARCH_ALTITUDE_M));
    scene.view.tick += 1;
    EXPECT_TRUE(scene.run(look_at, at(900), SEARCH_ALTITUDE_M));
}

TEST(Geometry, ChordShortcutAgreesWithTheExactDistance) {
    for (const f64 metres : {0.1, 45.0, 260.0, 6e3, 1e5, 5e6})
        for (const f64 factor : {0.9, 1 - 1e-7, 1.0, 1 + 1e-7, 1.1}) {
            const DVec3 other = great_circle_step(at(0), {1, 0, 0}, angle_of_metres(metres * factor));
            EXPECT_EQ(no_farther_than(at(0), other, metres), distance_m(at(0), other) <= metres)
                << metres << " x " << factor;
        }
}

TEST(Memory, ForgetsWhatIsOldOrPlainlyGone) {
    Scene scene;
    scene.add_robots(1, at(100));
    scene.add_robots(1, at(1'000));
    scene.add_building(BuildingKind::Reactor, at(1'000));
    scene.add_deposit(at(100));
    AiMemory memory;
    remember(memory, scene.view);
    const auto remembered_after = [&, start = scene.view.tick](u64 ticks) {
        remember(memory, {.tick = start + ticks, .camera = scene.view.camera});
        return std::array{memory.units[0].has_value(), memory.units[1].has_value(), memory.buildings[0].has_value(),
                          !memory.deposits.empty()};
    };
    EXPECT_EQ(remembered_after(8), (std::array{true, true, true, true}));
    EXPECT_EQ(remembered_after(9), (std::array{false, true, true, true}));
    EXPECT_EQ(remembered_after(5'401), (std::array{false, false, true, true}));
    EXPECT_EQ(remembered_after(54'001), (std::array{false, false, false, false}));
}

} // namespace
} // namespace vantrel::ai_commander
