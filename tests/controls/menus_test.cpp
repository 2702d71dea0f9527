#include "app/app.h"
#include "app/commands/link_commands.h"
#include "app/event_handling.h"
#include "app/frame/frame.h"
#include "app/input/clicks.h"
#include "app/menus/menu_state.h"
#include "app/menus/saves_menu.h"
#include "app/world/life_cycle.h"
#include "base/data_folder.h"
#include "base/files.h"
#include "bus/command.h"
#include "savegame/slots.h"
#include "simulation/world/simulation.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>

namespace vantrel {
namespace {

namespace fs = std::filesystem;
using enum UiButton::Code;

// The whole program without a display, worked through what is on its screen.
class Menus : public testing::Test {
protected:
    Menus() {
        app.stepped = true;
        frames();
    }

    void frames(int count = 1) {
        while (count-- > 0) run_frame(app, now_s += TICK_DT);
    }

    void press(std::initializer_list<UiButton> buttons) {
        for (const UiButton button : buttons) {
            ASSERT_TRUE(ui_press(app, button)) << to_text(button);
            frames();
        }
    }

    void hear(std::initializer_list<WindowEvent> events) {
        for (const WindowEvent& happened : events) handle_event(app, happened);
        frames();
    }

    void play_and_pause() {
        start_world(app, {.params = {.seed = 7}, .intro = false}, std::make_shared<Terrain>());
        frames(5);
        hear({event::Key{KeyCode::Escape}});
    }

    void save(u8 slot) {
        press({SaveMenuOpen});
        app.bus.push(cmd::UiPress{{SaveLoadSlot, slot}}, {CommandOrigin::System});
        frames();
    }

    // By hand, in this frame.
    event::MouseButton click_at(Vec2 pixel) { return {.pixel = pixel, .time_s = now_s}; }

    // As the player reads it, in English.
    bool shows(std::string_view words) {
        app.options.english = true;
        frames();
        std::string all;
        for (const PlacedText& text : app.menu.texts) {
            EXPECT_FALSE(text.label.masked) << text.label.text;
            all.append(text.label.text) += ' ';
        }
        if (all.find(words) != all.npos) return true;
        ADD_FAILURE() << "the screen says: " << all;
        return false;
    }

    // The only file in the game's folder comes after its folders.
    void import_file(const auto& before_the_press) {
        press({SaveImportBrowse, {BrowseItem, 0}});
        before_the_press();
        press({{BrowseItem, u8(state().browser.entries.size() - 1)}});
    }

    void import_link(const std::string& address) {
        press({SaveImportUrl});
        hear({event::Text{address}, event::Key{KeyCode::Enter}});
        if (state().download) state().download->body.wait();
        frames();
    }

    std::vector<std::vector<u8>> all_slots() {
        std::vector<std::vector<u8>> slots;
        for (u64 slot = 0; slot < savegame::SLOT_COUNT; ++slot) slots.push_back(*files::read(slot_file(slot)));
        return slots;
    }

    MenuState& state() { return *app.menu_state; }
    fs::path slot_file(u64 slot) { return savegame::slot_path(folder / "saves", slot); }

    const fs::path folder = *data_folder::path();
    App app;
    f64 now_s = 0;
};

TEST_F(Menus, EscapeOpensThePauseAndLeadsBackOneScreenAtATime) {
    play_and_pause();
    const u64 tick = app.world->host.latest_snapshot()->tick;
    press({MenuSettings, SettingsTabInfo, SettingsPrivacy});
    for (const UiButton uncovered : {SettingsBack, GameResume}) {
        EXPECT_FALSE(app.menu.layout.find(uncovered));
        hear({event::Key{KeyCode::Escape}, event::Key{KeyCode::Escape, true, true}});
        EXPECT_TRUE(app.menu.layout.find(uncovered));
    }
    EXPECT_EQ(app.world->host.latest_snapshot()->tick, tick);
    press({GameQuit, GameQuitNo, GameResume});
    frames(3);
    EXPECT_GT(app.world->snapshot->tick, tick);

    hear({event::Key{KeyCode::Escape}});
    press({GameQuit, GameQuitYes});
    EXPECT_FALSE(app.world);
    hear({event::Key{KeyCode::Escape}});
    EXPECT_FALSE(app.exit_status);
}

TEST_F(Menus, APressMeansWhatWasOnTheScreen) {
    constexpr Vec2 SAVE_GAME{500, 400}, ANOTHER_SLOT{500, 255};
    const struct {
        Vec2 second;
        int frames_between;
        f64 late_s; // in reaching the program
        bool counts;
    } cases[] = {
        {SAVE_GAME, 5, 0, false}, {SAVE_GAME, 15, 0, true}, {ANOTHER_SLOT, 5, 0, true}, {ANOTHER_SLOT, 5, 0.3, false}};
    play_and_pause();
    for (const auto& one : cases) {
        hear({click_at(SAVE_GAME)});
        ASSERT_TRUE(app.ui.open.save_load);
        frames(one.frames_between);
        event::MouseButton second = click_at(one.second);
        second.time_s -= one.late_s;
        hear({second});
        EXPECT_EQ(app.ui.open.save_load.has_value(), !one.counts) << &one - cases;
        app.ui.open.save_load.reset();
        frames(30);
    }
}

TEST_F(Menus, EachOfManyQuickPressesOnUpClimbsAFolder) {
    fs::path deep = folder;
    for (int depth = 0; depth < 5; ++depth) deep /= "deeper";
    fs::create_directories(deep);
    for (int i = 0; i < 20; ++i) fs::create_directories(deep.parent_path() / std::to_string(i)); // on two pages
    for (const int frames_between : {1, 3, 0}) {
        press({LoadMenuOpen, SaveImportBrowse});
        state().browser.folder = deep;
        frames(30);
        const UiHitRect& up = *app.menu.layout.find(BrowseUp);
        const event::MouseButton click = click_at({(up.x0 + up.x1) / 2, (up.y0 + up.y1) / 2});
        for (int presses = 0; presses < 5; ++presses) {
            handle_event(app, event::MouseButton{.pixel = click.pixel, .time_s = now_s});
            frames(frames_between);
        }
        frames();
        EXPECT_EQ(state().browser.folder, folder) << frames_between;
        press({BrowseCancel, SaveLoadBack});
    }
}

TEST_F(Menus, TheSecondPressOfOneFrameDoesNotReachTheFolderThatTheFirstOpens) {
    fs::create_directories(folder / "saves" / "deeper");
    press({LoadMenuOpen, SaveImportBrowse});
    const UiHitRect& first = *app.menu.layout.find({BrowseItem, 0});
    const event::MouseButton click = click_at({first.x0 + 9, first.y0 + 9});
    hear({click, click});
    EXPECT_EQ(state().browser.folder.filename(), folder.filename());
}

TEST_F(Menus, AGameThatWasPlayedIsKeptWhicheverWayItIsLeft) {
    auto play = [this, length = 10](Command command) mutable {
        app.bus.push(std::move(command), {CommandOrigin::Pc});
        frames(length *= 2);
        hear({event::Key{KeyCode::Escape}});
        return app.world->host.latest_snapshot()->tick;
    };
    const auto load = [this](u8 slot) {
        press({LoadMenuOpen});
        EXPECT_TRUE(ui_press(app, {SaveLoadSlot, slot}));
        frames();
    };
    const auto kept_ticks = [] {
        std::vector<u64> ticks{savegame::read_slot_header(savegame::AUTOSAVE_SLOT).value().tick};
        for (const savegame::BrowseEntry& entry : savegame::list_dir(*savegame::saves_dir()))
            if (entry.name.starts_with("autosave_")) ticks.push_back(savegame::load_file(entry.path)->tick);
        std::ranges::sort(ticks);
        return ticks;
    };
    const cmd::Select look{};
    const cmd::FactionStance order{};
    play_and_pause();
    save(0);
    press({GameResume});
    std::vector<u64> expected{play(order)};
    for (int times = 0; times < 2; ++times) {
        load(0);
        EXPECT_EQ(kept_ticks(), expected) << "a look into another game costs nothing";
        play(look);
    }

    load(savegame::AUTOSAVE_SLOT);
    EXPECT_EQ(app.world->snapshot->tick, expected[0]);
    expected.push_back(play(order));
    for (int times = 0; times < 2; ++times) {
        load(savegame::AUTOSAVE_SLOT);
        EXPECT_EQ(app.world->snapshot->tick, expected[0]) << "the autosave stays as it was";
        EXPECT_EQ(kept_ticks(), expected);
        play(look);
    }

    expected[0] = app.world->host.latest_snapshot()->tick;
    load(0);
    std::ranges::sort(expected);
    EXPECT_EQ(kept_ticks(), expected) << "the autosave's own game has gone on";
    expected.push_back(play(cmd::BuildConfirm{}));
    for (int times = 0; times < 2; ++times) handle_event(app, event::CloseRequested{});
    app.world.reset();
    std::ranges::sort(expected);
    EXPECT_EQ(kept_ticks(), expected);
}

TEST_F(Menus, AGameThatCannotBeSavedIsNotLeftForAnother) {
    play_and_pause();
    save(0);
    app.bus.push(cmd::FactionStance{}, {CommandOrigin::Pc});
    press({GameResume});
    frames(20);
    hear({event::Key{KeyCode::Escape}});
    const u64 tick = app.world->host.latest_snapshot()->tick;
    fs::create_directories(slot_file(savegame::AUTOSAVE_SLOT) / "in the way");
    press({LoadMenuOpen, {SaveLoadSlot, 0}});
    EXPECT_TRUE(shows("SAVING FAILED: "));
    EXPECT_EQ(app.world->host.latest_snapshot()->tick, tick);
    press({SaveLoadBack, GameQuit, GameQuitYes});
    EXPECT_FALSE(app.world);
}

TEST_F(Menus, WhoDrivesARobotIsSavedEveryFiveMinutesEvenAtOneFrameASecond) {
    play_and_pause();
    press({GameResume});
    app.bus.push(cmd::Select{{RobotIndex{0}}}, {CommandOrigin::Pc});
    frames(5);
    press({FirstPersonToggle});
    for (const u64 minutes : {5, 10}) {
        std::optional<SaveHeader> saved;
        while (app.world->snapshot->tick < minutes * TICKS_PER_MINUTE) {
            saved = savegame::read_slot_header(savegame::AUTOSAVE_SLOT);
            run_frame(app, now_s += 1);
        }
        EXPECT_EQ(saved.has_value(), minutes > 5);
        run_frame(app, now_s += 1);
        EXPECT_GE(savegame::read_slot_header(savegame::AUTOSAVE_SLOT).value().tick, minutes * TICKS_PER_MINUTE);
    }
    EXPECT_EQ(app.view.mode, ViewMode::FirstPerson);
}

TEST_F(Menus, ASaveThatFailsWhileTheGameClosesIsToldOf) {
    fs::create_directories(slot_file(savegame::AUTOSAVE_SLOT) / "in the way");
    play_and_pause();
    app.bus.push(cmd::FactionStance{}, {CommandOrigin::Pc});
    frames();
    handle_event(app, event::CloseRequested{});
    app.world.reset();
    app.options.english = true;
    testing::internal::CaptureStderr();
    menus::tell_of_lost_saves(app);
    EXPECT_TRUE(testing::internal::GetCapturedStderr().starts_with("SAVING FAILED: "));
}

TEST_F(Menus, AGameThatWasSavedForTheEndOfTheSessionMayGoOn) {
    play_and_pause();
    press({GameResume});
    app.bus.push(cmd::FactionStance{}, {CommandOrigin::Pc});
    for (int times = 0; times < 2; ++times) {
        frames(20);
        const u64 tick = app.world->host.latest_snapshot()->tick;
        handle_event(app, event::SessionEnds{});
        frames(2);
        EXPECT_TRUE(shows("AUTOSAVE: SLOT 10"));
        EXPECT_EQ(savegame::read_slot_header(savegame::AUTOSAVE_SLOT).value().tick, tick);
        EXPECT_GT(app.world->snapshot->tick, tick);
    }
    EXPECT_FALSE(app.exit_status);
    EXPECT_EQ(savegame::list_dir(folder / "saves").size(), 1u) << "the second writes over the first";
}

TEST_F(Menus, ASavedGameAgainstAModelGoesOnAgainstTheBuiltInCommander) {
    start_world(app, {.params = {.seed = 7}, .mode = GameMode::PlayerVsLlm}, std::make_shared<Terrain>());
    frames(5);
    hear({event::Key{KeyCode::Escape}});
    save(0);
    press({LoadMenuOpen});
    ASSERT_TRUE(ui_press(app, {SaveLoadSlot, 0}));
    ASSERT_TRUE(app.world->host.held()->ai_commanders[1]);
    EXPECT_LT(distance_m(app.world->host.held()->ai_commanders[1]->home, app.world->snapshot->unit_pos.back()), 1);
    EXPECT_TRUE(shows("GAME SAVED IN SLOT 1"));
    frames(110);
    EXPECT_TRUE(shows("AN AI COMMANDER NOW PLAYS"));
}

TEST_F(Menus, TheAutosavesSlotTakesNoPress) {
    play_and_pause();
    press({SaveMenuOpen});
    EXPECT_FALSE(app.menu.layout.find({SaveLoadSlot, savegame::AUTOSAVE_SLOT}));
    EXPECT_TRUE(shows("AUTOSAVE"));
    press({SaveLoadBack, LoadMenuOpen});
    EXPECT_TRUE(app.menu.layout.find({SaveLoadSlot, savegame::AUTOSAVE_SLOT}));
}

TEST_F(Menus, LosingTheFocusEndsADrag) {
    play_and_pause();
    press({GameResume});
    for (const WindowEvent& loss : {WindowEvent(event::FocusLost{}), WindowEvent(event::Minimised{})}) {
        hear({event::MouseButton{.pixel = {640, 400}}, loss, event::Restored{}});
        handle_event(app, event::CursorMoved{{700, 420}});
        EXPECT_TRUE(app.bus.pending.empty());
    }
}

TEST_F(Menus, SettingsStepWithinTheirLimitsAndAreOnTheDiskAtOnce) {
    struct Case {
        UiButton button;
        u8 Settings::*field;
        u8 before, after;
    };
    constexpr Case CASES[] = {
        {SettingsRenderScaleDown, &Settings::render_scale, 40, 40},
        {SettingsRenderScaleDown, &Settings::render_scale, 50, 40},
        {SettingsRenderScaleUp, &Settings::render_scale, 0, 60},
        {SettingsRenderScaleManual, &Settings::render_scale, 80, 80},
        {SettingsVolFxUp, &Settings::fx_vol, 95, 100},
        {SettingsVolFxDown, &Settings::fx_vol, 5, 0},
        {SettingsVolWindUp, &Settings::wind_vol, 10, 20},
        {SettingsVolStepsDown, &Settings::steps_vol, 60, 50},
        {SettingsShadowsBlobs, &Settings::shadows, 2, 1},
        {SettingsBumpMin, &Settings::bump_detail, 0, 2},
    };
    for (const Case& c : CASES) {
        app.settings.*c.field = c.before;
        settings::save(app.settings);
        app.bus.push(cmd::UiPress{c.button}, {CommandOrigin::Pc});
        frames();
        EXPECT_EQ(settings::load().*c.field, c.after) << to_text(c.button);
    }
    EXPECT_EQ(app.options.shadow_mode, 1);
    app.settings.longpress_ms = 180;
    press({MenuSettings, SettingsTabControls, SettingsLongpressDown, SettingsTabLanguage, SettingsLanguageEnglish});
    EXPECT_EQ(app.input.long_press_s, 0.15);
    EXPECT_TRUE(app.menu.english);
}

TEST_F(Menus, ANameIsTypedInCapitalsAndTheSaveComesBackUnderIt) {
    play_and_pause();
    const u64 tick = app.world->host.latest_snapshot()->tick;
    press({SaveMenuOpen});
    hear({event::Text{" моя/ё-b_9.яя"}, event::Key{KeyCode::Backspace}, event::Key{KeyCode::Backspace, false}});
    EXPECT_EQ(state().typed_name, " МОЯЁ-B_9.Я");
    hear({event::Text{std::string(40, ' ')}, event::Text{"x"}});
    press({{SaveLoadSlot, 2}});
    EXPECT_TRUE(shows("GAME SAVED IN SLOT 3"));

    press({LoadMenuOpen, {SaveLoadSlot, 4}});
    EXPECT_TRUE(shows("SLOT 5 IS EMPTY OR DAMAGED") && shows("3 МОЯЁ-B_9.Я "));
    ASSERT_TRUE(app.world);
    ASSERT_TRUE(ui_press(app, {SaveLoadSlot, 2}));
    EXPECT_TRUE(is_game_running(app));
    EXPECT_EQ(app.world->snapshot->tick, tick);
}

// All in one test, since those that run at the same time share the clipboard.
TEST_F(Menus, ShortTextsAreCopiedAndPastedIntoEachField) {
    play_and_pause();
    const Status opened = open_display(app, WindowMode::Hidden);
    ASSERT_TRUE(opened) << to_string(opened.error());
    const auto copy = [this](std::string text) {
        app.bus.push(cmd::CopyText{std::move(text)}, {CommandOrigin::Pc});
        frames();
    };
    const std::string longest(512, 'a');
    copy(longest);
    copy(longest + 'b');
    EXPECT_EQ(read_clipboard_text(), longest);
    EXPECT_EQ(app.link_status, "АДРЕС СКОПИРОВАН");

    const auto paste = [&](std::string text) {
        copy(std::move(text));
        hear({event::Key{KeyCode::Paste}});
    };
    press({SaveMenuOpen});
    paste("База «2»\n");
    EXPECT_EQ(state().typed_name, "БАЗА 2");
    press({SaveImportUrl});
    paste(" https://example.org/a.sav\n");
    EXPECT_EQ(state().typed_address, "https://example.org/a.sav");
}

TEST_F(Menus, AFolderThatCannotBeWrittenIsToldOf) {
    ASSERT_TRUE(files::write_text(folder / "saves", "a file in the folder's place"));
    fs::create_directories(folder / "settings.json" / "in the way");
    play_and_pause();
    save(0);
    EXPECT_TRUE(shows("SAVING FAILED: "));
    const std::string& told = app.news.at(0).text;
    EXPECT_TRUE(std::ranges::none_of(told, [](char letter) { return letter >= 'A' && letter <= 'z'; })) << told;
    press({MenuSettings, SettingsBack});
    EXPECT_TRUE(shows("SETTINGS NOT WRITTEN"));
}

TEST_F(Menus, AnExportOrImportThatCannotBeWrittenIsToldOf) {
    ASSERT_TRUE(files::write_text(folder / "export", "a file in the folder's place"));
    play_and_pause();
    save(0);
    press({LoadMenuOpen, SaveExportAll});
    EXPECT_TRUE(shows("EXPORT FAILED: "));

    fs::rename(slot_file(0), folder / "mine.sav");
    import_file([&] {
        fs::remove(folder / "saves");
        ASSERT_TRUE(files::write_text(folder / "saves", "another"));
    });
    EXPECT_TRUE(shows("IMPORT FAILED: "));
    EXPECT_EQ(*files::read_text(folder / "saves"), "another");
}

TEST_F(Menus, AnExportedSaveIsImportedIntoTheFirstFreeSlotOrElseThatOfTheAutosave) {
    play_and_pause();
    press({LoadMenuOpen, SaveExportAll});
    EXPECT_TRUE(shows("THERE ARE NO SAVED GAMES TO EXPORT"));
    press({SaveLoadBack});
    for (const u8 slot : {0, 1, 2, 3, 4, 6, 7, 8, 9}) save(slot);
    press({LoadMenuOpen, SaveExportAll});
    EXPECT_TRUE(shows("EXPORTED: 9 FILE(S)"));

    fs::copy_file(folder / "export" / files::path_from_utf8("vantrel_slot7_0мин.sav"), folder / "mine.SAV");
    import_file([] {});
    EXPECT_TRUE(shows(" 0 MIN» → SLOT 6"));
    EXPECT_EQ(*files::read(slot_file(5)), *files::read(slot_file(6)));
    const auto autosave = *savegame::load_slot(savegame::AUTOSAVE_SLOT);
    auto expected = all_slots();
    expected.back() = expected[6];
    import_file([] {});
    EXPECT_TRUE(shows("» → SLOT 10. THE EARLIER GAME IS KEPT: IMPORT FILE BRINGS IT BACK"));
    EXPECT_TRUE(all_slots() == expected);
    EXPECT_EQ(savegame::load_file(savegame::list_dir(folder / "saves").front().path)->name, autosave.name);
}

TEST_F(Menus, ABadImportSaysWhyAndChangesNoSlot) {
    const fs::path file = folder / "bad.sav";
    ASSERT_TRUE(files::write_text(file, "no save"));
    press({LoadMenuOpen});
    import_file([] {});
    EXPECT_TRUE(shows("IMPORT FAILED: THE FILE IS DAMAGED"));
    import_file([&] { fs::resize_file(file, savegame::MAX_IMPORT_BYTES + 1); });
    EXPECT_TRUE(shows("THE FILE IS TOO LARGE"));
    import_file([&] { fs::remove(file); });
    EXPECT_TRUE(shows("IMPORT FAILED: "));
    import_link("http://elsewhere.example/a.sav");
    EXPECT_TRUE(shows("LINKS MUST BE HTTPS"));
    import_link("http://127.0.0.1:0/a.sav");
    EXPECT_TRUE(shows("THE LINK DID NOT OPEN: NETWORK: "));
    EXPECT_TRUE(fs::is_empty(folder / "saves"));
}

TEST_F(Menus, TheBrowserListsFoldersFirstAndReachesEveryPage) {
    for (const char* name : {"B.SAV", "a.sav", "notes.txt", ".hidden.sav"}) std::ofstream(folder / name);
    for (char last = 'a'; last < 'a' + 12; ++last) fs::create_directory(folder / (std::string("z") + last));
    press({LoadMenuOpen, SaveImportBrowse, BrowseUp, {BrowseItem, 0}, {BrowseItem, menu::NEXT_PAGE_ITEM}});
    EXPECT_TRUE(shows("(2/2) zl a.sav B.SAV CHOOSE"));
    press({{BrowseItem, 0}});
    EXPECT_EQ(state().browser.folder.filename(), "zl");
    for (int i = 0; i < 100 && !state().browser.folder.empty(); ++i) press({BrowseUp});
    EXPECT_TRUE(shows("WHERE TO LOOK?"));
}

} // namespace
} // namespace vantrel
