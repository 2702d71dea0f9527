#pragma once

#include "net/protocol.h"

#include <deque>
#include <memory>

namespace vantrel::net {

// A stream and a datagram path to one server: sockets in the game, a simulated network in tests. No call waits.
class Wire {
public:
    struct Event {
        enum Kind { Opened, NotOpened, Bytes, Datagram, Ended, Broken };

        Kind kind;
        std::string text; // what came, or why it failed
    };

    virtual ~Wire() = default;

    // Both end what there was before; nothing more is heard of it.
    virtual void open(const std::string& server) = 0;
    virtual void close() = 0;

    // Errors are left for poll() to find.
    virtual void send(std::string_view bytes) = 0;
    virtual void send_datagram(std::string_view bytes) = 0;

    virtual std::vector<Event> poll() = 0;
};

std::unique_ptr<Wire> make_socket_wire();

// The game's end of a wire: lines out, messages in. Times are seconds on any steady clock.
class Connection {
public:
    explicit Connection(std::unique_ptr<Wire> wire) : wire_(std::move(wire)) {}

    // Connected or Unreachable will follow. HELLO is said for the caller.
    void open(std::string server, std::string nickname, f64 now_s);
    void reopen(f64 now_s);
    void close();

    bool is_open() const { return state_ == Open; }
    bool is_closed() const { return state_ == Closed; }
    f64 heard_at_s() const { return heard_at_s_; }
    usize last_datagram_bytes() const { return last_datagram_bytes_; } // that came in

    // Without a connection they do nothing.
    void send_line(std::string line);
    void send_datagram(std::string_view text);

    void receive(f64 now_s);
    // In the order of arrival. When Disconnected or Unreachable is taken, the connection is closed.
    std::optional<ServerMessage> next_message();

private:
    void take(const Wire::Event& event);
    void take_bytes(std::string_view bytes);
    void take_line(std::string_view line);

    std::unique_ptr<Wire> wire_;
    std::string server_, nickname_;
    enum { Closed, Opening, Open } state_ = Closed;
    f64 heard_at_s_ = 0; // or when it was opened
    usize last_datagram_bytes_ = 0;
    LineBuffer lines_;
    std::deque<ServerMessage> inbox_;
};

} // namespace vantrel::net
