#pragma once

#include "net/connection.h"

#include <array>
#include <map>

// One player's end of a match. Each machine runs the whole world, and only orders travel: ten times a second the feed
// sends the player's as a bucket, the server hands both sides' lists to both, and the world may run only as far as the
// buckets that are complete. Our own orders too count only as they come back, so the server alone says what happened,
// and a lost connection can lose a click but never part the worlds.
namespace vantrel::net {

// Frames the player's orders by the match clock. Each bucket goes by TCP once, and by UDP until it is acknowledged.
class Feed {
public:
    Feed(u64 seed, u8 side) : seed_(seed), side_(side) {}

    // Leads the first bucket, however often that is sent.
    void begin_with(std::string order) { first_order_ = std::move(order); }
    void queue_order(std::string order) { pending_.push_back(std::move(order)); }
    void send_due(Connection& connection, u64 applied, f64 now_s);
    void acknowledge(const from_server::Ack& ack, f64 now_s);

    void start(f64 now_s) { zero_s_ = now_s; }
    void pause() { paused_ = true; }
    // The clock goes on from the start of this bucket. What was queued or unacknowledged is given up.
    void resume(u64 bucket, f64 now_s);

    u64 next_bucket() const { return next_bucket_; }
    // When bucket 0 began, or would have without the pauses.
    std::optional<f64> zero_s() const { return zero_s_; }

private:
    std::string take_list();
    void send_datagram(Connection& connection, u64 applied, f64 now_s);

    u64 seed_;
    u8 side_;
    std::optional<f64> zero_s_;
    bool paused_ = false;
    u64 next_bucket_ = 0;
    std::string first_order_;
    std::deque<std::string> pending_;
    std::deque<std::string> unconfirmed_; // the lists just before next_bucket_
    u64 acked_ = 0;
    bool tcp_only_ = false;
    f64 datagram_at_s_ = 0, nudged_at_s_ = 0;
    usize datagram_bytes_ = 0;
};

struct CompleteBucket {
    u64 number = 0;
    std::array<std::string, 2> lists;
};

enum class MatchPhase : u8 {
    Loading, // until GO
    Running,
    Restored, // running, and just back from one of the next two
    PeerDown,
    Reconnecting,
    Ended,
};

class Match {
public:
    Match(const from_server::Start& start, f64 now_s);

    void handle(const ServerMessage& message, Connection& connection, f64 now_s);
    // All that goes by the clock: the feed, pings, silence and new attempts to connect.
    void keep_time(Connection& connection, f64 now_s);

    // From the player and the world.
    void announce_ready(Connection& connection, f64 now_s);
    void begin_with(std::string order) { feed_.begin_with(std::move(order)); }
    void queue_order(std::string order) { feed_.queue_order(std::move(order)); }
    void retry_at_once(f64 now_s) { reconnect_at_s_ = now_s; }
    void decide(std::array<u32, 2> alive, f64 now_s);
    void call_off(std::string reason, f64 now_s);

    // For the world: after it has been given these, it may run to the horizon.
    std::vector<CompleteBucket> take_buckets();
    u64 horizon() const { return horizon_before(next_bucket_); }
    // When the clock began that the world follows, or would have without the pauses. A match that ends before GO begins
    // it then, so that the world runs on.
    std::optional<f64> clock_zero_s() const { return feed_.zero_s(); }
    std::optional<f64> ended_at_s() const { return ended_at_s_; }

    MatchPhase phase(f64 now_s) const;
    const std::string& status() const { return status_; } // the result, once there is one
    // The time that an answer takes, or has taken already.
    u32 ping_ms(f64 now_s) const;

    // Prints the NETDBG line, once a second.
    void print_debug(const Connection& connection, u64 tick, f64 now_s);

    const u64 seed;
    const u8 side;

private:
    void store(const from_server::Orders& orders);
    void go(f64 now_s);
    void measure_round_trip(f64 now_s);
    void lose_connection(Connection& connection, const std::string& reason, f64 now_s);
    void rejoin(Connection& connection);
    void lose_peer(f64 now_s);
    void resume(f64 now_s);
    void end(std::string result, f64 now_s);
    void ping(Connection& connection, f64 silent_s, f64 now_s);
    void reconnect(Connection& connection, f64 now_s);

    Feed feed_;
    std::map<u64, std::array<std::optional<std::string>, 2>> received_; // from next_bucket_ on
    u64 next_bucket_ = 0;                                               // the first that is not complete
    std::vector<CompleteBucket> complete_;

    std::string status_;
    std::optional<f64> ready_at_s_, started_at_s_, ended_at_s_;
    bool reconnecting_ = false, peer_down_ = false;
    std::optional<f64> stopped_at_s_, restored_at_s_;
    f64 lost_at_s_ = 0, reconnect_at_s_ = 0; // our own connection

    f64 ping_at_s_;
    std::optional<f64> ping_sent_s_, unanswered_since_s_;
    u32 rtt_ms_ = 0; // 0: not measured

    struct {
        f64 created_s = 0, message_at_s = 0;
        u64 second = 0;
        u32 acks = 0;
        std::string last_break = "-";
    } debug_;
};

std::string verdict_text(u32 mine, u32 theirs);

} // namespace vantrel::net
