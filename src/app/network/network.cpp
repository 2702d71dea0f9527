#include "app/network/network.h"

#include "app/world/life_cycle.h"
#include "base/log.h"
#include "platform/platform.h"
#include "runner/worker/sim_thread.h"
#include "ui/banners.h"
#include "ui/network_screens.h"

namespace vantrel {
namespace {

using net::MatchPhase;

constexpr auto KEEPER_REST = std::chrono::milliseconds(10);
constexpr f64 RESULT_SHOWN_S = 8;
constexpr f32 OTHER_BUILD_SHOWN_S = 12;
constexpr const char* OTHER_BUILD = "У СОПЕРНИКА ДРУГАЯ СБОРКА ИГРЫ: ПОБЕДИТЕЛЯ НЕ БУДЕТ";
constexpr u64 FIRST_PICTURE_TICK = 30, PICTURE_EVERY_TICKS = 600;

// Ask under the lock, so that the client never sees time run backwards.
f64 now_of(const App& app) { return app.stepped ? app.clock.now_s : steady_seconds(); }

// Calls `use` with the client, if there is one.
void with_client(const App& app, const auto& use) {
    if (!app.network) return;
    const std::lock_guard lock(app.network->mutex);
    use(app.network->client);
}

void keep_passing(const std::stop_token& stop, Network& network) {
    platform::name_this_thread("vantrel-net");
    for (; !stop.stop_requested(); std::this_thread::sleep_for(KEEPER_REST)) {
        const std::lock_guard lock(network.mutex);
        network.client.pass(steady_seconds());
    }
}

void refuse_match(net::Client& client, std::string reason) {
    client.leave();
    client.lobby.status = std::move(reason);
}

// The keeper does not run yet, so the client needs no lock here.
void start_match(App& app, Network& network) {
    net::Client& client = network.client;
    if (app.world) return refuse_match(client, "МИР УЖЕ ЗАГРУЖЕН: ВЫЙДИ В ГЛАВНОЕ МЕНЮ И ЗАЙДИ В СЕТЕВУЮ");
    net::Match& match = *client.match;
    log::info("qorv", "СЕТЕВОЙ МАТЧ: старт (seed {}, сторона {})", match.seed, match.side);
    if (!start_game(app, simulation::network_setup(match.seed), network.ready_terrain))
        return refuse_match(client, app.notice.text);

    app.world->local_side = match.side;
    app.world->match = MatchOrders{.debug = app.switches.net_debug};
    hand_off_world(app);
    focus_camera_on_side(app, match.side);
    match.begin_with(version_order());
    match.announce_ready(client.connection, now_of(app));
    network.match = {};
    if (!app.stepped) network.keeper = std::jthread(keep_passing, std::ref(network));
}

// All orders of a bucket are with the worker before the horizon lets it reach their tick.
void feed_world(SimThread& worker, net::Match& match, MatchAccord& accord) {
    for (const net::CompleteBucket& bucket : match.take_buckets()) {
        worker.send_commands(commands_of_bucket(bucket.lists, net::acting_tick(bucket.number)));
        accord.take_in(bucket.number, bucket.lists);
    }
    worker.set_horizon(match.ended_at_s() ? sim_thread::NO_HORIZON : match.horizon());
}

// Two machines that play by different rules would each see another winner.
void judge(App& app, Network& network, const SimSnapshot& snapshot, f64 now_s) {
    net::Match& match = *network.client.match;
    const MatchAccord& accord = network.match.accord;
    if (!accord.same_rules() && !std::exchange(network.match.warned, true))
        add_news(app.world->news, {OTHER_BUILD, OTHER_BUILD_SHOWN_S});
    if (!accord.same_worlds()) match.call_off("МИРЫ РАЗОШЛИСЬ: ПОБЕДИТЕЛЯ НЕТ", now_s);
    if (snapshot.verdict)
        accord.same_rules() ? match.decide(snapshot.verdict->alive, now_s) : match.call_off(OTHER_BUILD, now_s);
}

// A pause moves the clock's beginning. A world that went by the old one would hurry to its horizon all the time, in
// jerks.
void set_clock(SimThread& worker, Network& network, f64 now_s) {
    const std::optional<f64> zero_s = network.client.match->clock_zero_s();
    if (zero_s == std::exchange(network.match.clock_zero_s, zero_s)) return;
    const std::chrono::duration<f64> played(now_s - *zero_s);
    worker.start_clock(worker.now() - std::chrono::round<sim_thread::Clock::duration>(played));
}

// Pictures and a word on standstills, for whoever runs matches unattended.
void watch_live(App& app, Network& network, const SimSnapshot& snapshot) {
    network.match.stalls.watch(snapshot.tick, simulation::score_of(snapshot));

    u64& pictured = network.match.pictured_tick;
    if (!app.switches.live_pictures || app.screenshot || !is_game_running(app) || app.minimised) return;
    if (snapshot.tick < (pictured == 0 ? FIRST_PICTURE_TICK : pictured + PICTURE_EVERY_TICKS)) return;
    pictured = snapshot.tick;
    app.screenshot = ScreenshotRequest{fmt::format("works/screenshots/match_live/t{:06}.png", pictured), false, true};
}

void show_result(App& app, Network& network, u64 tick, f64 shown_s) {
    if (!std::exchange(network.match.result_printed, true))
        log::print("NETMATCH_RESULT {} (тик {})", network.client.match->status(), tick);
    if (!app.switches.net_test || shown_s <= RESULT_SHOWN_S || app.exit_status) return;
    log::print("сетевой матч показан — авто-выход (QORV_NETTEST)");
    app.exit_status = EXIT_SUCCESS;
}

void serve_match(App& app, Network& network) {
    const std::lock_guard lock(network.mutex);
    const f64 now_s = now_of(app);
    net::Match& match = *network.client.match;
    SimThread& worker = *app.world->host.worker();
    const SnapshotPtr snapshot = worker.snapshot();

    for (std::string& order : app.world->match->queued) match.queue_order(std::move(order));
    app.world->match->queued.clear();
    if (snapshot->last_hashed != std::exchange(network.match.told, snapshot->last_hashed))
        match.queue_order(hash_order(snapshot->last_hashed));
    judge(app, network, *snapshot, now_s);
    network.client.pass(now_s);
    feed_world(worker, match, network.match.accord);
    set_clock(worker, network, now_s);

    if (app.switches.net_debug) match.print_debug(network.client.connection, snapshot->tick, now_s);
    if (const std::optional<f64> ended_s = match.ended_at_s())
        show_result(app, network, snapshot->tick, now_s - *ended_s);
    else
        watch_live(app, network, *snapshot);
}

bool is_in_match(const App& app) { return app.world && app.world->match; }

// HOST and JOIN lead to a new world.
void enter_game(App& app, const auto& enter) {
    with_client(app, [&](net::Client& client) {
        if (app.world)
            client.lobby.status = "СНАЧАЛА ВЫЙДИ В ГЛАВНОЕ МЕНЮ (МИР ЕЩЁ ЗАГРУЖЕН)";
        else
            enter(client);
    });
}

} // namespace

void serve_network(App& app) {
    if (!app.network) return;
    Network& network = *app.network;
    if (is_in_match(app)) return serve_match(app, network);
    network.client.pass(now_of(app));
    if (network.client.match) start_match(app, network);
}

void leave_network(App& app) {
    if (!app.network) return;
    app.network->keeper = {};
    app.network->client.leave();
}

std::optional<MatchPhase> match_phase(const App& app) {
    std::optional<MatchPhase> phase;
    with_client(app, [&](const net::Client& client) {
        if (client.match) phase = client.match->phase(now_of(app));
    });
    return phase;
}

std::optional<u32> match_ping_ms(const App& app) {
    std::optional<u32> ping_ms;
    with_client(app, [&](const net::Client& client) {
        if (client.match) ping_ms = client.match->ping_ms(now_of(app));
    });
    return ping_ms;
}

void lay_out_lobby(App& app) {
    with_client(app, [&](const net::Client& client) {
        menu::LobbyView view{app.clock.menu_s, client.connection.is_open(), client.lobby.hosting, app.world != nullptr,
                             client.lobby.status};
        for (const auto& [id, name] : client.lobby.games) view.games.push_back({id, name});
        menu::Canvas canvas(app.menu);
        draw(canvas, view);
    });
}

void lay_out_match_state(App& app) {
    with_client(app, [&](const net::Client& client) {
        if (!client.match) return;
        const std::string& status = client.match->status();
        menu::Canvas canvas(app.menu);
        switch (client.match->phase(now_of(app))) {
        case MatchPhase::Running: return;
        case MatchPhase::Loading:
        case MatchPhase::Restored:
        case MatchPhase::PeerDown:
            return draw(canvas, menu::BannerView{status, menu::Tone::Positive, app.ui.build_panel_open});
        case MatchPhase::Reconnecting: return draw(canvas, menu::ConnectionLostView{status});
        case MatchPhase::Ended: return draw(canvas, menu::MessageView{status, menu::tone_of_verdict(status)});
        }
    });
}

void lobby::open(App& app, UiButton) {
    if (is_in_match(app)) return;
    if (!app.network) app.network = std::make_unique<Network>(net::make_socket_wire());
    app.ui.open.lobby = true;
    net::Client& client = app.network->client;
    if (!client.connection.is_open()) client.lobby.status = app.world ? "" : "ВЫБЕРИ СЕРВЕР";
}

void lobby::connect(App& app, UiButton) {
    with_client(
        app, [&](net::Client& client) { client.connect(app.switches.net_server, app.settings.nickname, now_of(app)); });
}

void lobby::refresh(App& app, UiButton) {
    with_client(app, [](net::Client& client) { client.refresh(); });
}

void lobby::host(App& app, UiButton) {
    enter_game(app, [](net::Client& client) { client.host(); });
}

void lobby::join(App& app, UiButton button) {
    enter_game(app, [&](net::Client& client) { client.join(usize(button.code - UiButton::NetJoin0)); });
}

void lobby::back(App& app, UiButton) {
    if (is_in_match(app)) return;
    leave_network(app);
    app.ui.open.lobby = false;
}

void lobby::retry_at_once(App& app, UiButton) {
    with_client(app, [&](net::Client& client) {
        if (client.match) client.match->retry_at_once(now_of(app));
    });
}

} // namespace vantrel
