#include "base/log.h"
#include "base/text.h"
#include "net/server.h"

#include <gtest/gtest.h>
#include <set>

namespace vantrel::net {
namespace {

constexpr Host HOME{1}, AWAY{2}, THIRD{3};

class MatchServer : public testing::Test, Outlet {
protected:
    usize send(ClientId client, std::string_view bytes) override { return unread[client].append(bytes).size(); }
    void close(ClientId client) override { closed.insert(client); }

    std::string read(ClientId client) { return std::exchange(unread[client], {}); }
    std::string say(ClientId client, const std::string& lines) {
        server.receive(client, lines + '\n', now_s);
        return read(client);
    }
    ClientId arrive(const std::string& nickname, const Host& from) {
        const ClientId client = server.accept(from, now_s);
        say(client, "HELLO " + nickname);
        return client;
    }
    std::string datagram(const Host& from, std::string_view text) {
        return std::string(server.receive_datagram(from, text, now_s));
    }
    // Gives what the one who keeps talking has heard besides PONG.
    std::string wait(int seconds, ClientId talking) {
        std::string heard = read(talking);
        while (seconds-- > 0) {
            server.expire(++now_s);
            heard += read(talking);
            say(talking, "PING 0");
        }
        return heard;
    }
    // Ten lists a second from each of these. Gives what Ann has heard besides lists.
    std::string play(f64 seconds, std::initializer_list<ClientId> feeding) {
        std::string news;
        for (const f64 end_s = now_s + seconds; now_s < end_s - 0.01; ++next) {
            now_s += BUCKET_S;
            for (const ClientId client : feeding) server.receive(client, fmt::format("B {} []\n", next), now_s);
            server.expire(now_s);
            const std::string heard = read(ann);
            for (const std::string_view line : text::split(heard, '\n'))
                if (line.starts_with("PEER")) news.append(line) += ' ';
        }
        return news;
    }
    std::string come_back(const std::string& nickname, ClientId& client, const Host& from) {
        client = arrive(nickname, from);
        next = 0;
        return say(client, fmt::format("REJOIN 7 {}\nRESYNC 99999", client == ann ? 0 : 1));
    }
    void pair() {
        say(ann, "HOST");
        say(bob, "JOIN 1");
        read(ann);
    }
    void start() {
        pair();
        say(ann, "READY");
        say(bob, "READY");
        read(ann);
    }

    log::Capture lines;
    std::map<ClientId, std::string> unread;
    std::set<ClientId> closed;
    f64 now_s = 0;
    u64 next = 0;
    Server server{*this, [seed = u64{7}]() mutable { return seed++; }};
    ClientId ann = arrive("ann", HOME), bob = arrive("bob", AWAY);
};

TEST_F(MatchServer, PairsAHostWithAGuest) {
    const ClientId gone = arrive("gone", THIRD);
    EXPECT_EQ(say(gone, "HOST"), "HOSTED 1\n");
    EXPECT_EQ(say(ann, "HOST\nHOST"), "HOSTED 2\nHOSTED 2\n");
    server.lose(gone, true, now_s);
    EXPECT_EQ(say(bob, "LIST"), "GAMES 2:ann\n");
    EXPECT_TRUE(say(bob, "JOIN 1").starts_with("ERR "));
    EXPECT_TRUE(say(ann, "JOIN 2").starts_with("ERR "));
    EXPECT_EQ(say(bob, "HOST\nJOIN 2\nLIST\nREADY"), "HOSTED 3\nSTART 7 1\nGAMES\n");
    EXPECT_EQ(wait(200, ann), "START 7 0\n");
    EXPECT_EQ(say(ann, "READY"), "GO\n");
    EXPECT_EQ(wait(14, ann), "");
    EXPECT_EQ(read(bob), "GO\n");
    EXPECT_TRUE(closed.contains(arrive("two words", THIRD)));
}

TEST_F(MatchServer, NobodyHidesTheGamesOfOthers) {
    say(ann, "HOST");
    for (const char* name : {"a", "b", "c"}) say(arrive(name, THIRD), "HOST");
    EXPECT_EQ(say(bob, "LIST"), "GAMES 4:c 1:ann 3:b 2:a\n");
}

TEST_F(MatchServer, RelaysBothListsTogetherAndInSequence) {
    start();
    EXPECT_EQ(say(ann, "B 1 [early]\nB 0 [a b]\nB 0 [again]"), "ACK 1 0\n");
    now_s = 0.25;
    EXPECT_EQ(say(bob, "B 0 []"), "C 0 0 [a b]\nC 0 1 []\nACK 1 -250\n");
    EXPECT_EQ(read(ann), "C 0 0 [a b]\nC 0 1 []\n");

    EXPECT_EQ(datagram(AWAY, "U 7 0 0 1 [forged]"), "");
    EXPECT_EQ(datagram(HOME, "U 8 0 0 1 [forged]"), "");
    say(bob, "B 1 " + std::string(LONGEST_LINE - 4, 'x'));
    EXPECT_TRUE(datagram(HOME, "U 7 0 1 0 [old]|[c]|[d]").ends_with("\nC 1 0 [c]\nC 1 1 []\n"));
    EXPECT_EQ(read(bob), "C 1 0 [c]\nC 1 1 []\n");
    say(bob, "B 2 " + std::string(LONGEST_DATAGRAM, 'x'));
    EXPECT_TRUE(datagram(HOME, "U 7 0 1 3 ").ends_with("\nC 1 1 []\n"));
}

TEST_F(MatchServer, ARejoinGetsWhatItMissedAndTurnsBothFeedsBack) {
    start();
    say(ann, "B 0 []\nB 1 [a]\nB 2 [forgotten]");
    say(bob, "B 0 []\nB 1 [b]");
    read(ann);
    server.lose(bob, false, now_s);
    EXPECT_EQ(datagram(AWAY, "U 7 1 0 2 []"), "");
    EXPECT_EQ(wait(99, ann), "PEERDOWN\n");
    for (const auto& [name, line] : {std::pair{"eve", "REJOIN 7 1"}, {"bob", "REJOIN 8 1"}, {"bob", "REJOIN 7 2"}}) {
        const ClientId stranger = arrive(name, THIRD);
        EXPECT_TRUE(say(stranger, line).starts_with("ERR ") && closed.contains(stranger)) << line;
    }
    bob = arrive("bob", THIRD);
    EXPECT_EQ(say(bob, "REJOIN 7 1\nRESYNC 1"), "C 1 0 [a]\nC 1 1 [b]\nPEERUP\n");
    EXPECT_EQ(say(ann, "B 3 [stale]\nB 2 []"), "PEERUP\nACK 3 0\n");
    EXPECT_TRUE(say(bob, "B 2 []").starts_with("C 2 0 []\n"));
}

TEST_F(MatchServer, NobodyTakesASeatFromItsPlayer) {
    start();
    const auto claim = [&](const Host& from) { return say(arrive("bob", from), "REJOIN 7 1\nRESYNC 0"); };
    EXPECT_EQ(claim(THIRD), "ERR МЕСТО ЗАНЯТО\n");
    EXPECT_EQ(claim(AWAY), "PEERUP\n");
    EXPECT_TRUE(closed.contains(bob));
    EXPECT_EQ(play(6, {ann}), "PEERUP PEERDOWN ");
    EXPECT_EQ(claim(HOME), "ERR МЕСТО ЗАНЯТО\n"); // his opponent's
    EXPECT_EQ(claim(THIRD), "PEERUP\n");
}

TEST_F(MatchServer, AMatchBeginsAlthoughReadyWasLost) {
    pair();
    wait(6, ann); // so that Bob no longer holds his seat by talking
    for (const auto& [name, from] : {std::pair{"bob", THIRD}, {"bob", HOME}, {"eve", AWAY}}) {
        const ClientId stranger = arrive(name, from);
        EXPECT_TRUE(say(stranger, "REJOIN 7 1").starts_with("ERR ") && closed.contains(stranger)) << name;
    }
    const ClientId cut_off = bob;
    EXPECT_EQ(come_back("bob", bob, AWAY), "");
    EXPECT_TRUE(closed.contains(cut_off));
    EXPECT_EQ(come_back("ann", ann, HOME), "GO\nPEERUP\n");
    EXPECT_EQ(read(bob), "GO\nPEERUP\n"); // together, since his feed waits for the second
    say(bob, "B 0 [b]");
    EXPECT_TRUE(say(ann, "B 0 [a]").starts_with("C 0 0 [a]\nC 0 1 [b]\n"));
}

TEST_F(MatchServer, LeavingBeforeGoEndsTheMatchAtOnce) {
    pair();
    server.lose(bob, false, now_s);
    EXPECT_EQ(read(ann), "PEERLEFT\n");
    for (const auto& [name, client, from] : {std::tuple{"bob", &bob, AWAY}, {"ann", &ann, HOME}})
        EXPECT_TRUE(come_back(name, *client, from).starts_with("ERR ")) << name;
}

TEST_F(MatchServer, SilenceEndsAConnection) {
    const ClientId idler = arrive("idler", THIRD);
    wait(59, ann);
    EXPECT_FALSE(closed.contains(idler));
    wait(1, ann);
    EXPECT_TRUE(closed.contains(idler));
}

TEST_F(MatchServer, OnlyListsKeepASeatAndAllAbsencesCountTogether) {
    start();
    EXPECT_EQ(play(20, {ann, bob}), "");
    for (int k = 0; k < 5; ++k) {
        say(bob, "PING 0");
        EXPECT_EQ(play(1, {ann}), k < 4 ? "" : "PEERDOWN ");
    }
    wait(40, ann);
    EXPECT_TRUE(come_back("bob", bob, AWAY).ends_with("PEERUP\n"));
    next = 200;
    EXPECT_EQ(play(20, {ann, bob}), "PEERUP ");
    server.lose(bob, false, now_s);
    EXPECT_EQ(wait(54, ann), "PEERDOWN\n");
    EXPECT_EQ(wait(1, ann), "PEERLEFT\n");
    server.lose(ann, true, now_s);
    EXPECT_EQ(server.match_count(), 0u);
}

TEST_F(MatchServer, AFeedMayFallBackALittleButNotCrawl) {
    start();
    const auto play_at = [&](f64 pace) {
        for (const u64 end = next + 5000; next < end; ++next) {
            now_s += pace * BUCKET_S;
            for (const ClientId client : {ann, bob}) server.receive(client, fmt::format("B {} []\n", next), now_s);
            server.expire(now_s);
        }
    };
    play_at(1.01);
    EXPECT_TRUE(closed.empty());
    play_at(1.1);
    EXPECT_FALSE(closed.empty());
}

TEST_F(MatchServer, LongPausesCountHoweverTheListsCome) {
    start();
    u64 sent = 0;
    std::string heard;
    // Bob's lists are held up, all but a share of them, and then come all at once.
    const auto hold_up = [&](u64 buckets, f64 let_through) {
        const u64 first = next;
        for (u64 bucket = 1; bucket <= buckets; ++bucket) {
            heard += say(ann, fmt::format("B {} []", next++));
            now_s += BUCKET_S;
            const u64 last = bucket == buckets ? next : first + u64(f64(bucket) * let_through);
            for (; sent < last; ++sent) say(bob, fmt::format("B {} []", sent));
            server.expire(now_s);
        }
    };
    while (now_s < 600) {
        hold_up(9, 0);
        hold_up(60, 0.7);
    }
    EXPECT_EQ(heard.find("PEER"), heard.npos);
    while (now_s < 800 && heard.find("PEER") == heard.npos) hold_up(46, next % 4 < 2 ? 0 : 0.12);
    EXPECT_NE(heard.find("PEERLEFT\n"), heard.npos);
    EXPECT_NEAR(now_s, 750, 20);
}

TEST_F(MatchServer, ComingAndGoingAllTheTimeEndsSoon) {
    start();
    int times = 0;
    for (std::string news; news.find("PEERLEFT") == news.npos && times < 200; ++times) {
        come_back("bob", bob, AWAY);
        news = play(0.1, {ann, bob});
    }
    EXPECT_EQ(times, 100);
}

TEST_F(MatchServer, WhoBreaksABoundIsDropped) {
    start();
    const ClientId endless = arrive("endless", THIRD), deaf = arrive("deaf", THIRD);
    server.receive(endless, std::string(LONGEST_LINE + 1, 'x'), now_s);
    for (int k = 0; k < 20'000; ++k) server.receive(deaf, "PING 0\n", now_s);
    for (u64 bucket = 0; bucket < 1500; ++bucket) say(bob, fmt::format("B {} []", bucket));
    EXPECT_EQ(closed, (std::set{endless, deaf}));
    read(ann);
    say(bob, "B 1500 []");
    EXPECT_TRUE(closed.contains(bob));
    EXPECT_EQ(read(ann), "PEERLEFT\n");
}

TEST_F(MatchServer, AfterTooManyOrdersListsCountAsEmpty) {
    start();
    const std::string orders(60'000, 'x');
    for (u64 bucket = 0; bucket < 20; ++bucket) {
        say(ann, fmt::format("B {} {}", bucket, orders));
        EXPECT_EQ(say(bob, fmt::format("B {} []", bucket)).find(orders) != orders.npos, bucket < 17) << bucket;
    }
    EXPECT_TRUE(closed.empty());
}

TEST_F(MatchServer, OneHostHasFiftyConnectionsButThisMachineAnyNumber) {
    for (const auto& [host, most] :
         {std::pair{THIRD, 50u}, {Host{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 255, 255, 127, 0, 0, 1}, 200u}}) {
        ClientId last = 0;
        for (u32 k = 0; k < most; ++k) last = server.accept(host, now_s);
        wait(1, ann);
        EXPECT_TRUE(closed.empty());
        const ClientId one_more = server.accept(host, now_s);
        wait(1, ann);
        EXPECT_EQ(closed.contains(one_more), host == THIRD);
        server.lose(last, true, now_s);
        closed.clear();
    }
    server.accept(THIRD, now_s);
    wait(1, ann);
    EXPECT_TRUE(closed.empty());
}

TEST_F(MatchServer, FeedsMayGoOnAfterTheLongestMatch) {
    start();
    for (u64 bucket = 0; bucket < BUCKETS_OF_LONGEST_MATCH + 2000; ++bucket)
        for (const ClientId client : {ann, bob}) say(client, fmt::format("B {} []", bucket));
    EXPECT_TRUE(closed.empty());
}

} // namespace
} // namespace vantrel::net
