#include "app/world/life_cycle.h"
#include "app/world/start_save.h"
#include "base/files.h"
#include "base/log.h"
#include "savegame/slots.h"
#include "support/paths.h"
#include "support/scoped_env.h"
#include "ui/language.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

class SavedGames : public testing::Test {
protected:
    SavedGames() { app.stepped = true; }

    void start(WorldSetup setup) {
        resume_from_switches(setup);
        start_world(app, setup, std::make_shared<Terrain>());
        hand_off_world(app);
        played_s = 0;
    }

    // Gives what the player is told.
    std::string play_for(f64 seconds) {
        World& world = *app.world;
        world.host.advance_to(played_s += seconds);
        world.snapshot = world.host.latest_snapshot();
        autosave(world, app.view.camera);
        world.host.advance_to(played_s); // writes it
        autosave(world, app.view.camera);
        return world.news.empty() ? "" : world.news.back().text;
    }

    test::TempDir folder;
    App app;
    f64 played_s = 0;
};

TEST_F(SavedGames, TheAutosaveBringsBackTheMatchAndTheView) {
    start({.params = {.seed = 7}, .mode = GameMode::AiVsAi});
    const DVec3 focus = point_on_ring(app.view.camera.focus, 800, 1);
    app.view.camera.set_focus(focus);
    app.view.camera.set_altitude(333);
    EXPECT_EQ(play_for(299), "");
    EXPECT_FALSE(savegame::load_slot(9));
    EXPECT_EQ(play_for(1), "АВТОСОХРАНЕНИЕ: СЛОТ 10");

    unload_world(app);
    app.view.camera = {};
    const test::ScopedEnv slot("QORV_LOADSLOT", "x");
    start({});
    EXPECT_TRUE(app.world->observer);
    EXPECT_LT(distance_m(app.view.camera.focus, focus), 0.001);
    EXPECT_EQ(app.view.camera.altitude_m, 333);
    EXPECT_EQ(play_for(299), "") << "loading alone saves nothing";
}

TEST_F(SavedGames, AnAutosaveThatFailsIsNotToldAsDone) {
    std::filesystem::create_directories(savegame::slot_path(*savegame::saves_dir(), 9) / "in the way");
    start({});
    EXPECT_TRUE(play_for(300).starts_with("АВТОСОХРАНЕНИЕ НЕ УДАЛОСЬ: "));
}

TEST_F(SavedGames, AnUnreadableSaveIsReportedAndANewGameStarts) {
    ASSERT_TRUE(files::write_text(folder.path / "broken", "no save"));
    const test::ScopedEnv file("QORV_SAVESHOT", files::to_utf8(folder.path / "broken").c_str());
    const log::Capture lines;
    start({});
    EXPECT_TRUE(lines.contains("broken» не прочитан: "));
    EXPECT_EQ(app.world->snapshot->alive[0], 1u);
}

TEST(Language, TheSwitchHoldsOverTheSettingAndThatOverTheSystem) {
    using enum Language;
    struct Case {
        const char* forced;
        Language setting;
        std::optional<std::string> locale;
        Language expected;
    };
    for (const Case& c : {Case{" Russian", English, "en-US", Russian},
                          {"de", Russian, "en-US", Russian},
                          {"auto", Auto, "RU_ru.UTF-8", Russian},
                          {"auto", Auto, "rup-MK", English},
                          {"auto", Auto, std::nullopt, English}}) {
        const test::ScopedEnv forced("QORV_LANG", c.forced);
        EXPECT_EQ(i18n::resolve_language(switches_from_env().language, c.setting, c.locale), c.expected)
            << c.forced << c.locale.value_or("");
    }
}

} // namespace
} // namespace vantrel
