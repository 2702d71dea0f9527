#include "bus/command.h"
#include "runner/replay/command_file.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

TEST(CommandText, ReadsBackWhatItWrites) {
    const struct {
        Command command;
        usize tag;
        bool world;
        const char* text;
    } cases[] = {
        {cmd::Select{{3, 1}, true}, 0, true, "Select { ids: [3, 1], additive: true }"},
        {cmd::ClearSelection{}, 1, true, "ClearSelection"},
        {cmd::Move{{0.1, -1e-300, 1.0 / 3}}, 2, true, "Move { target: (0.1, -1e-300, 0.3333333333333333) }"},
        {cmd::SetDeposits{{{{0, 0, 1}, 18.5, DepositKind::Ice, 500, 0.1f, {-4, 7}}}}, 16, true,
         "SetDeposits { deposits: [Deposit { normal: (0, 0, 1), radius_m: 18.5, kind: Ice, max: 500, amount: 0.1, "
         "cell: (-4, 7) }] }"},
        {cmd::SetWorkshops{1, {{{1, 0, 0}, false, 2}}}, 18, true,
         "SetWorkshops { faction: 1, workshops: [((1, 0, 0), false, 2)] }"},
        {cmd::AvatarCtl{7, -1, 0, 0.5f, 0}, 28, true, "AvatarCtl { id: 7, fwd: -1, strafe: 0, turn: 0.5, pitch: 0 }"},
        {cmd::DemolishAt{0, {0, 1, 0}}, 33, false, "DemolishAt { faction: 0, normal: (0, 1, 0) }"},
        {cmd::HopperBoard{1, 2, {}}, 34, true, "HopperBoard { faction: 1, pad_idx: 2, ids: [] }"},
        {cmd::LlmInput{2, "a \"b\"\\\nц"}, 41, false, R"(LlmInput { field: 2, text: "a \"b\"\\\nц" })"},
        {cmd::SetBuildingRally{0, 4, DVec3{0, 0, 1}}, 45, true,
         "SetBuildingRally { faction: 0, idx: 4, rally: Some((0, 0, 1)) }"},
        {cmd::UiPress{{UiButton::SaveLoadSlot, 3}}, 52, false, "UiPress { id: SaveLoadSlot(3) }"},
        {cmd::SelectBuilding{}, 64, false, "SelectBuilding { idx: None }"},
        {cmd::BuildAt{0, BuildingKind::Sabatier, {0, 0, 1}}, 70, false,
         "BuildAt { faction: 0, kind: Sabatier, normal: (0, 0, 1) }"},
    };
    for (const auto& [command, tag, world, text] : cases) {
        SCOPED_TRACE(text);
        EXPECT_EQ(command.index(), tag);
        EXPECT_EQ(is_world_command(command), world);
        EXPECT_EQ(to_text(command), text);
        const auto parsed = parse_world_command(text);
        ASSERT_EQ(bool(parsed), world);
        if (!world) continue;
        EXPECT_EQ(to_text(*parsed), text);
        EXPECT_EQ(to_text(to_world_command(command)), text);
        EXPECT_EQ(Command(*parsed).index(), tag);

        const std::string_view whole = text;
        for (usize length = 0; length < whole.size(); ++length)
            EXPECT_FALSE(parse_world_command(whole.substr(0, length)));
    }
}

TEST(CommandText, NeverShowsTheAccessKey) {
    for (const u8 field : {0, 3, 255})
        EXPECT_EQ(to_text(cmd::LlmInput{field, "secret"}).find("secret"), std::string::npos);
}

TEST(CommandFile, NamesTheLineAndTheFault) {
    const std::pair<const char*, const char*> cases[] = {
        {"soon ClearSelection", "expected a tick"},
        {"1 Dance", "unknown world command \"Dance\""},
        {"1 DeclareWar { side: 0 }", "expected \"faction\""},
        {"1 DeclareWar { faction: 256 }", "a number that fits"},
        {"1 DeclareWar { faction: 2 }", "faction"},
        {"1 ClearSelection now", "the end of the command"},
        {"1 PlaceBuilding { faction: 0, kind: Castle }", "a kind"},
        {"1 BuildCancel", "unknown world command"},
    };
    for (const auto& [line, fault] : cases) {
        const auto commands = parse_command_file(std::string("# a comment\r\n\n5 ClearSelection\r\n") + line);
        ASSERT_FALSE(commands) << line;
        const std::string message = to_string(commands.error());
        EXPECT_TRUE(message.starts_with("line 4") && message.find(fault) != message.npos) << message;
    }
}

TEST(CommandValidation, RefusesWhatWouldPoisonTheWorld) {
    constexpr DVec3 PLACE{0, 0, 2};
    constexpr f32 NOT_A_NUMBER = std::numeric_limits<f32>::quiet_NaN();
    const Command refused[] = {
        cmd::Move{},
        cmd::Move{{1e200, 0, 0}},
        cmd::Move{{1e-200, 0, 0}},
        cmd::DeclareWar{2},
        cmd::GrantResources{0, 1, INF_F, 0},
        cmd::GrantResources{0, 3e38f, 0, 0},
        cmd::SetBuildings{{{PLACE, -1}}},
        cmd::SetDeposits{{{PLACE, 10}}},
        cmd::HopperCtl{0, NOT_A_NUMBER},
        cmd::PlaceBuilding{0, BuildingKind::Reactor, PLACE, {}},
        cmd::PlaceBuilding{0, BuildingKind{11}, PLACE, PLACE},
        cmd::SetFactories{0, {{PLACE, PLACE}, {PLACE, {}}}},
        cmd::SetBuildingRally{0, 0, DVec3{}},
        cmd::QueueVantrel{0, {INF, 0, 0}, {}},
    };
    for (const Command& command : refused) EXPECT_TRUE(command_fault(command)) << to_text(command);

    const Command accepted[] = {cmd::Move{PLACE}, cmd::QueueVantrel{1}, cmd::UnqueueVantrel{1}, cmd::SetBuildingRally{},
                                cmd::LlmInput{7}};
    for (const Command& command : accepted) EXPECT_FALSE(command_fault(command)) << to_text(command);
}

TEST(UiButton, IsFoundByItsWholeTextOnly) {
    EXPECT_EQ(UiButton::SettingsBumpMin, 165);
    EXPECT_EQ(find_button("MenuPlay"), UiButton(UiButton::MenuPlay, 9));
    EXPECT_EQ(find_button("BrowseItem(12)"), UiButton(UiButton::BrowseItem, 12));
    EXPECT_NE(find_button("BrowseItem(12)"), UiButton(UiButton::BrowseItem, 0));
    for (const char* text :
         {"", "Menu", "BrowseItem", "BrowseItem()", "BrowseItem(256)", "BrowseItem(1", "MenuPlay(0)"})
        EXPECT_EQ(find_button(text).code, 166) << text;
}

} // namespace
} // namespace vantrel
