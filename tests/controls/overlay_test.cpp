#include "app/interface/interface.h"
#include "app/world/life_cycle.h"
#include "player.h"
#include "simulation/world/buildings.h"

#include <algorithm>

namespace vantrel::test {
namespace {

using namespace cmd;
using enum BuildingKind;

class Overlay : public Player {
protected:
    void select(BuildingIndex building) {
        catch_up();
        order(SelectBuilding{building});
    }

    // What the press asks for in its turn.
    Lines press(UiButton button) {
        order(UiPress{button});
        for (const BusCommand& pushed : app.bus.pending) EXPECT_EQ(pushed.origin.kind, CommandOrigin::Replay);
        return drain();
    }

    bool shows(std::string_view piece) {
        lay_out_interface(app);
        return std::ranges::any_of(
            app.menu.texts, [&](const auto& text) { return text.label.text.find(piece) != std::string_view::npos; });
    }

    void lose_side(Side side) {
        catch_up();
        referee_game(app);
        sim().unit_state[side] = UnitState::Dead;
        catch_up();
        referee_game(app);
    }
};

TEST_F(Overlay, PanelButtonsActOnlyOnAnOwnBuildingOfTheirKind) {
    app.world->local_side = 1;
    const BuildingIndex workshop = add_building(sim(), Fabricator, at(0, 0), 1);
    const BuildingIndex factory = add_building(sim(), RoboFactory, at(60, 0), 1);
    const BuildingIndex foreign = add_building(sim(), Fabricator, at(600, 0), 0);
    const auto [door, rally] = simulation::door_and_rally(*sim().specs, sim().buildings[factory]);
    struct Case {
        BuildingIndex selected;
        UiButton button;
        Lines pushed;
    };
    const Case cases[] = {
        {workshop, UiButton::WorkshopToggle, texts({SetBuildingEnabled{1, workshop, false}})},
        {workshop, UiButton::WorkshopToggle, texts({SetBuildingEnabled{1, workshop, true}})},
        {workshop, UiButton::WorkshopWorkerSub, texts({AdjustBuildingCarriers{1, workshop, -1}})},
        {workshop, UiButton::ExtractorWorkerAdd, {}},
        {workshop, UiButton::OrderVantrel, {}},
        {factory, UiButton::OrderVantrel, texts({QueueVantrel{1, door, rally}})},
        {factory, UiButton::OrderVantrelSub, texts({UnqueueVantrel{1, door}})},
        {foreign, UiButton::WorkshopToggle, {}},
        {foreign, UiButton::Demolish, {}},
        {77, UiButton::Demolish, {}},
        {factory, UiButton::Demolish, texts({RemoveBuilding{1, factory}})},
    };
    for (const Case& c : cases) {
        select(c.selected);
        EXPECT_EQ(press(c.button), c.pushed) << to_text(c.button);
    }
}

TEST_F(Overlay, AnUnfinishedFactoryTakesNoOrderButLetsGoOfItsRallyPoint) {
    const BuildingIndex factory = add_building(sim(), RoboFactory, at(0, 0));
    sim().buildings[factory].state = BuildingState::UnderConstruction;
    select(factory);
    app.world->selection.rally_factory = factory;
    EXPECT_EQ(press(UiButton::OrderVantrel), Lines{});
    EXPECT_EQ(press(UiButton::FactoryRallyClear), texts({SetBuildingRally{0, factory, {}}}));
    EXPECT_FALSE(app.world->selection.rally_factory);
}

TEST_F(Overlay, TheBarShowsAllThatCanBeSpent) {
    sim().sides[0].resources = {.metal = 59.9997f, .regolith = 69.98f};
    catch_up();
    EXPECT_TRUE(shows("60") && shows("69"));
}

TEST_F(Overlay, ASecondPressOnACardEndsThePlacement) {
    sim().sides[0].resources = STARTING_RESOURCES;
    EXPECT_EQ(press(UiButton::BuildReactor), texts({BuildBegin{Reactor}}));
    EXPECT_EQ(press(UiButton::BuildExtractor), texts({BuildBegin{Extractor}}));
    EXPECT_EQ(press(UiButton::BuildExtractor), texts({BuildCancel{}}));
}

TEST_F(Overlay, AClickOnTheCardGoesNoFurther) {
    order(Select{{add_robot(sim(), at(50, 0))}});
    select(add_building(sim(), Reactor, at(0, 0)));
    lay_out_interface(app);
    for (const auto button : {LEFT, RIGHT}) {
        drag(button, {1100, 400}, {1100, 400});
        EXPECT_EQ(drain(), Lines{});
    }
    app.world->build_mode.emplace();
    drag(RIGHT, {1100, 400}, {1100, 400});
    EXPECT_EQ(drain().back(), "BuildCancel");
}

TEST_F(Overlay, AClickOnAFlagMeansWhatItNames) {
    const RobotIndex robot = add_robot(sim(), at(0, 0)), enemy = add_robot(sim(), at(90, 50), 1);
    catch_up();
    lay_out_interface(app);
    const auto click_flag_of = [&](event::MouseButton::Which button, DVec3 place) {
        const Vec2 flag = pixel_of(place) - Vec2{20, 28};
        drag(button, flag, flag);
        return drain_orders();
    };
    EXPECT_EQ(click_flag_of(LEFT, at(0, 0)), texts({Select{{robot}}}));
    EXPECT_EQ(click_flag_of(RIGHT, at(90, 50)), texts({Attack{enemy}}));

    const Vec2 own_flag = pixel_of(at(0, 0)) - Vec2{20, 28};
    drag(RIGHT, own_flag, own_flag);
    EXPECT_LT(length(pixel_of(std::get<Move>(app.bus.pending.at(0).command).target) - own_flag), 1);
}

TEST_F(Overlay, ANoticeWaitsBehindAMorePressingBanner) {
    app.clock.dt = 0.6f;
    app.notice.confirm("NEWS", 1);
    app.world->build_mode = BuildMode{.banner = {true, "SITE"}};
    for (int frame = 0; frame < 5; ++frame) EXPECT_FALSE(shows("NEWS"));
    EXPECT_TRUE(shows("SITE"));
    app.world->build_mode.reset();
    for (const bool shown : {true, true, false}) EXPECT_EQ(shows("NEWS"), shown);
}

TEST_F(Overlay, NewsIsToldLineByLineInTheGameAndOverItsMenu) {
    app.clock.dt = 0.6f;
    for (const char* line : {"AUTOSAVE", "WAR", "AUTOSAVE"}) add_news(app.world->news, {line, 1});
    EXPECT_TRUE(shows("WAR"));
    app.news = {{"SAVED", 1}};
    app.notice.show("REFUSAL", 0.5f);
    for (const char* line : {"REFUSAL", "SAVED", "SAVED", "WAR", "AUTOSAVE"}) EXPECT_TRUE(shows(line)) << line;
    app.ui.open.game_menu = true;
    for (const bool shown : {true, false}) EXPECT_EQ(shows("AUTOSAVE"), shown);
}

TEST_F(Overlay, ARefusalIsToldWhileThePlayerStillChoosesAPlace) {
    app.clock.dt = 0.6f;
    const auto told_before = [&](const char* banner) {
        EXPECT_TRUE(shows(banner));
        app.notice.show("REFUSAL", 1);
        for (const bool told : {true, true, false}) EXPECT_EQ(shows("REFUSAL"), told) << banner;
        EXPECT_TRUE(shows(banner));
    };
    app.world->selection.rally_factory = 0;
    told_before("УКАЖИ ТОЧКУ СПАВНА");
    app.world->build_mode = BuildMode{.banner = {true, "SITE"}};
    told_before("SITE");
}

TEST_F(Overlay, ALaunchThatCannotBeSaysWhy) {
    sim().hoppers.push_back({.pos = at(0, 0)});
    press(UiButton::PadFly);
    click(RIGHT, at(40, 0));
    EXPECT_EQ(drain(), Lines{});
    EXPECT_TRUE(app.notice.text.starts_with("СЛИШКОМ БЛИЗКО"));

    sim().hoppers[0] = {.pos = at(1900, 0), .fuel_kg = 420}; // enough for 1.8 km
    catch_up();
    press(UiButton::PadFly);
    click(RIGHT, at(40, 0));
    EXPECT_EQ(drain(), Lines{});
    EXPECT_EQ(app.notice.text, "СЛИШКОМ ДАЛЕКО: ТОПЛИВА ХВАТИТ НА 1 КМ");
}

TEST_F(Overlay, BoardingAndUnloadingThatCannotBeSayWhy) {
    const auto said = [&](UiButton button) {
        catch_up();
        app.notice = {};
        press(button);
        return app.notice.text;
    };
    sim().hoppers.push_back({.pos = at(0, 0)});
    const RobotIndex near = add_robot(sim(), at(50, 0)), far = add_robot(sim(), at(70, 0));
    EXPECT_EQ(said(UiButton::PadUnload), "НА БОРТУ НИКОГО НЕТ");
    EXPECT_EQ(said(UiButton::PadBoard), "СНАЧАЛА ОБВЕДИ ВАНТРЕЛ РАМКОЙ");
    order(Select{{far}});
    EXPECT_EQ(said(UiButton::PadBoard), "ПОДВЕДИ ВАНТРЕЛ БЛИЖЕ К ХОППЕРУ");
    order(Select{{near, far}});
    EXPECT_EQ(said(UiButton::PadBoard), "");
    EXPECT_EQ(sim().hoppers[0].passengers, std::vector{near});
    sim().hoppers[0].state = HopperState::Flying;
    EXPECT_EQ(said(UiButton::PadBoard), "ПОГРУЗКА ТОЛЬКО НА ПАДЕ");
    EXPECT_EQ(said(UiButton::PadUnload), "ХОППЕР УЖЕ В ПОЛЁТЕ");
    sim().hoppers[0].state = HopperState::Manual;
    sim().hoppers[0].altitude_m = 80;
    EXPECT_EQ(said(UiButton::PadUnload), "ХОППЕР УЖЕ В ПОЛЁТЕ");
}

TEST_F(Overlay, TheCardFollowsTheSelectionAndTheWorld) {
    const BuildingIndex reactor = add_building(sim(), Reactor, at(0, 0)),
                        store = add_building(sim(), Warehouse, at(60, 0));
    app.options.english = true;
    select(reactor);
    EXPECT_TRUE(shows("REACTOR"));
    app.world->selection.building = store;
    EXPECT_FALSE(shows("REACTOR"));
    sim().buildings[store].health = 77;
    catch_up();
    EXPECT_TRUE(shows("77/"));
}

TEST_F(Overlay, ADecidedGameWaitsForItsPlayerButNotForNobody) {
    add_robot(sim(), at(0, 0), 0);
    add_robot(sim(), at(900, 0), 1);
    lose_side(0);
    sim().tick += 301;
    catch_up();
    referee_game(app);
    EXPECT_FALSE(app.exit_status);
    EXPECT_TRUE(shows("ПОРАЖЕНИЕ"));
    ASSERT_EQ(app.menu.layout.rects.size(), 1u);
    EXPECT_EQ(app.menu.layout.rects[0].button, UiButton::GameQuitYes);

    app.switches.unattended = true;
    referee_game(app);
    EXPECT_EQ(app.exit_status, 0);
}

} // namespace
} // namespace vantrel::test
