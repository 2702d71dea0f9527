#include "app/spectator/director.h"
#include "base/sphere.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

using enum DirectorScene;
using test::at;

DirectorCamera watch(Director& director, const DirectorInput& sights, f32 seconds) {
    for (; seconds > 0.1f; seconds -= 0.1f) director.step(0.1f, sights);
    return director.step(seconds, sights).value();
}

std::vector<DirectorScene> next_shots(const DirectorInput& sights) {
    Director director;
    std::vector<DirectorScene> scenes;
    while (scenes.size() < 4) {
        director.step(0.1f, sights);
        if (director.shot_count > scenes.size()) scenes.push_back(director.scene);
    }
    return scenes;
}

TEST(Director, WaitsUntilThereIsSomethingToSee) { EXPECT_FALSE(Director{}.step(20, {})); }

TEST(Director, PrefersBattlesThenSitesThenColoniesAndWorkInTurn) {
    DirectorInput sights{.colonies = {at(0, 0)}, .workers = {at(50, 0)}};
    EXPECT_EQ(next_shots(sights), (std::vector{Follow, Orbit, Follow, Orbit}));
    sights.sites = {at(0, 90)};
    EXPECT_EQ(next_shots(sights), (std::vector{PushIn, PushIn, PushIn, PushIn}));
    sights.battles = {at(900, 0)};
    sights.colonies.push_back(at(5000, 0));
    EXPECT_EQ(next_shots(sights), (std::vector{Battle, Battle, Battle, Establish}));
}

TEST(Director, FollowsABattleAndLeavesWhenItEnds) {
    Director director;
    DirectorInput sights{.battles = {at(900, 0)}, .colonies = {at(0, 0)}};
    watch(director, sights, 11);
    sights.battles = {at(-4000, 0), at(1000, 0)};
    EXPECT_LT(distance_m(watch(director, sights, 5).focus, at(1000, 0)), 25);
    sights.battles.clear();
    watch(director, sights, 0.1f);
    EXPECT_EQ(director.scene, Orbit);
}

TEST(Director, CutsToACommandersNewHomeOnlyWhereSomethingIsGoingOn) {
    Director director;
    DirectorInput sights{.home = at(0, 0), .colonies = {at(0, 0)}};
    watch(director, sights, 5);
    sights.home = at(3000, 0);
    watch(director, sights, 1);
    EXPECT_EQ(director.scene, Establish);
    sights.sites = {at(3200, 0)};
    EXPECT_LT(distance_m(watch(director, sights, 4).focus, at(3000, 0)), 25);
    EXPECT_EQ(director.shot_count, 1u);
}

} // namespace
} // namespace vantrel
