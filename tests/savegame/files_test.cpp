#include "base/data_folder.h"
#include "base/files.h"
#include "base/log.h"
#include "runner/worker/sim_thread.h"
#include "savegame/earlier_autosaves.h"
#include "savegame/slots.h"
#include "savegame/transfer.h"
#include "support/world.h"

#include <gtest/gtest.h>
#include <ranges>

namespace vantrel::test {
namespace {

namespace fs = std::filesystem;
using namespace savegame;

struct DataFolder : testing::Test {
    log::Capture log;
};

SaveGame named(std::string name) { return {{.name = std::move(name)}}; }

TEST_F(DataFolder, AnUnreadableSlotHasNoHeaderAndIsTheLastToBeFree) {
    ASSERT_TRUE(write_slot(0, named("первая")));
    ASSERT_TRUE(files::write_text(slot_path(*saves_dir(), 1), "VSAVE013 from the future"));
    EXPECT_EQ(list_slots()[0].value().name, "первая");
    EXPECT_FALSE(list_slots()[1]);
    EXPECT_EQ(load_slot(1).error().message, "файл повреждён или чужой версии");
    EXPECT_FALSE(load_slot(2));
    EXPECT_EQ(slot_for_import(), 2u);
    for (u64 slot = 2; slot < AUTOSAVE_SLOT; ++slot) ASSERT_TRUE(write_slot(slot, named("ещё")));
    EXPECT_EQ(slot_for_import(), 1u);
    ASSERT_TRUE(write_slot(1, named("последняя")));
    EXPECT_EQ(slot_for_import(), AUTOSAVE_SLOT);
    EXPECT_EQ(slot_label(54'000, 1'772'701'620), "05.03.2026 09:07 - 30 МИН");
}

TEST_F(DataFolder, TheBrowserListsFoldersFirstThenSavesWhateverTheirCase) {
    const auto folder = *saves_dir();
    ASSERT_TRUE(files::make_folder(folder / "old"));
    for (const char* name : {"Ясно.sav", "B.SAV", "notes.txt", "марс.sav", ".hidden.sav", "a.sav", "Поле.sav"})
        ASSERT_TRUE(files::write_text(folder / files::path_from_utf8(name), ""));
    std::string names;
    for (const BrowseEntry& entry : list_dir(folder)) names += entry.name + ' ';
    EXPECT_EQ(names, "old a.sav B.SAV марс.sav Поле.sav Ясно.sav ");
}

TEST_F(DataFolder, TheBrowserListsAFileWhoseNameIsNoText) {
    using Name = fs::path::string_type;
    const auto half_an_emoji = Name::value_type(0xd83d); // on Windows; elsewhere any letter
    ASSERT_TRUE(files::write_text(*saves_dir() / "a.sav", ""));
    std::error_code refused;
    fs::rename(*saves_dir() / "a.sav", *saves_dir() / (Name(1, half_an_emoji) += fs::path(".sav").native()), refused);
    if (refused) GTEST_SKIP() << "Wine on Linux keeps no such name";
    ASSERT_EQ(list_dir(*saves_dir()).size(), 1u);
    EXPECT_TRUE(import_file(0, list_dir(*saves_dir())[0].path).error().message.starts_with("файл повреждён"));
}

TEST_F(DataFolder, AnUnreadableSlotIsSetAsideBeforeItIsWritten) {
    for (const char* content : {"VSAVE013 first", "VSAVE013 second"}) {
        ASSERT_TRUE(files::write_text(slot_path(*saves_dir(), AUTOSAVE_SLOT), content));
        for (int times = 0; times < 2; ++times) ASSERT_TRUE(write_slot(AUTOSAVE_SLOT, named("auto")));
    }
    EXPECT_EQ(*files::read_text(*saves_dir() / "slot_9.unreadable-1.sav"), "VSAVE013 first");
    EXPECT_EQ(*files::read_text(*saves_dir() / "slot_9.unreadable-2.sav"), "VSAVE013 second");
    EXPECT_FALSE(fs::exists(*saves_dir() / "slot_9.unreadable-3.sav"));
}

TEST_F(DataFolder, ASlotKeepsTheGameThatItHeldBefore) {
    for (const char* name : {"first", "second", "third"}) ASSERT_TRUE(write_slot(3, named(name)));
    EXPECT_EQ(load_slot(3)->name, "third");
    EXPECT_EQ(load_file(*saves_dir() / "slot_3.previous.sav")->name, "second");
}

TEST_F(DataFolder, AGameWritesOverNoAutosaveButItsOwn) {
    const fs::path folder = *saves_dir();
    const auto minutes_kept = [&] {
        std::vector<u64> minutes;
        for (const BrowseEntry& entry : list_dir(folder))
            if (entry.name.starts_with("autosave_")) minutes.push_back(load_file(entry.path)->tick / TICKS_PER_MINUTE);
        return minutes;
    };
    std::optional<SaveHeader> own;
    const auto save = [&](u64 minute) {
        SaveGame game = named("game");
        game.saved_at = 1'772'701'620 + 60 * minute;
        game.tick = minute * TICKS_PER_MINUTE;
        ASSERT_TRUE(write_slot(AUTOSAVE_SLOT, game, own));
        own = game;
    };
    for (const u64 minute : {0, 5, 10}) save(minute);
    EXPECT_EQ(minutes_kept(), std::vector<u64>{});
    for (u64 minute = 11; minute < 13; ++minute) {
        own.reset();
        save(minute);
    }
    EXPECT_EQ(minutes_kept(), (std::vector<u64>{10, 11}));

    const fs::path oldest = list_dir(folder).front().path;
    fs::rename(oldest, folder / "autosave_of_mine.sav");
    for (u64 minute = 13; minute < 40; ++minute) {
        own.reset();
        save(minute);
    }
    std::vector<u64> newest;
    for (u64 minute = 39 - MOST_EARLIER_AUTOSAVES; minute < 39; ++minute) newest.push_back(minute);
    newest.push_back(10); // which has a name of the player's
    EXPECT_EQ(minutes_kept(), newest);
}

// As when two copies of the game share a folder: each puts the other's autosave aside.
TEST_F(DataFolder, ManyEarlierAutosavesOfSomeGamesLeaveTheOnlyOneOfAnother) {
    for (const u64 minute : std::views::iota(0u, 50u)) {
        SaveGame game = named("game");
        game.saved_at = 1'772'701'620 + 60 * minute;
        game.origin.seed = minute == 3 ? 3 : minute % 2;
        EXPECT_EQ(write_slot(AUTOSAVE_SLOT, game)->kept_another, minute > 0);
    }
    std::vector<u64> seeds;
    for (const BrowseEntry& entry : list_dir(*saves_dir()))
        if (entry.name.starts_with("autosave_")) seeds.push_back(load_file(entry.path)->origin.seed);
    EXPECT_EQ(seeds.size(), MOST_EARLIER_AUTOSAVES);
    EXPECT_EQ(seeds.front(), 3u);
    EXPECT_EQ(std::ranges::count(seeds, 0u), 10);
}

TEST_F(DataFolder, ASaveThatCannotBeReadBackLeavesTheOldOne) {
    ASSERT_TRUE(write_slot(3, named("old")));
    SaveGame poisoned = named("new");
    poisoned.sides[0].metal = INF_F;
    EXPECT_FALSE(write_slot(3, poisoned));
    EXPECT_EQ(load_slot(3)->name, "old");
}

TEST_F(DataFolder, AFolderThatCannotBeMadeIsReportedAsSuch) {
    ASSERT_TRUE(files::write_text(*data_folder::path() / "saves", "in the way"));
    EXPECT_TRUE(write_slot(0, named("any")).error().message.starts_with("cannot make the folder"));
}

TEST_F(DataFolder, AFullDiskIsReportedAndLeavesTheOldSave) {
    if (!fs::exists("/dev/full")) GTEST_SKIP() << "no device that is always full";
    ASSERT_TRUE(write_slot(3, named("old")));
    fs::create_symlink("/dev/full", files::temporary_name(slot_path(*saves_dir(), 3)));
    EXPECT_FALSE(SimThread(empty_world()).request_save({3, "new", at(0, 0)}).get());
    EXPECT_EQ(load_slot(3)->name, "old");
}

TEST_F(DataFolder, AnExportTellsWhatIsMissingAndLeavesOlderOnes) {
    const auto exported_names = [] {
        std::string names;
        for (const BrowseEntry& entry : list_dir(*data_folder::path() / "export")) names += entry.name + ' ';
        return names;
    };
    EXPECT_EQ(export_all().error().message, "нет сохранений для экспорта");
    ASSERT_TRUE(write_slot(0, named("first")));
    EXPECT_EQ(export_all()->count + export_all()->missing, 1u);
    ASSERT_TRUE(write_slot(0, named("another")));
    ASSERT_TRUE(files::write_text(slot_path(*saves_dir(), 1), "damaged"));
    const auto exported = export_all();
    EXPECT_EQ(exported->count, 1u);
    EXPECT_EQ(exported->missing, 1u);
    EXPECT_EQ(exported->why_missing.message, "файл повреждён или чужой версии");
    EXPECT_EQ(exported_names(), "vantrel_slot1_0мин-2.sav vantrel_slot1_0мин.sav ");
    EXPECT_EQ(load_file(*data_folder::path() / "export" / files::path_from_utf8("vantrel_slot1_0мин.sav"))->name,
              "first");
}

TEST_F(DataFolder, LeftoversGoUnlessTheirProgramIsStillWriting) {
    const fs::path save = slot_path(*saves_dir(), 2), running = files::temporary_name(save);
    const fs::path ended = fs::path(save) += "~4000000000.tmp", not_ours = *data_folder::path() / "notes.tmp";
    for (const fs::path& path : {save, running, ended, not_ours}) ASSERT_TRUE(files::write_text(path, "x"));
    data_folder::remove_leftovers();
    EXPECT_FALSE(fs::exists(ended));
    for (const fs::path& path : {save, running, not_ours}) EXPECT_TRUE(fs::exists(path)) << path;
}

// Like every other temporary folder, the one of a test keeps no saves for good.
TEST_F(DataFolder, AGameInATemporaryFolderGoesOnInTheUsersOwn) {
    const fs::path top = *data_folder::path(), beside = top / "unpacked", users = top / "users" / "Vantrel";
    ASSERT_TRUE(files::make_folder(beside / "saves"));
    ASSERT_TRUE(files::write_text(beside / "settings.json", "{}"));
    ASSERT_TRUE(files::write_text(beside / "saves" / "slot_0.sav", "old"));
    EXPECT_EQ(data_folder::choose(beside, {}), beside);
    EXPECT_EQ(data_folder::choose(beside, users), users);
    EXPECT_EQ(*files::read_text(users / "settings.json"), "{}");
    ASSERT_TRUE(files::write_text(users / "saves" / "slot_0.sav", "new"));
    EXPECT_EQ(data_folder::choose(beside, users), users);
    EXPECT_EQ(*files::read_text(users / "saves" / "slot_0.sav"), "new");
}

TEST_F(DataFolder, WhatCannotBeTakenAlongKeepsNothingElseBack) {
    const fs::path top = *data_folder::path(), beside = top / "unpacked", in_the_way = top / "users";
    const fs::path users = in_the_way / "Vantrel";
    ASSERT_TRUE(files::make_folder(beside / "saves" / "old ones.sav"));
    ASSERT_TRUE(files::write_text(beside / "saves" / "slot_0.sav", "old"));
    ASSERT_TRUE(files::write_text(in_the_way, ""));
    EXPECT_EQ(data_folder::choose(beside, users), beside);
    fs::remove(in_the_way);
    ASSERT_TRUE(files::make_folder(in_the_way));
    EXPECT_EQ(data_folder::choose(beside, users), users);
    EXPECT_EQ(*files::read_text(users / "saves" / "slot_0.sav"), "old");
    EXPECT_FALSE(fs::exists(users / "saves" / "old ones.sav"));
}

TEST_F(DataFolder, APausedWorkerThatIsToldToEndStillSavesWithAllItsOrders) {
    std::vector<std::future<SaveOutcome>> outcomes;
    {
        SimThread worker(empty_world());
        worker.set_paused(true);
        worker.send_commands({{cmd::DebugSpawn{at(0, 0), 3, 0}, 1'000'000}});
        for (const char* name : {"first", "second"}) outcomes.push_back(worker.request_save({5, name, at(1, 2), 70}));
    }
    for (auto& outcome : outcomes) ASSERT_TRUE(outcome.get());
    const auto save = load_slot(5);
    EXPECT_EQ(save->name, "second");
    EXPECT_EQ(save->units.size(), 3u);
    EXPECT_EQ(save->camera.focus, at(1, 2));
}

TEST_F(DataFolder, ASubfolderKeepsThePlayersSavesOutOfReach) {
    const fs::path players = *data_folder::path();
    ASSERT_TRUE(write_slot(AUTOSAVE_SLOT, named("player")));
    data_folder::enter("scenarios");
    EXPECT_FALSE(find_slot_file(AUTOSAVE_SLOT));
    ASSERT_TRUE(write_slot(AUTOSAVE_SLOT, named("scenario")));
    EXPECT_EQ(load_file(slot_path(players / "saves", AUTOSAVE_SLOT))->name, "player");
}

} // namespace
} // namespace vantrel::test
