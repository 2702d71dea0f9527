#include "base/log.h"
#include "bus/match_orders.h"
#include "net/client.h"
#include "net/listener.h"
#include "simulated_network.h"
#include "simulation/world/simulation.h"
#include "support/world.h"
#include "vocabulary/command.h"

#include <gtest/gtest.h>
#include <thread>

namespace vantrel::net {
namespace {

using Event = Wire::Event;

// The test plays the server.
struct ScriptedWire : Wire {
    void open(const std::string&) override { ++attempts; }
    void close() override { coming.clear(); }
    void send(std::string_view bytes) override { sent += bytes == "PING 0\n" ? (++pings, "") : bytes; }
    void send_datagram(std::string_view bytes) override { datagram = bytes, ++datagrams; }
    std::vector<Event> poll() override { return std::exchange(coming, {}); }

    std::vector<Event> coming;
    std::string sent, datagram;
    int attempts = 0, pings = 0, datagrams = 0;
};

struct Scripted {
    Scripted() {
        client.connect("server:1", "ann", now_s);
        happen({{Event::Opened}});
    }

    // Both give what the client has said since.
    std::string happen(std::vector<Event> events) {
        wire.coming = std::move(events);
        client.pass(now_s);
        return std::exchange(wire.sent, {});
    }
    std::string hear(const std::string& lines) { return happen({{Event::Bytes, lines + '\n'}}); }
    std::string wait(f64 seconds) {
        for (const f64 end_s = now_s + seconds; now_s < end_s;) client.pass(now_s = std::min(now_s + 0.0625, end_s));
        return happen({});
    }
    Match& start() {
        hear("START 7 1");
        client.match->announce_ready(client.connection, now_s);
        hear("GO");
        return *client.match;
    }

    log::Capture lines;
    ScriptedWire& wire = *new ScriptedWire;
    Client client{std::unique_ptr<Wire>(&wire)};
    f64 now_s = 0;
};

class MatchClient : public testing::Test, protected Scripted {};

TEST_F(MatchClient, TheLobbyTellsWhatHappens) {
    const std::string& status = client.lobby.status;
    hear("GAMES 4:a 9:b_c");
    EXPECT_EQ(status, "ОТКРЫТЫХ ИГР: 2");
    client.join(3);
    client.join(1);
    EXPECT_EQ(status, "ВХОДИМ В ИГРУ b c…");
    EXPECT_EQ(hear("ERR no \xff"), "JOIN 9\n");
    EXPECT_EQ(status, "ОШИБКА: no \uFFFD");
    client.host();
    client.host();
    EXPECT_EQ(hear("GAMES"), "HOST\n");
    EXPECT_EQ(status, "ИГРА СОЗДАНА: ЖДЁМ СОПЕРНИКА");
    wait(45);
    EXPECT_EQ(wire.pings, 2);
    happen({{Event::Bytes, std::string(LONGEST_LINE + 1, 'x')}});
    EXPECT_EQ(status, "СОЕДИНЕНИЕ ПОТЕРЯНО: строка длиннее лимита");
    client.connect("server:1", "ann", now_s);
    wait(5);
    EXPECT_EQ(status, "СЕРВЕР НЕДОСТУПЕН");
}

TEST_F(MatchClient, BucketsLeaveByTheClockAndAreRepeatedUntilAcknowledged) {
    Match& match = start();
    match.queue_order("a");
    match.queue_order("b");
    EXPECT_EQ(wait(0.35), "B 0 [a,b]\nB 1 []\nB 2 []\n");
    EXPECT_EQ(wire.datagram, "U 7 1 0 0 [a,b]|[]|[]");
    hear("ACK 2\nC 0 1 [x]\nC 0 1 [y]\nC 1 0\nC 1 1\nC 12000 0");
    EXPECT_EQ(match.horizon(), 8u);
    hear("C 0 0 [z]\nC 0 0 [late]");
    EXPECT_EQ(match.take_buckets().at(0).lists, (std::array<std::string, 2>{"[z]", "[x]"}));
    EXPECT_EQ(match.horizon(), 14u);
    wait(0.1);
    EXPECT_EQ(wire.datagram, "U 7 1 2 2 []|[]");

    wait(1.04);
    hear("ACK 2 70\nACK 2 70");
    EXPECT_EQ(wait(0.014), "");
    EXPECT_EQ(wait(0.008), "B 14 []\n");
}

TEST_F(MatchClient, DatagramsBringAllThatACutHeldUp) {
    start();
    wait(5.05);
    EXPECT_EQ(parse_feed_datagram(wire.datagram)->first, 0u);
    EXPECT_EQ(parse_feed_datagram(wire.datagram)->lists.size(), 50u);
    EXPECT_GT(wire.datagrams, 40);
    hear("ACK 30");
    wait(0.9);
    EXPECT_EQ(parse_feed_datagram(wire.datagram)->first, 30u);
}

// A far line that loses packets always lacks some lists, and a slow one would choke.
TEST_F(MatchClient, WithManyListsMissingOnlyLongDatagramsAndLongAnswersAreRare) {
    struct Case {
        u64 missing;
        usize order_bytes, answer_bytes;
        int least, most; // datagrams in four seconds
    };
    for (const auto& [missing, order_bytes, answer_bytes, least, most] :
         {Case{20, 2, 190, 38, 42}, {20, 900, 190, 7, 10}, {20, 2, 2000, 3, 5}, {8, 2, 250, 38, 42}}) {
        Scripted far;
        Match& match = far.start();
        match.queue_order(std::string(order_bytes, 'x'));
        far.wait(0.1 * f64(missing));
        far.wire.datagrams = 0;
        for (u64 bucket = 0; bucket < 40; ++bucket) {
            const std::string answer = fmt::format("C {0} 0\nC {0} 1\n", bucket);
            far.happen({{Event::Datagram, answer + std::string(answer_bytes - answer.size(), ' ')}});
            far.wait(0.1);
        }
        EXPECT_GE(far.wire.datagrams, least) << missing << ' ' << order_bytes << ' ' << answer_bytes;
        EXPECT_LE(far.wire.datagrams, most) << missing << ' ' << order_bytes << ' ' << answer_bytes;
    }
}

TEST_F(MatchClient, WithoutAcknowledgementsOnlyTheStreamIsFed) {
    start();
    for (int answers = 0; answers < 7; ++answers) {
        wait(3);
        hear("PONG");
    }
    wire.datagram.clear();
    EXPECT_NE(wait(1), "");
    EXPECT_EQ(wire.datagram, "");
}

TEST_F(MatchClient, ABreakRightAfterPeerUpIsRetriedAndHalfALineIsNoLine) {
    Match& match = start();
    happen({{Event::Bytes, "PEERDOWN\nC 0 0\nC 0 1\nPEERUP\nC 1 0\nC 1 1 [{\"op"}, {Event::Ended}});
    EXPECT_EQ(match.phase(now_s), MatchPhase::Reconnecting);
    EXPECT_EQ(wire.attempts, 2);
    happen({{Event::NotOpened}});
    wait(1);
    match.retry_at_once(now_s);
    happen({});
    EXPECT_EQ(wire.attempts, 3);
    EXPECT_EQ(happen({{Event::Opened}}), "HELLO ann\nREJOIN 7 1\nRESYNC 1\n");
    EXPECT_EQ(wait(2), "");
    hear("C 1 0\nC 1 1\nPEERUP");
    EXPECT_EQ(wait(0.11), "B 2 []\n");
    EXPECT_EQ(match.phase(now_s), MatchPhase::Restored);
}

TEST_F(MatchClient, SilenceCountsFromReadyAndEndsTheMatchInTheEnd) {
    hear("START 7 1");
    wait(90);
    Match& match = *client.match;
    match.announce_ready(client.connection, now_s);
    wait(29);
    hear("GO");
    wait(5.5);
    EXPECT_EQ(match.phase(now_s), MatchPhase::Running);
    wait(0.5);
    EXPECT_TRUE(lines.contains("нет ответа сервера 6 с"));
    wait(99);
    EXPECT_EQ(match.phase(now_s), MatchPhase::Reconnecting);
    wait(1);
    EXPECT_EQ(match.status(), "СОЕДИНЕНИЕ ПОТЕРЯНО");
}

TEST_F(MatchClient, WhoHasSaidReadyComesBackEvenWithoutGo) {
    for (const auto& [answer, status] : {std::pair{"PEERUP", "СВЯЗЬ ВОССТАНОВЛЕНА"},
                                         {"PEERDOWN", "У СОПЕРНИКА ПРОПАЛА СВЯЗЬ, ПОДОЖДИТЕ…"},
                                         {"ERR МАТЧ НЕ НАЙДЕН", "СОЕДИНЕНИЕ ПОТЕРЯНО"}}) {
        Scripted player;
        player.hear("START 7 1");
        player.client.match->announce_ready(player.client.connection, player.now_s);
        player.happen({{Event::Broken}});
        player.happen({{Event::Opened}});
        player.wait(6); // a second cut, which only silence tells
        EXPECT_EQ(player.wire.attempts, 3);
        EXPECT_EQ(player.happen({{Event::Opened}}), "HELLO ann\nREJOIN 7 1\nRESYNC 0\n");
        player.hear(answer);
        EXPECT_EQ(player.client.match->status(), status);
    }
    hear("START 7 1");
    happen({{Event::Broken}});
    EXPECT_EQ(client.match->status(), "СОЕДИНЕНИЕ ПОТЕРЯНО"); // who still loads does not
}

TEST_F(MatchClient, TheOpponentsAbsenceIsNotOurOwn) {
    Match& match = start();
    hear("PEERDOWN");
    for (int answers = 0; answers < 20; ++answers) {
        wait(3);
        hear("PONG");
    }
    for (const auto& [answer, phase] :
         {std::pair{"PEERDOWN", MatchPhase::PeerDown}, {"PEERUP", MatchPhase::Restored}}) {
        happen({{Event::Broken}});
        wait(95);
        EXPECT_EQ(match.phase(now_s), MatchPhase::Reconnecting);
        happen({{Event::Opened}});
        hear(answer);
        EXPECT_EQ(match.phase(now_s), phase) << answer;
    }
}

TEST_F(MatchClient, AServerWithoutTheMatchEndsItButATakenSeatIsTriedAgain) {
    Match& match = start();
    for (const auto& [refusal, phase] :
         {std::pair{"ERR МЕСТО ЗАНЯТО", MatchPhase::Reconnecting}, {"ERR МАТЧ НЕ НАЙДЕН", MatchPhase::Ended}}) {
        happen({{Event::Broken}});
        wait(3);
        happen({{Event::Opened}});
        hear(refusal);
        EXPECT_EQ(match.phase(now_s), phase) << refusal;
    }
    EXPECT_EQ(match.status(), "ТВОЁ МЕСТО ПРОПАЛО: ЗА ВЕСЬ МАТЧ ЕГО ХРАНЯТ 100 СЕКУНД");
}

TEST_F(MatchClient, ThePingGrowsUntilAnAnswerComes) {
    Match& match = start();
    wait(0.125);
    hear("PONG");
    EXPECT_LE(match.ping_ms(now_s), 125u);
    wait(5);
    EXPECT_NEAR(match.ping_ms(now_s), 3000, 200); // two seconds went by until the next was sent
    hear("PONG");
    const u32 usual = match.ping_ms(now_s);
    EXPECT_LT(usual, 2100u);
    wait(5);
    EXPECT_GT(match.ping_ms(now_s), usual);
    happen({{Event::Broken}});
    happen({{Event::Opened}}); // an answer that was under way is lost
    EXPECT_EQ(match.ping_ms(now_s), usual);
}

// The world would otherwise go on at the very edge of what it may, in jerks.
TEST_F(MatchClient, ThePauseIsTakenOffTheClockThatTheWorldFollows) {
    Match& match = start();
    const f64 zero_s = *match.clock_zero_s();
    wait(2);
    hear("PEERDOWN");
    wait(20);
    EXPECT_EQ(match.clock_zero_s(), zero_s);
    hear("PEERUP");
    EXPECT_EQ(match.clock_zero_s(), now_s);
    hear("PEERDOWN");
    wait(20);
    hear("PEERLEFT");
    EXPECT_EQ(match.clock_zero_s(), now_s);
}

TEST_F(MatchClient, TheFirstResultStands) {
    start().decide({7, 12}, now_s);
    hear("PEERDOWN\nPEERLEFT");
    EXPECT_EQ(client.match->status(), "ПОБЕДА ПО ВРЕМЕНИ: 12 ПРОТИВ 7");
}

// Two bare clients, which `advance` connects with a server.
struct Pair {
    void play_until(const std::function<void()>& advance, u64 horizon) {
        while (!(host.match && guest.match && std::min(host.match->horizon(), guest.match->horizon()) >= horizon)) {
            advance();
            for (Client* client : {&host, &guest}) {
                const bool in_lobby = !client->match;
                client->pass(now_s);
                ASSERT_FALSE(client->connection.is_closed()) << client->lobby.status;
                if (in_lobby && client->match) client->match->announce_ready(client->connection, now_s);
            }
            host.host();
            guest.refresh();
            guest.join(0);
        }
    }

    Client host, guest;
    f64 now_s = 0;
};

TEST(Sockets, CarryAMatchOnThisMachine) {
    const log::Capture lines;
    const auto listener = Listener::open(Address{"127.0.0.1", 0});
    ASSERT_TRUE(listener) << to_string(listener.error());
    EXPECT_FALSE(Listener::open(parse_address((*listener)->address())));
    std::thread serving([&] { (*listener)->run(); });
    Pair pair{Client(make_socket_wire()), Client(make_socket_wire())};
    for (Client* client : {&pair.host, &pair.guest}) client->connect((*listener)->address(), "ann", 0);
    // The clock stands still until GO, and then keeps just ahead of the server's answers.
    pair.play_until(
        [&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            if (pair.host.match && pair.host.match->clock_zero_s() && pair.guest.match->clock_zero_s())
                pair.now_s = f64(pair.host.match->horizon()) / 30;
        },
        300);
    (*listener)->stop();
    serving.join();
}

TEST(Sockets, SayWhyTheyDoNotOpen) {
    const auto wire = make_socket_wire();
    wire->open("no port");
    EXPECT_EQ(wire->poll().at(0).text, "адрес не разрешился");
}

std::string damaged(Pcg& rng, std::string text) {
    constexpr std::string_view PIECES[] = {"\n", " ", "|",  "-",    "0",    "1", "[",
                                           "]",  "{", "\"", "\xff", "e999", ",", "18446744073709551615"};
    for (u32 blows = next_u32(rng) % 4; blows-- > 0;) {
        const usize at = next_u32(rng) % (text.size() + 1), cut = next_u32(rng) % 3;
        const u32 choice = next_u32(rng);
        text.replace(at, cut,
                     choice % 4 ? std::string(PIECES[choice / 4 % std::size(PIECES)])
                                : std::string(1, char(choice >> 8)));
    }
    return text;
}

class ShakyLine : public testing::Test {
protected:
    ShakyLine() {
        for (Client* client : {&pair.host, &pair.guest}) client->connect("", "ann", 0);
        pair.play_until([&] { advance(); }, 30);
    }

    void advance() { network.advance_to(pair.now_s += 0.05); }
    void wait(f64 seconds) {
        for (const f64 end_s = pair.now_s + seconds; pair.now_s < end_s;) {
            advance();
            for (Client* client : {&pair.host, &pair.guest}) client->pass(pair.now_s);
        }
    }
    void expect_running() {
        for (const Client* client : {&pair.host, &pair.guest})
            ASSERT_EQ(client->match->phase(pair.now_s), MatchPhase::Running) << pair.now_s << client->match->status();
    }

    log::Capture lines;
    test::SimulatedNetwork network{7, {0.05}};
    Pair pair{Client(network.make_wire()), Client(network.make_wire())};
};

TEST_F(ShakyLine, FiveLongCutsDoNotLoseTheMatch) {
    for (int cuts = 0; cuts < 5; ++cuts) {
        network.cut(0, test::SimulatedNetwork::Cut::NobodyKnows);
        network.reachable = false;
        wait(13);
        network.reachable = true;
        wait(40);
        expect_running();
    }
}

TEST_F(ShakyLine, AShortCutOnceAMinuteDoesNotEvenBreakTheConnection) {
    for (int cuts = 0; cuts < 20; ++cuts) {
        network.interrupt(0, 4.5, 7.5);
        wait(6);
        expect_running();
        wait(54);
    }
}

TEST(Noise, HarmsNeitherEndNorTheMatchBeside) {
    const log::Capture lines;
    test::SimulatedNetwork network(987'654'321, {0.05});
    Pair pair{Client(network.make_wire()), Client(network.make_wire())};
    const auto advance = [&] { network.advance_to(pair.now_s += 0.05); };
    for (Client* client : {&pair.host, &pair.guest}) client->connect("", "ann", 0);
    pair.play_until(advance, 30);

    Pcg rng{1};
    const auto below = [&](usize count) { return next_u32(rng) % count; };
    const std::string ORDERS[] = {
        "[]", R"([{"op":"move","ids":[0,1,2],"lon":19.97,"lat":15.0}])",
        R"([{"op":"produce","g":[0.3,0.2,0.9],"r":[0,0,0]},{"op":"gather","ids":[1],"dep":0}])",
        R"([{"op":"build","kind":"Extractor","n":[0.329926,0.258942,0.907798]}])"};
    Simulation world = test::empty_world();
    test::add_robots(world, 3, test::at(0, 0));
    Scripted victim;
    std::array<ClientId, 6> vandals{};
    for (u64 round = 0; round < 50'000; ++round) {
        const u64 small = below(4), side = below(2), seed = 987'654'322 + round / 500 - below(2);
        const std::string& orders = ORDERS[below(std::size(ORDERS))];
        const std::string TO_SERVER[] = {"HELLO eve\nLIST",
                                         "HOST",
                                         fmt::format("JOIN {}", round / 150 + small),
                                         "READY",
                                         "READY",
                                         fmt::format("REJOIN {} {}", seed, side),
                                         fmt::format("RESYNC {}", small),
                                         fmt::format("B {} {}", small, orders),
                                         fmt::format("U {} {} 0 {} {}|[]", seed, side, small, orders)};
        const std::string line = damaged(rng, TO_SERVER[below(std::size(TO_SERVER))]);
        ClientId& vandal = vandals[below(vandals.size())];
        if (below(40) == 0) {
            network.server.lose(vandal, side, network.now_s);
            vandal = network.server.accept({9}, network.now_s);
            network.server.receive(vandal, "HELLO eve\n", network.now_s);
        }
        network.server.receive(vandal, line + '\n', network.now_s);
        network.server.receive_datagram({9}, line, network.now_s);

        Client& client = victim.client;
        const u64 bucket = client.match ? (client.match->horizon() - 8) / 3 + small / 3 : 0;
        const std::string TO_CLIENT[] = {
            "START 5 1", "GO",       "GAMES 1:a 2:b",
            "ACK 3 100", "PEERDOWN", "PEERUP",
            "PONG",      "ERR x",    fmt::format("C {0} 0 {1}\nC {0} 1 {1}", bucket, orders)};
        const std::string heard = damaged(rng, TO_CLIENT[below(std::size(TO_CLIENT))]) + '\n';
        victim.now_s += 0.01;
        victim.happen({{side ? Event::Bytes : Event::Datagram, heard}});
        for (const CompleteBucket& complete :
             client.match ? client.match->take_buckets() : std::vector<CompleteBucket>{})
            for (const TimedCommand& timed : commands_of_bucket(complete.lists, 0))
                simulation::apply_command(world, timed.command);
        if (round % 500 != 0) continue;
        client.leave();
        client.connect("", "ann", victim.now_s);
        victim.happen({{Event::Opened}});
        test::run_ticks(world, 3);
        pair.play_until(advance, pair.host.match->horizon() + 30);
    }
    EXPECT_EQ(pair.host.match->phase(pair.now_s), MatchPhase::Running);
    EXPECT_TRUE(victim.lines.contains("eve plays eve"));
    EXPECT_TRUE(victim.lines.contains("СЕТЬ build"));
}

} // namespace
} // namespace vantrel::net
