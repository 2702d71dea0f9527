#include "planet/scatter.h"
#include "player.h"

#include <functional>

namespace vantrel::test {
namespace {

using namespace cmd;

class Clicks : public Player {
protected:
    void select_robot() { order(Select{{robot}}); }
    Command gather(Side side = 0) { return GatherAt{side, {}, sim().deposits[deposit].cell, deposit_place}; }

    template <class Wanted>
    Wanted last_pushed() {
        const Wanted last = std::get<Wanted>(app.bus.pending.at(app.bus.pending.size() - 1).command);
        drain();
        return last;
    }

    const DVec3 robot_place = at(0, 0), enemy_place = at(0, -70), deposit_place = at(-90, 50);
    const DVec3 own_site = at(90, 50), enemy_site = at(90, -50), open_ground = at(-90, -50);
    const RobotIndex robot = add_robot(sim(), robot_place), enemy = add_robot(sim(), enemy_place, 1);
    const DepositIndex deposit = add_deposit(sim(), deposit_place);
    const BuildingIndex own_building = add_building(sim(), BuildingKind::MainBase, own_site);
    const BuildingIndex enemy_building = add_building(sim(), BuildingKind::Reactor, enemy_site, 1);
};

TEST_F(Clicks, AClickSelectsAndARightClickSends) {
    click(RIGHT, open_ground);
    EXPECT_EQ(drain(), Lines{});
    click(LEFT, robot_place);
    EXPECT_EQ(drain_orders(), texts({Select{{robot}}}));
    click(RIGHT, at(-20, 10));
    drain();
    EXPECT_TRUE(run_until(sim(), 3000, [this] { return is_within(sim().unit_pos[robot], at(-20, 10), 3); }));
}

TEST_F(Clicks, WhatIsUnderThePointerDecides) {
    const struct {
        event::MouseButton::Which button;
        DVec3 place;
        bool robot_selected;
        Lines commands;
    } cases[] = {
        {LEFT, enemy_place, true, texts({ClearSelection{}})},
        {LEFT, deposit_place, true, texts({gather()})},
        {LEFT, deposit_place, false, texts({SelectDeposit{deposit}, SelectBuilding{}, ClearSelection{}})},
        {LEFT, robot_place, false, texts({SelectDeposit{}, Select{{robot}}})},
        {LEFT, own_site, true, texts({SelectBuilding{own_building}, SelectDeposit{}, ClearSelection{}})},
        {LEFT, open_ground, false, texts({SelectBuilding{}, ClearSelection{}})},
        {RIGHT, deposit_place, true, texts({gather()})},
        {RIGHT, enemy_place, true, texts({Attack{enemy}})},
        {RIGHT, enemy_site, true, texts({AttackBuilding{enemy_building}})},
        {RIGHT, own_site, true, {}},
    };
    for (const auto& one : cases) {
        order(one.robot_selected ? Command(Select{{robot}}) : ClearSelection{});
        click(one.button, one.place);
        EXPECT_EQ(drain_orders(), one.commands) << &one - cases;
    }
    EXPECT_EQ(app.notice.text, "НЕЛЬЗЯ: В ТОЧКЕ ЗДАНИЕ — ВАНТРЕЛЫ ТУДА НЕ ПРОЙДУТ");
}

TEST_F(Clicks, InAWarAnEnemyOnADepositComesBeforeTheDeposit) {
    const DVec3 thief_place = at(-90, 55), worker_place = at(-90, 45);
    const RobotIndex thief = add_robot(sim(), thief_place, 1), worker = add_robot(sim(), worker_place);
    const Lines dig = texts({gather()}), attack = texts({Attack{thief}});
    const struct {
        event::MouseButton::Which button;
        DVec3 place;
        Lines in_peace, at_war;
    } cases[] = {
        {RIGHT, thief_place, dig, attack}, {LEFT, thief_place, dig, attack},
        {RIGHT, deposit_place, dig, dig},  {LEFT, deposit_place, dig, dig},
        {RIGHT, worker_place, dig, dig},   {LEFT, worker_place, texts({Select{{worker}}}), texts({Select{{worker}}})},
    };
    for (const bool at_war : {false, true}) {
        sim().at_war = at_war;
        for (const auto& one : cases) {
            order(Select{{robot}});
            click(one.button, one.place);
            EXPECT_EQ(drain_orders(), at_war ? one.at_war : one.in_peace) << &one - cases << at_war;
        }
    }
    // From high up the pointer covers many metres.
    app.view.camera.set_altitude(1000);
    sim().unit_state[worker] = UnitState::Dead;
    sim().unit_pos[thief] = at(-90, 62);
    for (const auto& [place, commands] : {std::pair{deposit_place, dig}, {at(-90, 54), dig}, {at(-90, 58), attack}}) {
        select_robot();
        click(RIGHT, place);
        EXPECT_EQ(drain_orders(), commands);
    }
    sim().unit_pos[thief] = thief_place;

    add_building(sim(), BuildingKind::Extractor, deposit_place);
    select_robot();
    click(LEFT, thief_place);
    EXPECT_EQ(drain_orders(), attack);
    order(ClearSelection{});
    click(LEFT, thief_place);
    EXPECT_EQ(drain_orders(), texts({SelectBuilding{2}, SelectDeposit{}, ClearSelection{}}));

    app.world->observer = true;
    select_robot();
    click(RIGHT, thief_place);
    EXPECT_EQ(drain_orders(), Lines{});
}

TEST_F(Clicks, OrdersAreGivenForTheLocalSide) {
    app.world->local_side = 1;
    order(SetMatchMode{true});
    order(Select{{enemy}});
    for (const auto button : {LEFT, RIGHT}) {
        click(button, deposit_place);
        EXPECT_EQ(drain_orders(), texts({gather(1)}));
    }
}

TEST_F(Clicks, ThingsAreHitAllOverTheirDiscs) {
    const f64 radius_m = objects::spec(*sim().specs, BuildingKind::MainBase).radius;
    for (const f64 angle : {0.0, PI / 2}) {
        for (const f64 share : {0.95, 1.05}) {
            click(LEFT, point_on_ring(own_site, share * radius_m, angle));
            drain();
            EXPECT_EQ(app.world->selection.building.has_value(), share < 1) << angle;
        }
    }
    app.view.camera.set_altitude(15);
    click(LEFT, at(0, 0.8));
    EXPECT_EQ(drain_orders(), texts({Select{{robot}}}));
}

TEST_F(Clicks, NothingIsHitThroughThePlanet) {
    app.view.camera.set_focus(-robot_place);
    drag(LEFT, {640, 400}, {640, 400});
    drag(RIGHT, {0, 0}, {1280, 800});
    EXPECT_EQ(drain_orders(), texts({ClearSelection{}, ClearSelection{}}));
}

TEST_F(Clicks, ADepositTooSmallToSeeDoesNotCatchAMarch) {
    const DVec3 far_away = at(8000, 0);
    add_deposit(sim(), far_away);
    select_robot();
    app.view.camera.set_altitude(50'000);
    click(RIGHT, far_away);
    EXPECT_LT(distance_m(last_pushed<Move>().target, far_away), 1);
}

TEST_F(Clicks, ABoxTakesTheLiveRobotsOfTheOwnSide) {
    const RobotIndex inside = add_robot(sim(), at(30, -30));
    add_robot(sim(), at(50, -30));
    sim().unit_state[add_robot(sim(), at(10, -30))] = UnitState::Dead;
    drag(RIGHT, pixel_of(at(40, -80)), pixel_of(at(-10, 10)));
    EXPECT_EQ(drain(), texts({Select{{robot, inside}}}));
}

TEST_F(Clicks, ATapSelectsAndThenSends) {
    tap(robot_place);
    drain();
    tap(open_ground);
    EXPECT_LT(distance_m(last_pushed<Move>().target, open_ground), 0.05);
}

TEST_F(Clicks, SelectedRobotsAreSentToAnExtractor) {
    add_building(sim(), BuildingKind::Extractor, deposit_place);
    select_robot();
    click(LEFT, deposit_place);
    EXPECT_EQ(drain_orders(), texts({gather()}));
}

TEST_F(Clicks, TheDepositThatWasClickedIsMeantWhateverTheListHoldsByThen) {
    select_robot();
    app.bus.push(SetDeposits{{{at(3000, 0), 15, DepositKind::Regolith, 400, 400, {7, 7}}, sim().deposits[deposit]}},
                 {CommandOrigin::System});
    click(RIGHT, deposit_place);
    drain();
    EXPECT_EQ(sim().deposits.at(sim().unit_deposit[robot]).normal, deposit_place);
}

TEST_F(Clicks, NobodyIsSentOntoARock) {
    app.world->rock_field = 42;
    std::vector<RockDisc> rocks;
    scatter::obstacle_rocks(42, at(2000, 0), angle_of_metres(1000), rocks);
    app.view.camera.set_focus(rocks.at(0).centre);
    select_robot();
    click(RIGHT, rocks[0].centre);
    EXPECT_EQ(drain(), Lines{});
    EXPECT_NE(app.notice.text.find("КАМЕНЬ"), std::string::npos);
}

TEST_F(Clicks, ASelectionStaysWithItsBuildingWhileOthersAreRemoved) {
    const DVec3 site = at(-40, -40);
    const BuildingIndex factory = add_building(sim(), BuildingKind::RoboFactory, site);
    click(LEFT, site);
    drain();
    Selection& selection = app.world->selection;
    ASSERT_EQ(selection.building, factory);
    selection.rally_factory = factory;

    order(RemoveBuilding{0, own_building});
    click(LEFT, open_ground);
    drain();
    const BuildingIndex shifted = selection.building.value();
    EXPECT_NE(shifted, factory);
    EXPECT_LT(distance_m(sim().buildings.at(shifted).rally.value(), open_ground), 0.05);

    order(RemoveBuilding{0, shifted});
    add_building(sim(), BuildingKind::RoboFactory, own_site);
    catch_up();
    EXPECT_FALSE(selection.building);
}

TEST_F(Clicks, ARallyPointWaitsForOpenGround) {
    catch_up();
    app.world->selection.rally_factory = own_building;
    click(LEFT, own_site);
    EXPECT_EQ(drain_orders(), Lines{});
    EXPECT_EQ(app.notice.text, "ТОЧКУ СПАВНА НЕЛЬЗЯ НА ЗДАНИЕ");
    click(LEFT, open_ground);
    EXPECT_LT(distance_m(last_pushed<SetBuildingRally>().rally.value(), open_ground), 0.05);
    EXPECT_FALSE(app.world->selection.rally_factory);

    select_robot();
    app.world->selection.rally_factory = own_building;
    click(RIGHT, open_ground);
    EXPECT_EQ(drain(), Lines{});
    EXPECT_FALSE(app.world->selection.rally_factory);
}

TEST_F(Clicks, TheHopperTakesTheNextClickUnlessThePlayerThinksBetterOfIt) {
    const auto is_choosing = [&] { return app.world->selection.choosing_hopper_target; };
    for (const auto button : {LEFT, RIGHT}) {
        order(UiPress{UiButton::PadFly});
        click(button, enemy_site);
        EXPECT_LT(distance_m(last_pushed<HopperLaunch>().target, enemy_site), 0.05);
        EXPECT_FALSE(is_choosing());
    }
    const std::function<void()> second_thoughts[] = {
        [&] { order(UiPress{UiButton::PadFly}); },
        [&] { order(UiPress{UiButton::ClearSelect}); },
        [&] { play({event::Key{KeyCode::Escape}}); },
        [&] {
            drag(RIGHT, {100, 100}, {400, 400});
        },
    };
    for (const auto& think_better : second_thoughts) {
        order(UiPress{UiButton::PadFly});
        ASSERT_TRUE(is_choosing());
        think_better();
        EXPECT_FALSE(is_choosing()) << &think_better - second_thoughts;
        drain();
        EXPECT_TRUE(is_game_running(app));
    }
}

TEST_F(Clicks, TheSelectedRobotsAreThoseWhoBoardAtAPad) {
    add_building(sim(), BuildingKind::LandingPad, open_ground);
    select_robot();
    click(LEFT, open_ground);
    drain();
    EXPECT_TRUE(sim().unit_selected[robot]);
    click(LEFT, own_site);
    drain();
    EXPECT_FALSE(sim().unit_selected[robot]);
}

TEST_F(Clicks, AnObserverLooksButGivesNoOrders) {
    app.world->observer = true;
    select_robot();
    click(RIGHT, enemy_site);
    click(LEFT, deposit_place);
    EXPECT_EQ(drain_orders(), texts({SelectDeposit{deposit}, SelectBuilding{}, ClearSelection{}}));
    click(LEFT, enemy_place);
    EXPECT_EQ(drain_orders().back(), to_text(Command(Select{{enemy}})));
}

} // namespace
} // namespace vantrel::test
