#include "net/protocol.h"

#include "base/text.h"

#include <algorithm>
#include <fmt/core.h>

namespace vantrel::net {
namespace {

constexpr usize LISTS_IN_A_DATAGRAM_BYTES = 1000;

// Takes the text up to the first separator off the front, and the separator with it.
std::string_view cut(std::string_view& text, char separator = ' ') {
    const std::string_view front = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(front.size() + 1, text.size()));
    return front;
}

// The same where any run of white space separates.
std::string_view cut_token(std::string_view& text) {
    text = text::trim(text);
    const std::string_view token = text.substr(0, text.find_first_of(" \t\r"));
    text.remove_prefix(token.size());
    return token;
}

std::optional<u8> parse_side(std::string_view text) {
    const auto side = text::parse<u8>(text);
    return side <= 1 ? side : std::nullopt;
}

from_server::Games parse_games(std::string_view rest) {
    from_server::Games list;
    for (std::string_view token; !(token = cut_token(rest)).empty();) {
        if (token.find(':') == token.npos) continue;
        const auto id = text::parse<u64>(cut(token, ':'));
        if (id) std::ranges::replace(list.games.emplace_back(OpenGame{*id, std::string(token)}).name, '_', ' ');
    }
    return list;
}

} // namespace

std::optional<ServerMessage> parse_server_line(std::string_view line) {
    using namespace from_server;
    const std::string_view word = cut(line);
    if (word == "C") {
        const auto bucket = text::parse<u64>(cut(line));
        const auto side = text::parse<u8>(cut(line));
        if (bucket && side) return Orders{std::string(line.empty() ? NO_ORDERS : line), *bucket, *side};
    } else if (word == "ACK") {
        if (const auto next = text::parse<u64>(cut_token(line)))
            return Ack{*next, text::parse<i64>(cut_token(line)).value_or(0)};
    } else if (word == "START") {
        const auto seed = text::parse<u64>(cut_token(line));
        const auto side = parse_side(cut_token(line));
        if (seed && side) return Start{*seed, *side};
    }
    if (word == "HOSTED" && text::parse<u64>(text::trim(line))) return Hosted{};
    if (word == "GAMES") return parse_games(line);
    if (word == "GO") return Go{};
    if (word == "PONG") return Pong{};
    if (word == "PEERLEFT") return PeerLeft{};
    if (word == "PEERDOWN") return PeerDown{};
    if (word == "PEERUP") return PeerUp{};
    if (word == "ERR") return Error{std::string(line)};
    return std::nullopt;
}

std::optional<ClientMessage> parse_client_line(std::string_view line) {
    using namespace from_client;
    const std::string_view word = cut(line);
    if (word == "HELLO") return Hello{line};
    if (word == "LIST") return List{};
    if (word == "HOST") return Host{};
    if (word == "READY") return Ready{};
    if (word == "PING") return Ping{};

    const auto number = text::parse<u64>(cut(line));
    if (!number) return std::nullopt;
    if (word == "B") return Bucket{*number, line.empty() ? NO_ORDERS : line};
    if (word == "JOIN") return Join{*number};
    if (word == "RESYNC") return Resync{*number};
    if (const auto side = text::parse<u8>(line); side && word == "REJOIN") return Rejoin{*number, *side};
    return std::nullopt;
}

std::string to_text(const FeedDatagram& datagram) {
    std::string lists;
    for (const std::string_view list : datagram.lists) {
        const std::string_view separator = lists.empty() ? "" : "|";
        if (lists.size() + separator.size() + list.size() > LISTS_IN_A_DATAGRAM_BYTES) break;
        lists.append(separator).append(list);
    }
    return fmt::format("U {} {} {} {} {}", datagram.seed, datagram.side, datagram.applied, datagram.first, lists);
}

std::optional<FeedDatagram> parse_feed_datagram(std::string_view text) {
    // A line feed inside a list would reach the opponent as a line of the server's.
    if (cut(text) != "U" || text.find('\n') != text.npos) return std::nullopt;
    const auto seed = text::parse<u64>(cut(text));
    const auto side = parse_side(cut(text));
    const auto applied = text::parse<u64>(cut(text));
    const auto first = text::parse<u64>(cut(text));
    if (!seed || !side || !applied || !first) return std::nullopt;
    FeedDatagram datagram{*seed, *side, *applied, *first};
    if (!text.empty()) datagram.lists = text::split(text, '|');
    return datagram;
}

void LineBuffer::append(std::string_view bytes) {
    bytes_.erase(0, taken_).append(bytes);
    taken_ = 0;
}

std::optional<std::string_view> LineBuffer::next_line() {
    const std::string_view rest = std::string_view(bytes_).substr(taken_, LONGEST_LINE + 1);
    const usize length = rest.find('\n');
    if (length == rest.npos) return std::nullopt;
    taken_ += length + 1;
    return text::trim(rest.substr(0, length));
}

std::optional<Address> parse_address(std::string_view text) {
    const usize colon = text.rfind(':');
    if (colon == text.npos) return std::nullopt;
    const auto port = text::parse<u16>(text.substr(colon + 1));
    std::string_view host = text.substr(0, colon);
    if (host.starts_with('[') && host.ends_with(']')) host = host.substr(1, host.size() - 2);
    return port && !host.empty() ? std::optional(Address{std::string(host), *port}) : std::nullopt;
}

} // namespace vantrel::net
