// Two whole applications and the server on a simulated network. VANTREL_SEEDS=100 plays more matches than a check does.

#include "app/event_handling.h"
#include "app/frame/frame.h"
#include "app/network/network.h"
#include "app/world/life_cycle.h"
#include "base/env.h"
#include "base/log.h"
#include "bus/command.h"
#include "net/listener.h"
#include "planet/builtin_relief.h"
#include "runner/start/world_start.h"
#include "runner/worker/sim_thread.h"
#include "scenarios/colonies/seeded_colony.h"
#include "simulated_network.h"
#include "simulation/world/fingerprint.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <set>

namespace vantrel::test {
namespace {

using net::MatchPhase;
using Cut = SimulatedNetwork::Cut;

#define VANTREL_BLANK(name) cmd::name{},
const std::vector<Command> EVERY_WORLD_COMMAND = {VANTREL_WORLD_COMMANDS(VANTREL_BLANK)};

std::shared_ptr<const Terrain> shared_terrain() {
    static const auto terrain = *terrain::builtin_relief({});
    return terrain;
}

struct Machine {
    Machine(SimulatedNetwork& network, bool colonies) {
        app.stepped = true;
        app.switches.live_pictures = false;
        app.settings.nickname = "player";
        app.network = std::make_unique<Network>(network.make_wire());
        app.network->ready_terrain = shared_terrain();
        resize(app, {1280, 800});
        if (colonies)
            app.hooks.world_start = [](WorldSetup&, StartedWorld& world) {
                for (const Side side : BOTH_SIDES)
                    scenario::seed_full_colony(world.sim, point_beside(world.start_point, side ? 200 : -200, 0), side,
                                               false);
            };
    }

    void frame(f64 now_s) {
        run_frame(app, now_s);
        if (!app.world || app.world->host.worker()->after_step) return;
        app.world->host.worker()->after_step = [this](const Simulation& sim) {
            const bool played = !sim.verdict || sim.verdict->tick == sim.tick;
            if (played && (sim.tick % 300 == 0 || sim.verdict)) hashes[sim.tick] = simulation::world_hash(sim);
        };
    }

    void push(Command command) { app.bus.push(std::move(command), {CommandOrigin::Pc}); }
    void press(UiButton button) { push(cmd::UiPress{button}); }
    const Simulation& sim() const { return *app.world->host.worker()->stepped_world(); }
    const net::Client& client() const { return app.network->client; }

    App app;
    std::map<u64, u64> hashes;
};

// Does what a player can, and what a commander behind the bus could, without any sense.
struct Monkey {
    Machine& machine;
    Pcg& rng;
    bool peaceful = false;
    const Simulation& sim = machine.sim();
    Side side = machine.app.world->local_side;

    usize below(usize count) { return next_u32(rng) % max<usize>(count, 1); }
    f64 within(f64 reach) { return reach * (2 * next_fraction(rng) - 1); }
    Vec2 any_pixel() { return {f32(below(1280)), f32(below(800))}; }

    cmd::RobotList robots_of(Side whose) {
        cmd::RobotList robots;
        for (u32 unit = 0; unit < sim.unit_pos.size(); ++unit)
            if (sim.unit_side[unit] == whose) robots.push_back(unit);
        return robots;
    }

    DVec3 near(Side whose) {
        const cmd::RobotList robots = robots_of(whose);
        const f64 east_m = within(60), north_m = within(60);
        return point_beside(sim.unit_pos[robots[below(robots.size())]], east_m, north_m);
    }

    void drag(event::MouseButton::Which button, Vec2 from, Vec2 to) {
        for (const WindowEvent& happened :
             std::initializer_list<WindowEvent>{event::CursorMoved{from}, event::MouseButton{button, true, from},
                                                event::CursorMoved{to}, event::MouseButton{button, false, to}})
            handle_event(machine.app, happened);
    }

    void click(event::MouseButton::Which button) {
        const Vec2 pixel = any_pixel();
        if (is_game_running(machine.app) && match_phase(machine.app) == MatchPhase::Running) drag(button, pixel, pixel);
    }

    void press_any() {
        const auto& rects = machine.app.menu.layout.rects;
        const UiButton button = rects.empty() ? UiButton{} : rects[below(rects.size())].button;
        if (button != UiButton::GameQuitYes && button != UiButton::MenuSettings) machine.press(button);
    }

    void select_some() {
        cmd::RobotList robots = robots_of(below(8) ? side : other_side(side));
        std::erase_if(robots, [&](RobotIndex) { return below(3) == 0; });
        machine.push(cmd::Select{robots, below(2) == 0});
    }

    void act() {
        const Side foe = peaceful ? side : other_side(side);
        switch (below(16)) {
        case 0: return click(event::MouseButton::Primary);
        case 1: return click(event::MouseButton::Secondary);
        case 2:
        case 3: return press_any();
        case 4: return machine.press(UiButton::GameResume);
        case 5: return machine.push(cmd::CameraFocus{near(side)});
        case 6: return select_some();
        case 7: return machine.push(cmd::Move{near(foe)});
        case 8: return machine.push(cmd::Gather{side, {}, below(min<usize>(sim.deposits.size(), 8))});
        case 9: return machine.push(cmd::BuildAt{side, BUILDING_KINDS[below(BUILDING_KIND_COUNT)], near(side)});
        case 10: return machine.push(cmd::QueueVantrel{side});
        case 11: return machine.push(cmd::SelectBuilding{BuildingIndex(below(sim.buildings.size()))});
        case 12: return machine.push(cmd::AiCameraLook{side, near(side), 300});
        case 13: return machine.push(EVERY_WORLD_COMMAND[below(EVERY_WORLD_COMMAND.size())]);
        case 14: return machine.push(cmd::UnqueueVantrel{side});
        default:
            if (!peaceful) machine.push(cmd::AttackBuilding{below(sim.buildings.size())});
        }
    }
};

struct Duel {
    Duel(u64 seed, SimulatedNetwork::Weather weather, bool colonies, u32 without_go = 0)
        : rng{seed * 77}, network(seed, weather), host(network, colonies), guest(network, colonies) {
        enter_lobby();
        wait(2);
        host.press(UiButton::NetHost);
        wait(1);
        guest.press(UiButton::NetRefresh);
        wait(1);
        guest.press(UiButton::NetJoin0);
        if (without_go) lose_go(without_go);
        while (match_phase(guest.app) != MatchPhase::Running && network.now_s < 10) frame();
    }

    // Of 1 the host loses it, of 2 the guest, and of 3 both.
    void lose_go(u32 whom) {
        while (!(host.app.world && guest.app.world)) frame(); // and with his world each says READY
        for (const usize wire : {0, 1})
            if (whom >> wire & 1) network.interrupt(wire, 60, 60);
        frame();
        for (const usize wire : {0, 1})
            if (whom >> wire & 1) network.cut(wire, Cut::BothKnow);
    }

    void enter_lobby() {
        for (const UiButton button : {UiButton::MenuNet, UiButton::NetServer0}) {
            host.press(button);
            guest.press(button);
            frame(); // nobody can press what is not shown yet
        }
    }

    void frame() {
        network.advance_to(network.now_s + TICK_DT);
        host.frame(network.now_s);
        guest.frame(network.now_s);
    }

    void wait(f64 seconds) {
        for (const f64 end_s = network.now_s + seconds; network.now_s < end_s;) frame();
    }

    i64 lines_with(std::string_view piece) const {
        return std::ranges::count_if(lines.lines,
                                     [&](const std::string& line) { return line.find(piece) != line.npos; });
    }

    bool one_in(u32 count) { return next_u32(rng) % count == 0; }

    // A client that does not know finds out only after six seconds.
    Cut any_cut() {
        const Cut cut = Cut(next_u32(rng) % (unknown_cuts_left > 0 ? 4 : 2));
        unknown_cuts_left -= cut == Cut::ServerKnows || cut == Cut::NobodyKnows;
        return cut;
    }

    // A connection may be cut again while it comes back, but no player may be absent so long that he loses by it.
    void cut_now_and_then() {
        const bool calm = match_phase(host.app) == MatchPhase::Running && match_phase(guest.app) == MatchPhase::Running;
        if (calm && cuts_left > 0 && network.is_connected(0) && network.is_connected(1) && one_in(600)) {
            const u32 whom = 1 + next_u32(rng) % 3;
            for (const usize wire : {0, 1})
                if (whom >> wire & 1) network.cut(wire, any_cut());
            --cuts_left;
            cuts_to_follow = 2;
        }
        for (const usize wire : {0, 1}) {
            const bool coming_back = match_phase((wire ? guest : host).app) == MatchPhase::Reconnecting;
            if (!coming_back || !network.is_connected(wire) || cuts_to_follow == 0 || !one_in(30)) continue;
            network.cut(wire, --cuts_to_follow ? any_cut() : Cut::BothKnow);
        }
    }

    void play_wildly(u64 until_tick, bool peaceful) {
        const auto is_done = [&](Machine& machine) {
            return machine.sim().tick >= until_tick || match_phase(machine.app) == MatchPhase::Ended;
        };
        while (!(is_done(host) && is_done(guest)) && network.now_s < 600 + f64(until_tick) / 3) {
            for (Machine* machine : {&host, &guest})
                if (!is_done(*machine) && one_in(6)) Monkey{*machine, rng, peaceful}.act();
            if (!is_done(host) && !is_done(guest)) cut_now_and_then();
            frame();
        }
        for (Machine* machine : {&host, &guest}) {
            const std::string& status = machine->client().match->status();
            EXPECT_TRUE(machine->sim().tick >= until_tick || machine->sim().verdict) << status;
            EXPECT_TRUE(status != "СОЕДИНЕНИЕ ПОТЕРЯНО" && !status.starts_with("СОПЕРНИК")) << status;
            machine->hashes.erase(machine->hashes.upper_bound(until_tick), machine->hashes.end());
        }
        EXPECT_FALSE(host.hashes.empty());
        EXPECT_EQ(host.hashes.size(), guest.hashes.size());
        for (const auto& [tick, hash] : host.hashes) ASSERT_EQ(hash, guest.hashes[tick]) << "at tick " << tick;
    }

    log::Capture lines;
    Pcg rng;
    SimulatedNetwork network;
    Machine host, guest;
    u32 cuts_left = 12, cuts_to_follow = 0;
    i32 unknown_cuts_left = 2;
};

constexpr SimulatedNetwork::Weather FAIR{0.01}, FOUL{0.4, 0.2f, 0.1f};

TEST(WholeMatch, WorldsStayEqualOnABadLineWhateverIsClicked) {
    i64 resumed = 0, built = 0;
    for (u64 seed = 1; seed <= env::number<u64>("VANTREL_SEEDS").value_or(4); ++seed) {
        SCOPED_TRACE(seed);
        Duel duel(seed, {seed % 5 == 0 ? 0.03 : FOUL.most_delay_s, seed % 7 == 0 ? 1 : FOUL.datagrams_lost, 0.1f},
                  seed % 2 == 0);
        ASSERT_TRUE(duel.host.app.world && duel.guest.app.world);
        duel.play_wildly(env::number<u64>("VANTREL_TICKS").value_or(1200), false);
        resumed += duel.lines_with("(PEERUP)");
        built += duel.lines_with("sim PlaceBuilding: сторона 1 закладывает");
    }
    fmt::print("feeds resumed: {}, buildings of the guest: {}\n", resumed, built / 2);
    EXPECT_TRUE(resumed > 0 && built > 0);
}

TEST(WholeMatch, BeginsAlthoughGoWasLost) {
    for (const u32 whom : {1, 2, 3}) {
        SCOPED_TRACE(whom);
        Duel duel(3, FAIR, false, whom);
        duel.play_wildly(600, false);
    }
}

// Too long for the sanitizers, so it has a line of its own in cmake/scenario_tests.cmake.
TEST(WholeMatch, DISABLED_TwentyMinutesEndInOneVerdict) {
    Duel duel(5, FOUL, true);
    duel.play_wildly(36'300, true);
    ASSERT_TRUE(duel.host.sim().verdict);
    EXPECT_EQ(duel.host.sim().verdict, duel.guest.sim().verdict);
    EXPECT_EQ(duel.host.sim().verdict->tick, 36'000u);
}

TEST(WholeMatch, AnOrderOfBucketFiveActsAtTickTwentyFourOnBoth) {
    Duel duel(3, FAIR, false);
    duel.wait(0.52);
    duel.guest.push(cmd::MatchOrder{1, {1}, point_beside(duel.guest.sim().unit_pos[1], 30, 0)});
    PerSide<u64> moved_at{};
    for (const Side side : BOTH_SIDES)
        (side ? duel.guest : duel.host).app.world->host.worker()->after_step = [&, side](const Simulation& sim) {
            if (sim.has_move[1] && moved_at[side] == 0) moved_at[side] = sim.tick - 1;
        };
    duel.wait(1);
    EXPECT_EQ(moved_at, (PerSide<u64>{24, 24}));
}

TEST(WholeMatch, GoesOnBehindTheMenuAndIsFoughtToItsVerdict) {
    Duel duel(3, FAIR, false);
    duel.host.press(UiButton::MenuOpen);
    duel.host.app.minimised = true;
    duel.guest.push(cmd::Select{{1}});
    duel.guest.push(cmd::Attack{0});
    while (match_phase(duel.host.app) != MatchPhase::Ended && duel.network.now_s < 300) duel.frame();
    duel.wait(1);
    const std::optional<Verdict> verdict = duel.host.sim().verdict;
    ASSERT_TRUE(verdict);
    EXPECT_EQ(duel.guest.client().match->status(), net::verdict_text(verdict->alive[1], verdict->alive[0]));
    EXPECT_EQ(duel.host.hashes, duel.guest.hashes);
}

TEST(WholeMatch, WorldsThatPartHaveNoWinner) {
    Duel duel(3, FAIR, false);
    duel.wait(5);
    duel.guest.app.world->host.worker()->send_commands({{cmd::FactionStance{1, false}}});
    duel.wait(11);
    for (const Machine* machine : {&duel.host, &duel.guest})
        EXPECT_EQ(machine->client().match->status(), "МИРЫ РАЗОШЛИСЬ: ПОБЕДИТЕЛЯ НЕТ");
}

// As one does that knows of no versions.
TEST(WholeMatch, AnotherBuildIsToldAtTheStartAndNobodyWins) {
    constexpr std::string_view OTHER_BUILD = "У СОПЕРНИКА ДРУГАЯ СБОРКА ИГРЫ: ПОБЕДИТЕЛЯ НЕ БУДЕТ";
    Duel duel(3, FAIR, false);
    duel.guest.app.network->client.match->begin_with("");
    duel.wait(2);
    for (const Machine* machine : {&duel.host, &duel.guest}) {
        EXPECT_EQ(machine->app.world->news.front().text, OTHER_BUILD);
        EXPECT_EQ(match_phase(machine->app), MatchPhase::Running);
    }
    duel.guest.push(cmd::Select{{1}});
    duel.guest.push(cmd::Attack{0});
    while (match_phase(duel.host.app) != MatchPhase::Ended && duel.network.now_s < 300) duel.frame();
    duel.wait(1);
    ASSERT_TRUE(duel.host.sim().verdict);
    for (const Machine* machine : {&duel.host, &duel.guest}) EXPECT_EQ(machine->client().match->status(), OTHER_BUILD);
}

TEST(WholeMatch, OffersOnlyControlsThatAct) {
    Duel duel(3, FAIR, true);
    App& app = duel.guest.app;
    app.ui.build_panel_open = true;
    app.ui.hud_collapsed = false;
    std::set<std::string> offered;
    const auto look = [&] {
        duel.wait(0.2);
        for (const UiHitRect& rect : app.menu.layout.rects) offered.insert(to_text(rect.button));
    };
    for (usize building = 0; building < duel.guest.sim().buildings.size(); ++building) {
        duel.guest.push(cmd::SelectBuilding{BuildingIndex(building)});
        look();
    }
    duel.guest.push(cmd::Select{{1}});
    look();
    duel.guest.press(UiButton::MenuOpen);
    look();
    for (const char* acts : {"OrderVantrel", "BuildFuelPlant", "GameQuit"}) EXPECT_TRUE(offered.contains(acts)) << acts;
    for (const char* idle :
         {"OrderVantrelSub", "BuildCompressor", "Demolish", "DebugSpawn", "WorkshopToggle", "WorkshopWorkerAdd",
          "ExtractorWorkerSub", "FactoryRallySet", "PadFly", "FirstPersonToggle", "SaveMenuOpen", "LoadMenuOpen"})
        EXPECT_FALSE(offered.contains(idle)) << idle;
}

TEST(WholeMatch, WhoeverStaysWinsAndBothCanPlayAgain) {
    Duel duel(3, FAIR, false);
    duel.guest.press(UiButton::GameQuitYes);
    duel.wait(14);
    EXPECT_EQ(match_phase(duel.host.app), MatchPhase::PeerDown);
    EXPECT_LE(duel.host.sim().tick, 20u);
    duel.wait(2);
    EXPECT_EQ(duel.host.client().match->status(), "СОПЕРНИК ВЫШЕЛ — ПОБЕДА");

    duel.host.app.switches.net_test = true;
    duel.wait(6);
    EXPECT_FALSE(duel.host.app.exit_status);
    duel.wait(3);
    EXPECT_EQ(std::exchange(duel.host.app.exit_status, std::nullopt), 0);

    duel.host.press(UiButton::GameQuitYes);
    duel.frame();
    duel.enter_lobby();
    duel.wait(1);
    EXPECT_EQ(duel.network.server.match_count(), 0u);
    duel.guest.press(UiButton::NetHost);
    for (const UiButton button : {UiButton::NetRefresh, UiButton::NetJoin0}) {
        duel.wait(1);
        duel.host.press(button);
    }
    duel.wait(2);
    EXPECT_EQ(duel.host.app.world->local_side, 1);
    EXPECT_GT(duel.host.sim().tick, 30u);
}

// With real sockets, threads and time.
TEST(WholeMatch, AFrozenWindowDoesNotHoldUpTheOpponent) {
    const log::Capture lines;
    const auto listener = net::Listener::open(net::Address{"127.0.0.1", 0});
    ASSERT_TRUE(listener);
    const std::jthread serving([&](const std::stop_token& stop) {
        const std::stop_callback on_stop(stop, [&] { (*listener)->stop(); });
        (*listener)->run();
    });
    const auto terrain = shared_terrain();
    App host, guest;
    for (App* app : {&host, &guest}) {
        app->switches.net_server = (*listener)->address();
        app->settings.nickname = "player";
        lobby::open(*app, {});
        app->network->ready_terrain = terrain;
        lobby::connect(*app, {});
    }
    while (!guest.world || (guest.world->snapshot->tick < 30 && match_phase(guest) != MatchPhase::Ended)) {
        if (!host.world) {
            lobby::host(host, {});
            run_frame(host, steady_seconds());
        }
        if (!guest.world) {
            ASSERT_FALSE(guest.network->client.connection.is_closed());
            lobby::refresh(guest, {});
            lobby::join(guest, UiButton::NetJoin0);
        }
        run_frame(guest, steady_seconds());
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_EQ(match_phase(guest), MatchPhase::Running);
}

} // namespace
} // namespace vantrel::test
