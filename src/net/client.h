#pragma once

#include "net/lockstep.h"

namespace vantrel::net {

struct Lobby {
    std::string status;
    std::vector<OpenGame> games; // as the server last listed them
    bool hosting = false;
    f64 pinged_at_s = 0;
};

// All that the game has of the network: a connection, and at its near end first the lobby and, from START on, a match.
struct Client {
    explicit Client(std::unique_ptr<Wire> wire) : connection(std::move(wire)) {}

    // Takes in what has come and sends what is due. A match wants it every few hundredths of a second.
    void pass(f64 now_s);

    // The lobby's buttons. In a match they do nothing.
    void connect(std::string server, std::string nickname, f64 now_s);
    void refresh();
    void host();
    void join(usize row);

    // Leaves the lobby or the match.
    void leave();

    Connection connection;
    Lobby lobby;
    std::optional<Match> match;

private:
    bool is_in_lobby() const { return connection.is_open() && !match; }
    void handle_in_lobby(ServerMessage& message, f64 now_s);
};

} // namespace vantrel::net
