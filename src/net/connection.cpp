#include "net/connection.h"

#include "base/text.h"

namespace vantrel::net {
namespace {

using namespace from_server;

constexpr f64 CONNECT_TIMEOUT_S = 5;

std::string with_broken_letters_replaced(std::string_view bytes) {
    std::string repaired;
    while (!bytes.empty()) {
        usize length = 1;
        while (length <= 4 && !text::is_utf8(bytes.substr(0, length))) ++length;
        repaired += length <= 4 ? bytes.substr(0, length) : "\uFFFD";
        bytes.remove_prefix(length <= 4 ? length : 1);
    }
    return repaired;
}

} // namespace

void Connection::open(std::string server, std::string nickname, f64 now_s) {
    server_ = std::move(server);
    nickname_ = std::move(nickname);
    reopen(now_s);
}

void Connection::reopen(f64 now_s) {
    close();
    state_ = Opening;
    heard_at_s_ = now_s;
    wire_->open(server_);
}

void Connection::close() {
    wire_->close();
    state_ = Closed;
    lines_ = {};
    inbox_.clear();
}

void Connection::send_line(std::string line) {
    if (is_open()) wire_->send(line += '\n');
}

void Connection::send_datagram(std::string_view text) {
    if (is_open()) wire_->send_datagram(text);
}

void Connection::receive(f64 now_s) {
    for (const Wire::Event& event : wire_->poll()) {
        heard_at_s_ = now_s;
        take(event);
    }
    if (state_ == Opening && now_s - heard_at_s_ >= CONNECT_TIMEOUT_S)
        inbox_.push_back(Unreachable{"сервер не ответил за 5 с"});
}

std::optional<ServerMessage> Connection::next_message() {
    if (inbox_.empty()) return std::nullopt;
    std::optional<ServerMessage> message = std::move(inbox_.front());
    inbox_.pop_front();
    if (std::holds_alternative<Disconnected>(*message) || std::holds_alternative<Unreachable>(*message)) close();
    return message;
}

void Connection::take(const Wire::Event& event) {
    switch (event.kind) {
    case Wire::Event::Opened:
        state_ = Open;
        send_line("HELLO " + nickname_);
        return inbox_.push_back(Connected{});
    case Wire::Event::NotOpened: return inbox_.push_back(Unreachable{event.text});
    case Wire::Event::Bytes: return take_bytes(event.text);
    case Wire::Event::Datagram:
        last_datagram_bytes_ = event.text.size();
        if (text::is_utf8(event.text))
            for (const std::string_view line : text::split(event.text, '\n')) take_line(text::trim(line));
        return;
    // What is left without its line feed was cut short. Taken for a line, half a list would part the two worlds.
    case Wire::Event::Ended: return inbox_.push_back(Disconnected{"сервер закрыл соединение (EOF)"});
    case Wire::Event::Broken: return inbox_.push_back(Disconnected{event.text});
    }
}

void Connection::take_bytes(std::string_view bytes) {
    lines_.append(bytes);
    while (const auto line = lines_.next_line())
        text::is_utf8(*line) ? take_line(*line) : take_line(with_broken_letters_replaced(*line));
    if (lines_.overflowed()) inbox_.push_back(Disconnected{"строка длиннее лимита"});
}

void Connection::take_line(std::string_view line) {
    if (auto message = parse_server_line(line)) inbox_.push_back(std::move(*message));
}

} // namespace vantrel::net
