#pragma once

#include "net/protocol.h"

#include <functional>
#include <map>
#include <unordered_map>

namespace vantrel::net {

using ClientId = u64;            // never used twice
using Host = std::array<u8, 16>; // an IPv4 address mapped to IPv6, or the /64 network that one customer is given

// Where the server's words go. Neither call may call back into the server.
class Outlet {
public:
    // Gives how many bytes now wait for this client.
    virtual usize send(ClientId client, std::string_view bytes) = 0;
    // After one last try to send what waits.
    virtual void close(ClientId client) = 0;

protected:
    ~Outlet() = default;
};

// The rules of the match server, without sockets or clock. It pairs players, relays their buckets and keeps them for
// whoever comes back; it knows nothing of the game. Whatever a client can make it hold is bounded.
class Server {
public:
    // A match's seed is all that proves a player's right to a seat, so seeds must not be guessable.
    Server(Outlet& outlet, std::function<u64()> draw_seed);

    ClientId accept(const Host& host, f64 now_s);
    void receive(ClientId client, std::string_view bytes, f64 now_s);
    // The connection has ended; cleanly, if the client itself closed it.
    void lose(ClientId client, bool cleanly, f64 now_s);
    // Gives the answer, which is empty when there is none, and valid until the next call.
    std::string_view receive_datagram(const Host& host, std::string_view text, f64 now_s);
    // Once a second or so: ends what has been silent or away for too long.
    void expire(f64 now_s);

    usize match_count() const { return matches_.size(); }

private:
    struct Match;

    struct Peer {
        ClientId id = 0;
        Host host{};
        f64 heard_at_s = 0; // over TCP: datagrams alone cannot carry a match
        LineBuffer lines;
        std::string nickname; // empty until HELLO
        std::optional<u64> open_game;
        Match* match = nullptr;
        u8 side = 0;
        bool doomed = false;   // to be dropped when the present call ends
        bool forfeits = false; // and his seat with him
    };

    struct Seat {
        enum State : u8 { Loading, Ready, Playing, Away, Rejoining, Left };

        std::string_view list_of(u64 bucket) const;

        State state = Loading;
        bool came_back = false; // before GO
        Peer* peer = nullptr;   // none when Away or Left
        Host host{};            // the last one
        std::string nickname;
        f64 deadline_s = 0; // for Loading, Away and Rejoining
        f64 due_s = 0;      // when the next list was due by the clock that began with GO
        f64 awaited_s = 0;  // since when the opponent has waited for the next list
        f64 absent_s = 0;   // in all absences before the present one, and in long pauses between lists

        u64 wanted = 0;                   // the lists of all buckets before it are here
        std::map<u64, std::string> lists; // those that hold any orders
        usize list_bytes = 0;
        std::optional<f64> zero_s; // when its bucket 0 would have arrived, going by the latest ones
    };

    struct Match {
        u64 complete() const;
        bool is_over() const;
        // Whether the other side can only go on with this one's lists.
        bool waits_for(u8 side) const;

        u64 seed = 0;
        bool started = false;
        std::array<Seat, 2> seats;
    };

    void handle(Peer& peer, const from_client::Hello& hello);
    void handle(Peer& peer, const from_client::List&);
    void handle(Peer& peer, const from_client::Host&);
    void handle(Peer& peer, const from_client::Join& join);
    void handle(Peer& peer, const from_client::Ready&);
    void handle(Peer& peer, const from_client::Ping&);
    void handle(Peer& peer, const from_client::Rejoin& rejoin);
    void handle(Peer& peer, const from_client::Resync& resync);
    void handle(Peer& peer, const from_client::Bucket& bucket);

    void start_match(Peer& host, Peer& guest);
    void count_ready(Match& match, u8 side);
    bool take_list(Match& match, u8 side, u64 bucket, std::string_view list);
    void count_pause(Match& match, u8 side);
    void write_bucket(std::string& text, const Match& match, u64 bucket) const;
    void write_ack(std::string& text, const Match& match, u8 side) const;

    void send(Peer* peer, std::string_view text);
    void refuse(Peer& peer, std::string_view reason);
    void doom(Peer& peer);
    void forfeit(Match& match, u8 side);
    void drop_doomed();
    void drop(Peer& peer, f64 grace_s);
    void close_game(Peer& peer);
    void begin_absence(Match& match, u8 side, f64 grace_s);
    void give_up_seat(Match& match, u8 side);

    Outlet& outlet_;
    std::function<u64()> draw_seed_;
    f64 now_s_ = 0; // of the present call
    ClientId last_client_ = 0;
    u64 last_game_ = 0;
    std::unordered_map<ClientId, Peer> peers_;
    std::map<Host, usize> peers_of_host_;
    std::map<u64, Peer*> open_games_;
    std::unordered_map<u64, Match> matches_; // by seed
    std::vector<ClientId> doomed_;
    std::string text_, answer_; // kept for their room
};

} // namespace vantrel::net
