#include "screen_walk.h"
#include "ui/network_screens.h"

namespace vantrel::menu {
namespace {

test::Screen lobby(const char* name, const LobbyView& view) {
    return {name, [view](Canvas& canvas) { draw(canvas, view); }};
}

const std::string LONG_NAME(300, 'w'), LONG_ERROR = "ОШИБКА: " + LONG_NAME;

const test::Screens NETWORK{
    lobby("lobby-servers", {.status = "ВЫБЕРИ СЕРВЕР"}),
    lobby("lobby-lost", {.status = "СОЕДИНЕНИЕ ПОТЕРЯНО: сервер закрыл соединение (EOF)"}),
    lobby("lobby-world", {.world_loaded = true, .status = "СНАЧАЛА ВЫЙДИ В ГЛАВНОЕ МЕНЮ (МИР ЕЩЁ ЗАГРУЖЕН)"}),
    lobby("lobby-waiting", {.connected = true, .waiting = true, .status = "ИГРА СОЗДАНА: ЖДЁМ СОПЕРНИКА"}),
    lobby("lobby-games",
          {.connected = true,
           .status = "ОТКРЫТЫХ ИГР: 6",
           .games = {{1, "ann"}, {2, "player-3f2a"}, {13, "big bob"}, {14, "x"}, {205, "eve"}, {206, "y"}}}),
    lobby("lobby-long", {.connected = true, .status = LONG_ERROR, .games = {{UINT64_MAX, LONG_NAME}}}),
    lobby("lobby-refused", {.connected = true, .status = "ОШИБКА: ЭТОЙ ИГРЫ УЖЕ НЕТ"}),
    {"connection-lost", [](Canvas& canvas) { draw(canvas, ConnectionLostView{"ВОССТАНАВЛИВАЕМ СВЯЗЬ…"}); },
     test::Backdrop::Ground}};

} // namespace
} // namespace vantrel::menu
