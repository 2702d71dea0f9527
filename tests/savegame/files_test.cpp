#include "base/files.h"
#include "base/log.h"
#include "runner/worker/sim_thread.h"
#include "savegame/slots.h"
#include "settings/settings.h"
#include "support/paths.h"
#include "support/world.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

namespace fs = std::filesystem;
using namespace savegame;

struct DataFolder : testing::Test {
    DataFolder() { settings::set_data_dir(dir.path); }

    Settings settings_from(std::string_view json) {
        EXPECT_TRUE(files::write_text(dir.path / "settings.json", json));
        return settings::load();
    }
    std::string settings_file() { return *files::read_text(dir.path / "settings.json"); }

    TempDir dir;
    log::Capture log;
};

SaveGame named(std::string name) { return {{.name = std::move(name)}}; }

TEST_F(DataFolder, AnUnreadableSlotHasNoHeaderButIsNotFree) {
    ASSERT_TRUE(write_slot(0, named("первая")));
    ASSERT_TRUE(files::write_text(slot_path(*saves_dir(), 1), "VSAVE013 from the future"));
    EXPECT_EQ(list_slots()[0].value().name, "первая");
    EXPECT_FALSE(list_slots()[1]);
    EXPECT_EQ(load_slot(1).error().message, "файл повреждён или чужой версии");
    EXPECT_FALSE(load_slot(2));
    EXPECT_EQ(first_free_slot(), 2u);
    EXPECT_EQ(slot_label(54'000, 1'772'701'620), "05.03.2026 09:07 - 30 МИН");
}

TEST_F(DataFolder, AFullDiskIsReportedAndLeavesTheOldSave) {
    if (!fs::exists("/dev/full")) GTEST_SKIP() << "no device that is always full";
    ASSERT_TRUE(write_slot(3, named("old")));
    fs::create_symlink("/dev/full", *saves_dir() / "slot_3.tmp");
    EXPECT_FALSE(SimThread(empty_world()).request_save({3, "new", at(0, 0)}).get());
    EXPECT_EQ(load_slot(3)->name, "old");
}

TEST_F(DataFolder, APausedWorkerThatIsToldToEndStillSavesWithAllItsOrders) {
    std::vector<std::future<Status>> outcomes;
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

TEST_F(DataFolder, EachSettingIsCheckedOnItsOwnAndSurvivesASave) {
    const Settings read =
        settings_from(R"({"settings_version": 1, "music_vol": 250, "wind_vol": -5, "fx_vol": 1.5, "longpress_ms": 10,
        "render_scale": 300, "language": " ENGLISH ", "nickname": "Марс", "vsync": true, "files_access": false, "pack_path": "D:/пак"})");
    EXPECT_TRUE(read.nickname.starts_with("Player-"));
    const Settings expected{.nickname = read.nickname,
                            .pack_path = "D:/пак",
                            .longpress_ms = 150,
                            .vsync = true,
                            .language = Language::English,
                            .music_vol = 100,
                            .render_scale = 44,
                            .files_access = false};
    EXPECT_EQ(read, expected);
    settings::save(read);
    EXPECT_EQ(settings::load(), expected);
    EXPECT_TRUE(settings_file().starts_with("{\n  \"bump_detail\": 0,\n  \"files_access\": false,"));
}

TEST_F(DataFolder, AnOldSettingsFileIsRewrittenAndABrokenOneLeftAlone) {
    const Settings migrated = settings_from(R"({"vsync": true, "shadows": 0, "quality": "pack"})");
    EXPECT_EQ(migrated, Settings{migrated.nickname});
    EXPECT_TRUE(log.contains("вертикальная синхронизация выключена; тени 0 → полные (2); качество карт"));
    EXPECT_NE(settings_file().find("\"settings_version\": 1"), std::string::npos);

    EXPECT_EQ(settings_from("{\"music_vol\": 7").music_vol, 40);
    EXPECT_EQ(settings_file(), "{\"music_vol\": 7");
}

} // namespace
} // namespace vantrel::test
