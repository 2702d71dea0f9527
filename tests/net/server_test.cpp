#include "base/log.h"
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

TEST_F(MatchServer, ALiveSeatIsTakenOnlyFromItsOwnHost) {
    start();
    EXPECT_TRUE(say(arrive("bob", HOME), "REJOIN 7 1\nRESYNC 0").starts_with("ERR "));
    EXPECT_EQ(say(arrive("bob", AWAY), "REJOIN 7 1\nRESYNC 0"), "PEERUP\n");
    EXPECT_TRUE(closed.contains(bob));
    EXPECT_EQ(wait(5, ann), "PEERUP\n");
    EXPECT_EQ(say(arrive("bob", THIRD), "REJOIN 7 1\nRESYNC 0"), "PEERUP\n");
}

TEST_F(MatchServer, LeavingBeforeGoEndsTheMatchAtOnce) {
    pair();
    server.lose(bob, false, now_s);
    EXPECT_EQ(read(ann), "PEERLEFT\n");
}

TEST_F(MatchServer, SilenceEndsAConnectionAndThenItsSeat) {
    start();
    const ClientId idler = arrive("idler", THIRD);
    EXPECT_EQ(wait(15, ann), "PEERDOWN\n");
    wait(44, ann);
    EXPECT_FALSE(closed.contains(idler));
    EXPECT_EQ(wait(55, ann), "");
    EXPECT_TRUE(closed.contains(idler));
    EXPECT_EQ(wait(1, ann), "PEERLEFT\n");
    server.lose(ann, true, now_s);
    EXPECT_EQ(server.match_count(), 0u);
}

TEST_F(MatchServer, WhoBreaksABoundIsDropped) {
    start();
    const ClientId endless = arrive("endless", THIRD), deaf = arrive("deaf", THIRD);
    server.receive(endless, std::string(LONGEST_LINE + 1, 'x'), now_s);
    for (int k = 0; k < 20'000; ++k) server.receive(deaf, "PING 0\n", now_s);
    for (u64 bucket = 0; bucket < 1500; ++bucket) say(ann, fmt::format("B {} []", bucket));
    EXPECT_EQ(closed, (std::set{endless, deaf}));
    say(ann, "B 1500 []");
    EXPECT_TRUE(closed.contains(ann));
    for (u64 bucket = 0; bucket < 100; ++bucket) say(bob, fmt::format("B {} {}", bucket, std::string(60'000, 'x')));
    EXPECT_TRUE(closed.contains(bob));
}

TEST_F(MatchServer, FeedsMayGoOnAfterTheLongestMatch) {
    start();
    for (u64 bucket = 0; bucket < BUCKETS_OF_LONGEST_MATCH + 2000; ++bucket)
        for (const ClientId client : {ann, bob}) say(client, fmt::format("B {} []", bucket));
    EXPECT_TRUE(closed.empty());
}

} // namespace
} // namespace vantrel::net
