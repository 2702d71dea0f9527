#include "base/aoi.h"
#include "base/sphere.h"
#include "links/commander/observation.h"
#include "simulation/snapshot/snapshot.h"
#include "support/world.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <random>
#include <set>

namespace vantrel::links {
namespace {

using test::at;

void add_unit(SimSnapshot& world, DVec3 place, Side side, UnitState state = UnitState::Idle) {
    world.unit_pos.push_back(place);
    world.unit_side.push_back(side);
    world.unit_state.push_back(state);
}

std::vector<u32> ids_in(const SideView& view) {
    std::vector<u32> ids;
    for (const SideView::Unit& unit : view.units) ids.push_back(unit.id);
    return ids;
}

TEST(Sight, AgreesWithLookingFromEveryRobot) {
    std::mt19937 random(1);
    const auto metres = [&](u32 most) { return f64(random() % most); };
    for (const u32 own_count : {0, 1, 33, 400}) {
        SimSnapshot world;
        std::set<u64> seen_cells;
        for (u32 i = 0; i < own_count; ++i) {
            add_unit(world, at(metres(9000), metres(500)), 1);
            const DVec3 centre = aoi::cell_centre(aoi::cell_id(world.unit_pos[i], 15));
            for (const u64 cell : aoi::cells_in_radius(centre, 700, 15)) seen_cells.insert(cell);
        }
        std::vector<u32> near = ids_in(view_of_side(world, 1, {})), unfogged = near;
        ASSERT_EQ(near.size(), own_count);
        for (u32 id = own_count; id < own_count + 1000; ++id) {
            const DVec3 place = at(metres(11'000), metres(2000));
            add_unit(world, place, 0);
            if (std::ranges::any_of(std::span(world.unit_pos).first(own_count),
                                    [&](DVec3 own) { return is_within(own, place, 700); }))
                near.push_back(id);
            if (seen_cells.contains(aoi::cell_id(place, 15))) unfogged.push_back(id);
        }
        EXPECT_EQ(ids_in(view_of_side(world, 1, {Sight::NearRobots})), near);
        EXPECT_EQ(ids_in(view_of_side(world, 1, {Sight::MatchFog})), unfogged);
    }
}

TEST(Sight, EachRuleShowsItsOwnPartOfTheWorld) {
    SimSnapshot world;
    add_unit(world, at(0, 0), 0);
    add_unit(world, at(5000, 0), 1); // beside our building
    add_unit(world, at(9000, 0), 0, UnitState::Dead);
    add_unit(world, at(9000, 0), 1);
    world.buildings = {{.side = 0, .pos = at(5100, 0)}, {.side = 1, .pos = at(9000, 0)}};
    world.hoppers = {{.side = 0, .pos = at(50'000, 0)}, {.side = 1, .pos = at(600, 0)}};

    const SideView model = view_of_side(world, 0, {Sight::NearRobots}),
                   match = view_of_side(world, 0, {Sight::MatchFog});
    const SideView screen = view_of_side(world, 0, {Sight::Camera, at(9000, 0), std::cos(angle_of_metres(3000))});
    using Ids = std::vector<u32>;
    const auto summary = [](const SideView& v) { return std::tuple(ids_in(v), v.buildings.size(), v.hoppers.size()); };
    EXPECT_EQ(summary(model), std::tuple(Ids{0}, 1u, 2u));
    EXPECT_EQ(summary(match), std::tuple(Ids{0, 1}, 1u, 2u));
    EXPECT_EQ(summary(screen), std::tuple(Ids{3}, 2u, 1u));
}

TEST(SideView, ListsTheEightNearestDepositsAndTheNewerRefusal) {
    SimSnapshot world;
    for (int i = 0; i < 12; ++i)
        world.deposits.push_back({.normal = at(1200 - 100 * i, 0), .amount = i == 10 ? 1.f : 9.f});
    world.last_refusal[0] = {5, "world"};
    EXPECT_TRUE(view_of_side(world, 0, {}).deposits.empty());
    add_unit(world, at(0, 0), 0);
    std::vector<usize> indices;
    for (const auto& deposit : view_of_side(world, 0, {}).deposits) indices.push_back(deposit.index);
    EXPECT_EQ(indices, (std::vector<usize>{11, 9, 8, 7, 6, 5, 4, 3}));
    EXPECT_EQ(view_of_side(world, 0, {}, {5, "app"}).deny.reason, "world");
    EXPECT_EQ(view_of_side(world, 0, {}, {6, "app"}).deny.reason, "app");
    EXPECT_EQ(view_of_side(world, 1, {}, {0, "app"}).deny.reason, "app");
}

TEST(Observation, BothFormsOfOneView) {
    const DVec3 home = from_lon_lat(radians(20.0), radians(15.0)), away = from_lon_lat(radians(20.01), radians(15.0));
    SimSnapshot world;
    world.tick = 450;
    add_unit(world, away, 0);
    add_unit(world, home, 1);
    add_unit(world, home, 1);
    world.unit_activity = {Activity(7)};
    world.resources[1].energy = 1e10f;
    world.resources[1].metal = 12.5f;
    world.resources[1].regolith = 0.1f;
    world.spawn_queue[1] = 2;
    world.buildings = {{BuildingKind::LandingPad, 1, BuildingState::UnderConstruction, 0, home},
                       {BuildingKind::LandingPad, 1, BuildingState::Operational, 0, home},
                       {BuildingKind::Reactor, 0, BuildingState::Operational, 0, away}};
    world.deposits = {{.normal = away, .kind = DepositKind::Ice, .amount = 1200}};
    world.hoppers = {{.side = 1, .pos = home, .altitude_m = 0.00001, .fuel_kg = 150, .eta_s = 5, .lands_in_s = 102}};
    const SideView view = view_of_side(world, 1, {}, {7, "НЕТ \"A\\\""});

    EXPECT_EQ(
        module_observation(view),
        R"({"proto":"CONNECT/1","tick":450,"my_faction":1,"units":[[0,20.01000,15.00000,0,7],)"
        R"([1,20.00000,15.00000,1,0],[2,20.00000,15.00000,1,0]],"resources":[10000000000.0,12.5,0.1],)"
        R"("factory_metal":0.0,"spawn_queue":2,"buildings":[["LandingPad",20.00000,15.00000,0,1],)"
        R"(["LandingPad",20.00000,15.00000,1,1],["Reactor",20.01000,15.00000,1,0]],)"
        R"("deposits":[[0,20.01000,15.00000,"Ice",1200]],"hoppers":[{"faction":1,"state":0,"lon":20.00000,)"
        R"("lat":15.00000,"alt_m":0.0,"fuel_kg":150.0,"refuel_kg_s":0.0,"passengers":0,"eta_s":102.0,"pad_idx":1}],)"
        R"("deny":[7,"НЕТ 'A\\'"]})");
    EXPECT_EQ(model_observation(view),
              R"({"tick":450,"my_count":2,"enemy_count":1,"my_ids":[1, 2],"my_centroid":[20.0000,15.0000],)"
              R"("enemy_centroid":[20.0100,15.0000],"res":[10000000000,12.5,0.1],"factory_metal":0,"queue":2,)"
              R"("my_buildings":[["LandingPad",20.0000,15.0000,0],["LandingPad",20.0000,15.0000,1]],)"
              R"("deposits":[[0,20.0100,15.0000,"Ice",1200]],"hoppers":[{"faction":1,"state":0,"lon":20.0000,)"
              R"("lat":15.0000,"alt_m":0.00001,"fuel_kg":150,"passengers":0,"eta_s":102,"pad_idx":1}],)"
              R"("hopper_boardable_ids":[1, 2],"deny":[7,"НЕТ 'A\\'"]})");
    EXPECT_NE(model_observation({}).find(R"("my_ids":[],"my_centroid":[0.0000,0.0000],"enemy_centroid":null)"),
              std::string::npos);
}

} // namespace
} // namespace vantrel::links
