#include "base/data_folder.h"
#include "base/files.h"
#include "base/log.h"
#include "settings/settings.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

struct SettingsFile : testing::Test {
    Settings settings_from(std::string_view json) {
        EXPECT_TRUE(files::write_text(path, json));
        return settings::load();
    }
    std::string settings_file() { return *files::read_text(path); }

    const std::filesystem::path path = *data_folder::path() / "settings.json";
    log::Capture log;
};

TEST_F(SettingsFile, EachSettingIsCheckedOnItsOwnAndSurvivesASave) {
    Settings read =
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

TEST_F(SettingsFile, AnOldSettingsFileIsRewrittenAndABrokenOneKept) {
    const Settings migrated = settings_from(R"({"vsync": true, "shadows": 0, "quality": "pack"})");
    EXPECT_EQ(migrated, Settings{migrated.nickname});
    EXPECT_TRUE(log.contains("вертикальная синхронизация выключена; тени 0 → полные (2); качество карт"));
    EXPECT_NE(settings_file().find("\"settings_version\": 1"), std::string::npos);

    for (const std::string broken : {R"({"music_vol": 7,})", "\xff\xfe{\0}\0", "", "[]"}) {
        Settings defaults = settings_from(broken);
        EXPECT_EQ(defaults, (Settings{.nickname = defaults.nickname, .file_unread = true})) << broken;
        EXPECT_EQ(settings_file(), broken) << "it may be mended by hand";
        for (int times = 0; times < 2; ++times) ASSERT_TRUE(settings::save(defaults));
        EXPECT_EQ(settings::load(), defaults);
    }
    EXPECT_EQ(*files::read_text(path.parent_path() / "settings.unreadable-1.json"), R"({"music_vol": 7,})");
    EXPECT_TRUE(std::filesystem::exists(path.parent_path() / "settings.unreadable-4.json"));
    EXPECT_FALSE(std::filesystem::exists(path.parent_path() / "settings.unreadable-5.json"));
}

TEST_F(SettingsFile, ABrokenFileThatThePlayerDeletesIsWrittenAnew) {
    Settings defaults = settings_from("broken");
    std::filesystem::remove(path);
    for (int times = 0; times < 2; ++times) ASSERT_TRUE(settings::save(defaults));
    EXPECT_EQ(settings::load(), defaults);
    EXPECT_FALSE(std::filesystem::exists(path.parent_path() / "settings.unreadable-1.json"));
}

} // namespace
} // namespace vantrel::test
