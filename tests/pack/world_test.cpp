#include "app/commands/drain.h"
#include "app/commands/queries.h"
#include "app/display.h"
#include "app/frame/frame.h"
#include "app/frame/picture.h"
#include "app/menus/menu_state.h"
#include "app/world/life_cycle.h"
#include "app/world/planet_pack.h"
#include "base/log.h"
#include "base/parallel.h"
#include "bus/command.h"
#include "packs.h"
#include "planet/terrain_probes.h"
#include "runner/replay/replay.h"
#include "runner/start/ground.h"
#include "savegame/world/payload.h"
#include "simulation/sites/deposits.h"
#include "simulation/world/fingerprint.h"
#include "support/scoped_env.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

const WorldSetup ON_PACK{.params = {.pack = true}, .intro = false};

Simulation played(const WorldSetup& setup, u64 ticks) {
    Replay replay = std::move(*start_replay(setup, {}));
    while (ticks-- > 0) advance(replay);
    return std::move(replay.sim);
}

void press(App& app, UiButton button) {
    app.bus.push(cmd::UiPress{button}, {CommandOrigin::Pc});
    drain_bus(app);
}

TEST(OwnPack, HoldsTheHeightsOfTheBuiltInMap) {
    const auto pack = own_pack();
    PageCache cache(16 * MIB);
    LayerSampler sampler(*pack, cache);
    const Terrain image{.levels = one_level(*terrain::load_elevation()), .lon_offset = 0.5};
    std::vector<f64> errors_m;
    for (int i = 0; i <= 10'000; ++i) {
        const DVec3 dir = from_lon_lat(i * GOLDEN_ANGLE, exact::asin(i / 5000.0 - 1));
        errors_m.push_back(std::abs(sampler.sample(dir, 1)->height_m - image.sample_grid(dir)));
    }
    std::ranges::sort(errors_m);
    EXPECT_LT(errors_m[5000], 10);
    EXPECT_LT(errors_m.back(), 1000);
    EXPECT_NEAR(*mars_layers::height_seam_max(*pack), 890, 50);
    EXPECT_EQ(mars_layers::bake_color_map(*pack, 8192)->width, 4096u);

    const Ground ground = *make_ground(ON_PACK.params, pack);
    EXPECT_EQ(ground.terrain->grid().width, 2048u);
    EXPECT_EQ(ground.terrain->grid().height, 1024u);
    const auto probes = terrain::extreme_probes(*ground.terrain);
    EXPECT_NEAR(probes[0].lon_deg, -132.7, 0.5);
    EXPECT_NEAR(probes[0].lat_deg, 17.7, 0.5);
    EXPECT_NEAR(probes[1].lon_deg, -57.9, 0.5);
    EXPECT_NEAR(probes[1].lat_deg, -14, 0.5);
}

TEST(PackWorld, IsTheSameOnAnyNumberOfThreadsAndFromItsSave) {
    const ScopedEnv path("QORV_PACK_PATH", TEST_PACK);
    set_thread_limit(1);
    const Simulation alone = played(ON_PACK, 100);
    set_thread_limit(8);
    const Simulation together = played(ON_PACK, 100);
    set_thread_limit(0);
    EXPECT_TRUE(alone.terrain->grid().heights == together.terrain->grid().heights);
    EXPECT_EQ(simulation::world_hash(alone), simulation::world_hash(together));

    WorldSetup loaded;
    simulation::resume_from(loaded, simulation::to_save_game(alone));
    const Simulation first = played(loaded, 3000);
    EXPECT_TRUE(first.origin.pack_surface);
    EXPECT_EQ(simulation::world_hash(first), simulation::world_hash(played(loaded, 3000)));
}

TEST(PackWorld, FindsUnderThePointerTheDepositThatItShows) {
    const ScopedEnv path("QORV_PACK_PATH", TEST_PACK);
    WorldSetup setup = ON_PACK;
    setup.params.focus = from_lon_lat(radians(-104.0), radians(11.0)); // a volcano, rich in ore
    Simulation sim = played(setup, 0);
    const std::vector<Deposit> shown = std::exchange(sim.deposits, {});
    EXPECT_GT(std::ranges::count(shown, DepositKind::Ore, &Deposit::kind), std::ssize(shown) * 45 / 100);
    for (const Deposit& deposit : shown) {
        const DepositIndex found = simulation::deposit_at(sim, deposit.normal, deposit.cell);
        ASSERT_TRUE(found);
        EXPECT_EQ(sim.deposits[found].kind, deposit.kind);
        EXPECT_EQ(sim.deposits[found].max, deposit.max);
    }
}

TEST(PackWorld, FallsBackToTheBuiltInGroundAndIsNotMarked) {
    Pages pages;
    add_cube(pages, Height, {0, 0});
    pages.pop_back();
    const HandMade without_a_face(pages);
    const std::pair<std::string, const char*> cases[] = {
        {files::to_utf8(without_a_face.path), "MarsPack не прочитался (MarsPack: не удалось прочитать страницы height"},
        {"nowhere", "Положи папку пака по пути nowhere"}};
    for (const auto& [folder, message] : cases) {
        const ScopedEnv path("QORV_PACK_PATH", folder.c_str());
        const log::Capture log;
        const Simulation sim = played(ON_PACK, 0);
        EXPECT_TRUE(log.contains(message)) << message;
        EXPECT_EQ(sim.terrain->grid().width, 6144u);
        EXPECT_FALSE(sim.origin.pack_surface);
    }
}

class PackInTheGame : public testing::Test {
protected:
    PackInTheGame() { app.settings.pack_path = TEST_PACK; }

    void start(const WorldSetup& setup) {
        unload_world(app);
        ASSERT_TRUE(start_game(app, setup));
    }
    bool is_on_pack() { return answer_query(app, query::MapSample{{0, 0, 7}}).ok; }

    App app;
};

TEST_F(PackInTheGame, TheSettingsChooseItForTheNextLocalWorld) {
    press(app, UiButton::MenuSettings);
    press(app, UiButton::SettingsPack4);
    EXPECT_FALSE(app.settings.quality);
    press(app, UiButton::SettingsPack0);
    EXPECT_EQ(app.menu_state->pack_status, "ПАК ОТКРЫТ: vantrel");
    EXPECT_TRUE(settings::load().quality);

    start(simulation::network_setup(9));
    EXPECT_FALSE(is_on_pack());
    EXPECT_EQ(simulation::world_hash(*app.world->host.held()),
              simulation::world_hash(played(simulation::network_setup(9), 0)));

    const ScopedEnv no_intro("QORV_NOINTRO", "1");
    start(next_world_setup(app, true));
    const reply::MapSample pole = answer_query(app, query::MapSample{{0, 3, 0}});
    EXPECT_EQ(pole.ice_probability, 1);
    EXPECT_HOLDS(pole.material_name, "полярный, ");
    for (const f64 length : {0.0, INF, f64(NAN)}) EXPECT_FALSE(answer_query(app, query::MapSample{{0, length, 0}}).ok);

    app.menu_state->pack_folders = {"nowhere"};
    press(app, UiButton::SettingsPack0);
    EXPECT_EQ(app.menu_state->pack_status, "ПАК НЕ ОТКРЫЛСЯ — ВЫБЕРИ ПАПКУ ИЗ СПИСКА");
    EXPECT_TRUE(is_on_pack()) << "the running world keeps its own";
}

TEST_F(PackInTheGame, ASaveFindsItsPackWhateverTheQualityOrTellsThatItIsGone) {
    WorldSetup setup = next_world_setup(app, true);
    SaveGame save = simulation::to_save_game(simulation::start_world(setup, std::make_shared<Terrain>()).sim);
    save.origin.pack_surface = true;
    save.camera = {setup.params.focus, 100};
    simulation::resume_from(setup, save);
    const ScopedEnv path("QORV_PACK_PATH", "nowhere");
    start(setup);
    EXPECT_TRUE(is_on_pack());
    EXPECT_TRUE(app.world->news.empty());

    app.settings.pack_path.reset();
    start(setup);
    EXPECT_FALSE(is_on_pack());
    EXPECT_HOLDS(app.world->news.back().text, "С ПАКОМ КАРТ");
}

TEST_F(PackInTheGame, FramesReadNoPageAndTheNextWorldShowsNothingOfIt) {
    ASSERT_TRUE(open_display(app, WindowMode::Hidden));
    resize(app, {96, 64});
    app.pack = own_pack();
    const auto picture = [&](const WorldSetup& setup) {
        start(setup);
        app.view.camera.set_altitude(5000);
        finish_pack_maps(app);
        app.clock = {.now_s = 0};
        app.menu.begin(96, 64); // away with the loading screen
        for (int i = 0; i < 2 || !app.display->scene.is_settled(); ++i) update_picture(app);
        draw_picture(app);
        return gpu::read_back(app.display->gpu.frame.colour);
    };
    const std::vector<u8> before = picture({.intro = false});
    EXPECT_TRUE(picture(ON_PACK) != before);
    EXPECT_TRUE(picture({.intro = false}) == before);

    start(ON_PACK);
    for (int frame = 0; frame < 12; ++frame) {
        app.view.camera.set_focus(from_lon_lat(frame, 0.1 * frame));
        run_frame(app, frame);
    }
    EXPECT_EQ(app.pack->main_thread_reads(), 0u);
    EXPECT_TRUE(is_on_pack());
    EXPECT_GT(app.pack->main_thread_reads(), 0u) << "a query does read";
}

} // namespace
} // namespace vantrel::test
