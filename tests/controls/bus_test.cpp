#include "app/commands/link_commands.h"
#include "base/log.h"
#include "bus/route.h"
#include "player.h"

namespace vantrel::test {
namespace {

using namespace cmd;

#define VANTREL_BLANK(name) cmd::name{},
const std::vector<Command> EVERY_COMMAND = {VANTREL_COMMANDS(VANTREL_BLANK, VANTREL_BLANK)};

class Bus : public Player {};

TEST(Route, EveryTagHasItsWay) {
    const auto ways = [](std::optional<Side> match_side) {
        std::string letters; // applied, sent or dropped
        for (const Command& command : EVERY_COMMAND) letters += ".Sx"[usize(route(command, match_side))];
        return letters;
    };
    // Tags:            0         10        20        30        40        50        60        70
    EXPECT_EQ(ways(0), "..SSSxxxxxxSxxSxxxxxxSxxS.xxxxxxx.xxxxxxx.xxxx........................S");
    EXPECT_EQ(ways(std::nullopt), std::string(71, '.'));
    EXPECT_EQ(route(MatchOrder{.faction = 0}, 1), Route::Drop);
}

TEST_F(Bus, AMatchGetsOrdersThatNameTheirRobots) {
    const DVec3 place = from_lon_lat(radians(-20.5), radians(10.25));
    add_robots(sim(), 4, at(0, 0));
    sim().unit_state[2] = UnitState::Dead;
    add_deposit(sim(), at(900, 0));
    const DepositIndex deposit = add_deposit(sim(), at(0, 900));
    const RobotIndex enemy = add_robot(sim(), place, 1);
    MatchOrders& match = app.world->match.emplace();

    for (const Command& command : std::initializer_list<Command>{
             Move{place}, Select{{3, 2, enemy}}, Select{{1, 3, 99}, true}, Move{place}, Attack{enemy}, Attack{2},
             Attack{99}, Gather{0, {}, 7}, GatherAt{0, {1}, sim().deposits[deposit].cell, place},
             GatherAt{0, {1}, {7, 7}, place}, MatchOrder{0, {0}, {0, 0, 1}}, MatchOrder{1, {enemy}, place},
             QueueVantrel{0, {1, 0, 0}, {0, -1, 0}}, BuildAt{0, BuildingKind::MainBase, {0, 0, 2}},
             PlaceBuilding{0, BuildingKind::MainBase, at(60, 0), {0, 1, 0}}, ClearSelection{}, Move{place}})
        order(command);

    const std::string move = R"({"op":"move","ids":[3,1],"lon":-20.500000,"lat":10.250000})";
    EXPECT_EQ(match.queued,
              (Lines{move, move, R"({"op":"gather","ids":[3,2,4,1,99],"dep":7})",
                     R"({"op":"gather","ids":[1],"dep":1})", R"({"op":"move","ids":[0],"lon":0.000000,"lat":0.000000})",
                     R"({"op":"produce","g":[1.000000000,0.000000000,0.000000000],)"
                     R"("r":[0.000000000,-1.000000000,0.000000000]})",
                     R"({"op":"build","kind":"MainBase","n":[0.000000000,0.000000000,1.000000000]})"}));
    EXPECT_FALSE(sim().has_move[3]);
    EXPECT_TRUE(sim().buildings.empty());
}

TEST_F(Bus, TheCameraStaysSoundWhateverItIsTold) {
    const OrbitCamera& camera = app.view.camera;
    order(CameraSetAltitude{9e6});
    EXPECT_EQ(camera.altitude_m, 8e6);
    order(CameraSetAltitude{3});
    const log::Capture lines;
    order(CameraZoom{std::nan("")});
    order(CameraFocus{{0, 0, 0}});
    order(BuildAt{2, BuildingKind::MainBase, at(0, 0)});
    EXPECT_EQ(lines.lines.size(), 3u);
    EXPECT_EQ(camera.target_altitude_m, 15);
}

TEST_F(Bus, NoCommandNeedsAWorld) {
    app.world.reset();
    const log::Capture lines;
    for (const Command& command : EVERY_COMMAND) order(command);
    order(BuildAt{0, BuildingKind::MainBase, at(0, 0)});
    order(DemolishAt{0, at(0, 0)});
    EXPECT_TRUE(app.bus.pending.empty());
}

TEST_F(Bus, OnlyPlainSecureAndMailAddressesAreOpened) {
    for (const char* url : {"https://example.org/a?b=1&c=%20", "mailto:", "https://example.org/Приват"})
        EXPECT_TRUE(open_url_allowed(url)) << url;
    using namespace std::string_literals;
    const log::Capture lines;
    for (const std::string& url :
         {""s, "https:/"s, "http://a"s, "HTTPS://a"s, "file:///a"s, " https://a"s, "https://a b"s, "https://a\tb"s,
          "https://a\nb"s, "https://a\0b"s, "https://a\x7f"s, "https://a\u0085"s, "https://a\xff"s, "mailto:a\"/x"s}) {
        ASSERT_FALSE(open_url_allowed(url)) << url;
        order(OpenUrl{url});
        EXPECT_EQ(std::exchange(app.link_status, ""), "АДРЕС ОТКЛОНЁН");
    }
}

} // namespace
} // namespace vantrel::test
