#include "app/commands/queries.h"
#include "bus/state_json.h"
#include "player.h"

#include <nlohmann/json.hpp>

namespace vantrel::test {
namespace {

using nlohmann::json;

class Queries : public Player {
protected:
    auto ask(const auto& asked) { return answer_query(app, asked); }
};

TEST_F(Queries, RobotsAreFoundAroundTheCamera) {
    add_robot(sim(), at(5, 0), 1);
    sim().unit_state[add_robot(sim(), at(0, 5))] = UnitState::Dead;
    EXPECT_FALSE(ask(query::NearestFreeUnit{}).id);
    add_robot(sim(), at(3600, 0));
    const RobotIndex nearer = add_robot(sim(), at(3400, 0));
    EXPECT_EQ(ask(query::NearestFreeUnit{}).id, nearer);

    EXPECT_EQ(ask(query::VisibleUnits{}).units.size(), 2u);
    EXPECT_EQ(ask(query::VisibleUnits{0}).units.at(0).id, nearer);
    EXPECT_NEAR(ask(query::UnitPose{1}).lat, 15.007, 0.001);
    EXPECT_EQ(ask(query::UnitPose{4}).normal, (DVec3{0, 0, 1}));
}

TEST_F(Queries, APoseReportsItsEye) {
    EXPECT_EQ(ask(query::CameraPose{}).altitude_m, 400);
    app.view.camera.pose = ViewPose{.eye = {PLANET_RADIUS_M + 7, 0, 0}};
    EXPECT_NEAR(ask(query::CameraPose{}).altitude_m, 7, 1e-6);
    EXPECT_NEAR(ask(query::CameraPose{}).lon, 90, 1e-9);
}

TEST_F(Queries, TheStateShowsTheLocalSide) {
    add_building(sim(), BuildingKind::MainBase, at(-500, 0));
    add_building(sim(), BuildingKind::LandingPad, at(0, 0), 1);
    sim().buildings[add_building(sim(), BuildingKind::Reactor, at(0, 90), 1)].state = BuildingState::UnderConstruction;
    sim().hoppers.clear();
    for (const f64 east_m : {99, 101}) {
        Hopper& hopper = sim().hoppers.emplace_back();
        hopper.side = 1;
        hopper.pos = at(east_m, 0);
    }
    sim().hoppers.emplace_back();
    add_robots(sim(), 3, at(200, 0), 1);
    sim().sides[1].resources.metal = 12.5f;
    app.world->local_side = 1;

    const json state = json::parse(ask(query::State{}).json);
    EXPECT_EQ(state["alive_own"], 3);
    EXPECT_EQ(state["metal"], 12);
    EXPECT_EQ(state["own_buildings"][1]["idx"], 2);
    EXPECT_EQ(state["own_buildings"][0]["kind"], "LandingPad");
    EXPECT_EQ(state["own_buildings"][1]["operational"], false);
    ASSERT_EQ(state["hoppers"].size(), 2u);
    EXPECT_EQ(state["hoppers"][0]["pad_idx"], 1);
    EXPECT_TRUE(state["hoppers"][1]["pad_idx"].is_null());

    EXPECT_EQ(ask(query::BuildingNear{at(0, 40), 100}).kind, "Посадочный пад");
    EXPECT_FALSE(ask(query::BuildingNear{at(0, 50), 100}).operational);
    EXPECT_FALSE(ask(query::BuildingNear{at(0, 0), 0}).present);
}

TEST_F(Queries, WithoutAWorldTheAnswersAreEmpty) {
    app.world.reset();
    EXPECT_TRUE(ask(query::State{}).json.ends_with(R"("vantrel_built":0,"own_buildings":[],"hoppers":[]})"));
    EXPECT_FALSE(ask(query::BuildingNear{at(0, 0), 100}).present);
    EXPECT_FALSE(ask(query::AiScreen{9}).view);
    EXPECT_EQ(ask(query::UnitPose{0}).ground_m, 0);
}

TEST_F(Queries, ElementsAreListedAsTheyWereRegistered) {
    EXPECT_EQ(ask(query::UiList{}).json, "[]");
    app.menu.layout.rects = {{12, 12.5f, 0.1f, 40, {UiButton::BrowseItem, 3}}};
    EXPECT_EQ(ask(query::UiList{}).json, R"x([{"id":"BrowseItem(3)","x0":12,"y0":12.5,"x1":0.1,"y1":40}])x");
}

TEST_F(Queries, ShapesAreAskedForByAnyOfTheirNames) {
    const auto shapes = [this](const char* kind) { return json::parse(ask(query::ViewerShapes{kind}).json); };
    EXPECT_EQ(shapes(" Hopper ")["kind"], "hopper");
    EXPECT_EQ(shapes("unit")["kind"], "vantrel");
    EXPECT_EQ(shapes("pad")["radius_m"], objects::spec(*sim().specs, BuildingKind::LandingPad).radius);
    EXPECT_FALSE(shapes("pad")["body"].empty());
    EXPECT_EQ(shapes("tree")["ok"], false);
}

} // namespace
} // namespace vantrel::test
