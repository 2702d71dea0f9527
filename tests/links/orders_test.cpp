#include "bus/bus_queue.h"
#include "links/json_text.h"
#include "links/llm/conversation.h"
#include "simulation/snapshot/snapshot.h"

#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace vantrel::links {
namespace {

using json_text::Json;
using Lines = std::vector<std::string>;

constexpr DVec3 ORIGIN{0, 0, 1};

Lines texts(const std::vector<Command>& commands) {
    Lines lines;
    for (const Command& command : commands) lines.push_back(to_text(command));
    return lines;
}

struct Case {
    std::string order;
    std::vector<Command> commands;
    Lines warnings;
};

TEST(Orders, OfAModule) {
    const Case cases[] = {
        {R"({"op":"move","lon":"5"})", {cmd::Move{ORIGIN}}},
        {R"({"op":"select","ids":[5,-1,"7",3.0,4294967305]})", {cmd::Select{{5, 9}}}},
        {R"({"op":"produce","count":100})", std::vector<Command>(16, cmd::QueueVantrel{})},
        {R"({"op":"produce","count":-3})", {cmd::QueueVantrel{}}},
        {R"({"op":"stance"},{"op":"stance","faction":0,"aggressive":false})",
         {cmd::FactionStance{1, true}, cmd::FactionStance{0, false}}},
        {R"({"op":"gather","deposit":4294967296})", {cmd::Gather{.deposit = INT32_MAX}}},
        {R"({"op":"camera","focus":[0,0],"altitude_m":70})", {cmd::CameraFocus{ORIGIN}, cmd::CameraSetAltitude{70}}},
        {R"({"op":"camera","focus":[0]})", {}},
        {R"({"op":"press","id":"MenuPlay"})", {cmd::UiPress{UiButton::MenuPlay}}},
        {R"({"op":"press","id":"LlmStart"})", {}, {"CONNECT/1: неизвестная кнопка «LlmStart»"}},
        {R"({"op":"build","kind":"Sabatier"})", {}, {"CONNECT/1: неизвестный вид здания «Sabatier»"}},
        {R"(7,{"op":"hopper_unload"})", {cmd::HopperUnload{}}, {"CONNECT/1: неизвестный op «»"}},
        {R"({"op":"hopper_board","pad_idx":1.5})", {}, {"CONNECT/1: отклонён hopper_board: нужен целый pad_idx"}},
        {R"({"op":"hopper_launch","lon":1})", {}, {"CONNECT/1: отклонён hopper_launch: нужен lat в градусах"}},
        {"{", {}, {"CONNECT/1: битый JSON от модуля"}},
        {std::string(127, '[') + std::string(127, ']'), {}, {"CONNECT/1: битый JSON от модуля"}},
        {R"({"op":"demolish","x":"\")" + std::string(200, '[') + "\"}", {cmd::DemolishAt{0, ORIGIN}}},
    };
    for (const Case& one : cases) {
        const Orders read = read_module_line("{\"commands\":[" + one.order + "]}");
        EXPECT_EQ(texts(read.commands), texts(one.commands)) << one.order;
        EXPECT_EQ(read.warnings, one.warnings) << one.order;
    }
}

TEST(Orders, OfAModel) {
    const Case cases[] = {
        {R"(["build",{"kind":"FuelPlant","lon":"0","lat":" 0.0 "}])",
         {cmd::BuildAt{0, BuildingKind::FuelPlant, ORIGIN}}},
        {R"(["build",{"kind":"mainbase","lon":0,"lat":0}])", {}},
        {R"(["produce",{"count":20}])", std::vector<Command>(8, cmd::QueueVantrel{})},
        {R"(["select",{"ids":["7",2]}])", {cmd::Select{{7, 2}}}},
        {R"(["move_to",null])", {}, {"LLM: отклонён инструмент move_to: нужен lon в градусах"}},
        {R"(["demolish",{"lon":"0","lat":"?"}])", {}, {"LLM: отклонён инструмент demolish: нужен lat в градусах"}},
        {R"(["press",{"id":"MenuExit"}])", {}, {"LLM: неизвестный инструмент «press»"}},
        {R"(["hopper_launch",{"lon":0,"lat":95}])",
         {},
         {"LLM: отклонён инструмент hopper_launch: lat должен быть конечным числом от -90 до 90"}},
    };
    for (const Case& one : cases) {
        const Json call = Json::parse(one.order);
        Orders read;
        read_tool_call(read, json_text::text_of(call[0]), call[1]);
        EXPECT_EQ(texts(read.commands), texts(one.commands)) << one.order;
        EXPECT_EQ(read.warnings, one.warnings) << one.order;
    }
}

TEST(Seat, GivesItsSideAndItsOwnSelectionToEveryOrder) {
    SimSnapshot world;
    world.unit_side = {0, 1, 1};
    Seat seat{1, 101};
    BusQueue bus;
    using namespace cmd;
    push_for_seat(bus, seat,
                  {Gather{}, HopperBoard{}, Move{ORIGIN}, Select{{2, 0, 2, 9, -1, 1}}, Move{ORIGIN}, Gather{0, {}, 4},
                   HopperBoard{0, 3}, BuildAt{}, DemolishAt{}, QueueVantrel{}, HopperLaunch{}, HopperUnload{}},
                  world);
    std::vector<Command> pushed;
    for (const BusCommand& one : bus.pending) {
        EXPECT_EQ(one.origin, (CommandOrigin{CommandOrigin::Remote, 101}));
        pushed.push_back(one.command);
    }
    EXPECT_EQ(texts(pushed), texts({MatchOrder{1, {}, ORIGIN}, MatchOrder{1, {2, 1}, ORIGIN}, Gather{1, {2, 1}, 4},
                                    HopperBoard{1, 3, {2, 1}}, BuildAt{1}, DemolishAt{1}, QueueVantrel{1},
                                    HopperLaunch{1}, HopperUnload{1}}));
}

TEST(Conversation, TakesAWholeButEmptyAnswerForWaiting) {
    const struct {
        const char* reply;
        bool waits;
    } CASES[] = {
        {R"({"choices":[{"finish_reason":"stop","message":{"role":"assistant","content":""}}]})", true},
        {R"({"error":null,"choices":[{"error":null,"finish_reason":"stop","message":{"content":null}}]})", true},
        {R"({"choices":[{"finish_reason":"length","message":{"content":""}}]})", false},
        {R"({"choices":[{"message":{"content":""}}]})", false},
        {R"({"choices":[{"finish_reason":"stop","message":null}]})", false},
        {R"({"choices":[{"finish_reason":"stop"}]})", false},
        {R"({"error":{"code":502},"choices":[{"finish_reason":"stop","message":{"content":""}}]})", false},
        {R"({"choices":[{"error":{"code":502},"finish_reason":"stop","message":{"content":""}}]})", false},
    };
    for (const auto& [reply, waits] : CASES) {
        History history;
        add_observation(history, "seen");
        EXPECT_EQ(bool(add_reply(history, Json::parse(reply))), waits) << reply;
        const Json sent = Json::parse(chat_request(history, "m"))["messages"];
        EXPECT_EQ(sent.back(), waits ? Json({{"role", "assistant"}, {"content", "WAIT"}}) : sent[1]) << reply;
    }
}

TEST(Conversation, KeepsOnlyWhatStrictServicesTakeBack) {
    History history;
    const auto sent = [&] { return Json::parse(chat_request(history, "m"))["messages"]; };
    for (const char* nothing : {R"({"choices":[{"message":null}]})", R"({"choices":[]})", "7",
                                R"({"choices":[{"message":{"content":"","tool_calls":[7]}}]})"})
        EXPECT_FALSE(add_reply(history, Json::parse(nothing))) << nothing;

    add_observation(history, "seen");
    const Result<Answer> answer = add_reply(history, Json::parse(R"({"choices":[{"message":{"role":"assistant",
        "content":" a ","reasoning":"b","refusal":null,"tool_calls":[{"id":"x","signed":"c","function":
        {"name":"gather","arguments":"{ \"deposit\": 2 }"}}, {"function":{"name":"Build"}}]}}]})"));
    EXPECT_EQ(answer->log_lines, (Lines{"  SAY: a", R"(  TOOL: gather {"deposit":2})", "  TOOL: Build null"}));
    EXPECT_EQ(answer->orders.commands.size(), 1);
    EXPECT_EQ(sent()[2].size(), 3);
    EXPECT_EQ(sent()[2]["tool_calls"][0]["signed"], "c");
    EXPECT_EQ(sent()[3]["tool_call_id"], "x");
    EXPECT_EQ(sent()[5]["role"], "assistant"); // before the next observation

    const Json wait = Json::parse(R"({"choices":[{"message":{"content":"WAIT","tool_calls":null}}]})");
    for (int turn = 0; turn < 3; ++turn) {
        add_observation(history, "seen");
        EXPECT_TRUE(add_reply(history, wait));
    }
    add_observation(history, "seen", std::vector<u8>{'M', 'a', 'r', 's'});
    EXPECT_EQ(sent().size(), 8); // a call goes together with its observation and its answers
    EXPECT_EQ(sent()[1]["content"], "seen");
    EXPECT_EQ(sent()[7]["content"][1]["image_url"]["url"], "data:image/png;base64,TWFycw==");
    EXPECT_EQ(chat_request(history, "m"), Json::parse(chat_request(history, "m")).dump()); // the keys are in order
    EXPECT_FALSE(Json::parse(chat_request(history, "m", false)).contains("temperature"));
}

} // namespace
} // namespace vantrel::links
