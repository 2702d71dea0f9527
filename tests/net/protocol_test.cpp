#include "base/log.h"
#include "bus/match_orders.h"
#include "net/protocol.h"
#include "vocabulary/command.h"

#include <gtest/gtest.h>

namespace vantrel::net {
namespace {

using namespace from_server;

std::string told(std::string_view line) {
    const auto message = parse_server_line(line);
    if (!message) return "none";
    if (const auto* c = std::get_if<Orders>(&*message)) return fmt::format("{}/{}/{}", c->bucket, c->side, c->orders);
    if (const auto* ack = std::get_if<Ack>(&*message)) return fmt::format("{}/{}", ack->next, ack->lead);
    if (const auto* start = std::get_if<Start>(&*message)) return fmt::format("{}/{}", start->seed, start->side);
    std::string games;
    if (const auto* list = std::get_if<Games>(&*message))
        for (const OpenGame& game : list->games) games += fmt::format("{}={};", game.id, game.name);
    return games;
}

TEST(Protocol, ReadsTheServersLinesStrictly) {
    const std::pair<const char*, const char*> CASES[] = {
        {"C 12 1", "12/1/[]"},  {"C +12 1 [ 1,  2]", "12/1/[ 1,  2]"},
        {"C 12  1 []", "none"}, {"C x 1 []", "none"},
        {"C 1 256", "none"},    {"GAMES 5:my_first_game  7:x:y bad 9 x:y", "5=my first game;7=x:y;"},
        {"GAMES", ""},          {"ACK 40", "40/0"},
        {"ACK 40 abc", "40/0"}, {"ACK 40 -12", "40/-12"},
        {"ACK -1", "none"},     {"START 42 1 extra", "42/1"},
        {"START 42", "none"},   {"START 42 2", "none"},
        {"HOSTED 7", ""},       {"START 18446744073709551616 0", "none"},
        {"HOSTED", "none"},     {"go", "none"},
        {"GO on", ""},          {"", "none"}};
    for (const auto& [line, expected] : CASES) EXPECT_EQ(told(line), expected) << line;
}

TEST(Protocol, ADatagramCarriesWholeListsOnly) {
    const std::string a(600, 'a'), b(300, 'b'), c(200, 'c'), huge(1001, 'h');
    EXPECT_EQ(to_text(FeedDatagram{9, 1, 3, 4, {a, b, c, "[]"}}), "U 9 1 3 4 " + a + '|' + b);
    const std::string bare = to_text(FeedDatagram{9, 1, 3, 4, {huge, "[]"}});
    EXPECT_EQ(bare, "U 9 1 3 4 ");
    EXPECT_TRUE(parse_feed_datagram(bare)->lists.empty());
    EXPECT_FALSE(parse_feed_datagram("U 9 1 3 4 []\nPEERLEFT"));
}

TEST(Protocol, ALineHasItsLimit) {
    LineBuffer lines;
    lines.append(std::string(LONGEST_LINE, 'x'));
    EXPECT_FALSE(lines.next_line() || lines.overflowed());
    lines.append("\n" + std::string(LONGEST_LINE + 1, 'y') + "\n");
    EXPECT_EQ(lines.next_line()->size(), LONGEST_LINE);
    EXPECT_FALSE(lines.next_line());
    EXPECT_TRUE(lines.overflowed());
}

std::string commands_of(const std::string& first, const std::string& second = "[]") {
    const log::Capture quiet;
    std::string text;
    for (const TimedCommand& timed : commands_of_bucket({first, second}, 24)) text += to_text(timed.command) + ';';
    return text;
}

TEST(Orders, ABadOrderCostsNoOther) {
    const std::string good = R"({"op":"gather","ids":[3,-1,"x",1.5,4294967301],"dep":7})";
    const std::string expected = "Gather { faction: 0, ids: [3, 5], deposit: 7 };";
    const auto nested = [](usize depth) {
        return R"({"op":"move","x":)" + std::string(depth, '[') + std::string(depth, ']') + "}";
    };
    for (const std::string& bad : std::initializer_list<std::string>{
             "7", R"("],[\"")", R"({"op":3})", R"({"op":"fly"})", R"({"op":"gather","dep":1})",
             R"({"op":"move","lon":1e999})", R"({"op":"produce","g":[1,0],"r":[1,0,0]})",
             R"({"op":"build","kind":"Compressor","n":[0,0,1]})", R"({"op":"build","kind":"Reactor","n":[0,0,0]})",
             R"({"op":"build","kind":"Reactor","n":[1e300,0,0]})", nested(127), nested(30'000)})
        EXPECT_EQ(commands_of('[' + bad + ", " + good + ']'), expected) << bad.substr(0, 60);
    EXPECT_NE(commands_of('[' + nested(126) + ']'), "");
    for (const std::string& broken : {good, '[' + good, '[' + good + ",]", '[' + good + "]]", '[' + good + ",x]"})
        EXPECT_EQ(commands_of(broken), "") << broken;
}

TEST(Orders, ActForTheirSenderAndBuildLast) {
    EXPECT_EQ(commands_of(R"([{"op":"build","kind":"Reactor","n":[0,0,2]},{"op":"move","ids":[1]}])",
                          R"([{"op":"produce","faction":0,"g":[0,0,0],"r":[0,0,0]}])"),
              to_text(WorldCommand(cmd::MatchOrder{0, {1}, {0, 0, 1}})) + ';' +
                  to_text(WorldCommand(cmd::QueueVantrel{1})) + ';' +
                  to_text(WorldCommand(cmd::PlaceBuilding{0, BuildingKind::Reactor, {0, 0, 1}, {1, 0, 0}})) + ';');
}

TEST(Accord, GoesByWhatBothHaveSaid) {
    const auto list_of = [](const std::string& order) { return '[' + order + ']'; };
    const std::string version = list_of(version_order());
    const struct {
        PerSide<std::string> first, second, third;
        bool rules, worlds;
    } CASES[] = {
        {{version, version}, {"[]", "[]"}, {"[]", "[]"}, true, true},
        {{version, R"([{"op":"version","rules":"x"}])"}, {"[]", version}, {"[]", "[]"}, false, true},
        {{version, "[]"}, {"[]", "[]"}, {"[]", "[]"}, false, true},
        {{version, version}, {list_of(hash_order({300, 7})), "[]"}, {"[]", list_of(hash_order({300, 7}))}, true, true},
        {{version, version}, {list_of(hash_order({300, 7})), "[]"}, {"[]", list_of(hash_order({600, 8}))}, true, true},
        {{version, version}, {list_of(hash_order({300, 7})), "[]"}, {"[]", list_of(hash_order({300, 8}))}, true, false},
        {{version, version}, {R"([7,{"op":"hash","tick":-1,"world":"x"}])", "[]"}, {"[]", "[x]"}, true, true},
    };
    for (const auto& [first, second, third, rules, worlds] : CASES) {
        MatchAccord accord;
        for (u64 bucket = 0; const auto& lists : {first, second, third}) accord.take_in(bucket++, lists);
        EXPECT_EQ(accord.same_rules(), rules) << first[1];
        EXPECT_EQ(accord.same_worlds(), worlds) << third[1];
    }
}

} // namespace
} // namespace vantrel::net
