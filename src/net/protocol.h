#pragma once

#include "base/types.h"

#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// What the game and the match server say to each other: text lines over TCP, and datagrams that repeat the urgent ones.
// The lists of orders inside them are only carried here; bus/match_orders writes and reads them.
namespace vantrel::net {

inline constexpr u16 DEFAULT_PORT = 5599;
inline constexpr usize LONGEST_LINE = 65'535; // without its line feed
inline constexpr usize LONGEST_DATAGRAM = 2048;
inline constexpr std::string_view NO_ORDERS = "[]";
inline constexpr std::string_view NO_SUCH_MATCH = "МАТЧ НЕ НАЙДЕН"; // the error that makes coming back hopeless

// A bucket holds the orders of three ticks. They act six ticks after it has ended, which is their time to travel.
inline constexpr f64 BUCKET_S = 0.1;
inline constexpr u64 BUCKETS_OF_LONGEST_MATCH = 12'000;
constexpr u64 acting_tick(u64 bucket) { return 3 * bucket + 9; }
// How far a world may run that has the orders of all buckets before this one.
constexpr u64 horizon_before(u64 bucket) { return acting_tick(bucket) - 1; }

struct OpenGame {
    u64 id = 0;
    std::string name;

    bool operator==(const OpenGame&) const = default;
};

// clang-format off
namespace from_server {
struct Hosted {};
struct Games { std::vector<OpenGame> games; };
struct Start { u64 seed; u8 side; };
struct Orders { std::string orders; u64 bucket; u8 side; };
struct Go {};
struct Pong {};
struct Ack { u64 next; i64 lead; };
struct PeerLeft {};
struct PeerDown {};
struct PeerUp {};
struct Error { std::string text; };
// No line says these; the connection does.
struct Disconnected { std::string reason; };
struct Connected {};
struct Unreachable { std::string reason; };

using Message = std::variant<Hosted, Games, Start, Orders, Go, Pong, Ack, PeerLeft, PeerDown, PeerUp, Error,
                             Disconnected, Connected, Unreachable>;
} // namespace from_server

// The texts point into the line.
namespace from_client {
struct Hello { std::string_view nickname; };
struct List {};
struct Host {};
struct Join { u64 id; };
struct Ready {};
struct Ping {};
struct Rejoin { u64 seed; u8 side; };
struct Resync { u64 bucket; };
struct Bucket { u64 bucket; std::string_view orders; };

using Message = std::variant<Hello, List, Host, Join, Ready, Ping, Rejoin, Resync, Bucket>;
} // namespace from_client
// clang-format on

using ServerMessage = from_server::Message;
using ClientMessage = from_client::Message;

// Both take a trimmed line, and give none for anything that they do not understand.
std::optional<ServerMessage> parse_server_line(std::string_view line);
std::optional<ClientMessage> parse_client_line(std::string_view line);

// The lists that the server has not acknowledged yet, for the buckets from `first` on.
struct FeedDatagram {
    u64 seed = 0;
    u8 side = 0;
    u64 applied = 0; // the first bucket that the sender still needs
    u64 first = 0;
    std::vector<std::string_view> lists;
};

// With as many whole lists as fit.
std::string to_text(const FeedDatagram& datagram);
std::optional<FeedDatagram> parse_feed_datagram(std::string_view text);

// Cuts a stream of bytes into lines.
class LineBuffer {
public:
    void append(std::string_view bytes);
    // Trimmed, and valid until the next append.
    std::optional<std::string_view> next_line();
    // Once there is no next line: the one that is coming is too long already.
    bool overflowed() const { return bytes_.size() - taken_ > LONGEST_LINE; }

private:
    std::string bytes_;
    usize taken_ = 0;
};

struct Address {
    std::string host; // "[::1]:5599" gives it without the brackets
    u16 port = 0;
};

std::optional<Address> parse_address(std::string_view text);

} // namespace vantrel::net
