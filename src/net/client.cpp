#include "net/client.h"

#include "base/log.h"

namespace vantrel::net {
namespace {

using namespace from_server;

constexpr f64 LOBBY_PING_EVERY_S = 20;
constexpr const char* WAITING_FOR_GUEST = "ИГРА СОЗДАНА: ЖДЁМ СОПЕРНИКА";

} // namespace

void Client::pass(f64 now_s) {
    connection.receive(now_s);
    while (auto message = connection.next_message())
        match ? match->handle(*message, connection, now_s) : handle_in_lobby(*message, now_s);
    if (match) match->keep_time(connection, now_s);
    if (is_in_lobby() && now_s - lobby.pinged_at_s >= LOBBY_PING_EVERY_S) {
        lobby.pinged_at_s = now_s;
        connection.send_line("PING 0");
    }
}

void Client::handle_in_lobby(ServerMessage& message, f64 now_s) {
    if (std::holds_alternative<Connected>(message)) {
        lobby = {.status = "ПОДКЛЮЧЕНО", .pinged_at_s = now_s};
        refresh();
    } else if (const auto* failure = std::get_if<Unreachable>(&message)) {
        lobby = {.status = "СЕРВЕР НЕДОСТУПЕН"};
        log::warn("qorv", "Сетевая игра: подключение не удалось: {}", failure->reason);
    } else if (const auto* lost = std::get_if<Disconnected>(&message)) {
        lobby = {.status = fmt::format("СОЕДИНЕНИЕ ПОТЕРЯНО: {}", lost->reason)};
    } else if (const auto* error = std::get_if<Error>(&message)) {
        lobby.status = fmt::format("ОШИБКА: {}", error->text);
    } else if (std::holds_alternative<Hosted>(message)) {
        lobby.hosting = true;
        lobby.status = WAITING_FOR_GUEST;
    } else if (auto* list = std::get_if<Games>(&message)) {
        lobby.games = std::move(list->games);
        if (lobby.hosting) return;
        lobby.status =
            lobby.games.empty() ? "НА СЕРВЕРЕ ПОКА НИКТО НЕ ЖДЁТ" : fmt::format("ОТКРЫТЫХ ИГР: {}", lobby.games.size());
    } else if (const auto* start = std::get_if<Start>(&message)) {
        lobby = {};
        match.emplace(*start, now_s);
    }
}

void Client::connect(std::string server, std::string nickname, f64 now_s) {
    if (match) return;
    lobby = {.status = "ПОДКЛЮЧЕНИЕ…"};
    connection.open(std::move(server), std::move(nickname), now_s);
}

void Client::refresh() {
    if (is_in_lobby()) connection.send_line("LIST");
}

void Client::host() {
    if (!is_in_lobby() || lobby.hosting) return;
    connection.send_line("HOST");
    lobby.hosting = true;
    lobby.status = WAITING_FOR_GUEST;
}

void Client::join(usize row) {
    if (!is_in_lobby() || row >= lobby.games.size()) return;
    connection.send_line(fmt::format("JOIN {}", lobby.games[row].id));
    lobby.status = fmt::format("ВХОДИМ В ИГРУ {}…", lobby.games[row].name);
}

void Client::leave() {
    connection.close();
    lobby = {};
    match.reset();
}

} // namespace vantrel::net
