// Notices, verdicts, errors and every other text that english_texts.cpp lacks. A key may be written in either case.
// In a key, {} stands for a value that is translated in its turn and {=} for one that stays as it is, such as a name
// or a path. The English text takes the values in the same order, each at a {}.
#include "ui/text/tables.h"

namespace vantrel::i18n {
namespace {

// clang-format off
constexpr Row ROWS[] = {
    // Errors: what failed, then why. Those that are written in English may name a path.
    {"{}: {}", "{}: {}"},
    {"cannot {=}", "CANNOT {}"},
    {"СЕТЬ: {}", "NETWORK: {}"},
    {"МИР НЕ СОЗДАН: {}", "THE WORLD COULD NOT BE CREATED: {}"},
    {"не удалось запустить поток симуляции", "THE SIMULATION THREAD DID NOT START"},
    {"в ключе есть управляющий символ", "THE KEY HOLDS A CONTROL CHARACTER"},
    {"адрес заблокирован: нужен HTTPS или локальный HTTP", "ADDRESS BLOCKED: HTTPS OR LOCAL HTTP IS REQUIRED"},
    {"слишком много перенаправлений", "TOO MANY REDIRECTS"},

    // Verdicts
    {"ПОБЕДА", "VICTORY"},
    {"ПОРАЖЕНИЕ", "DEFEAT"},
    {"НИЧЬЯ", "DRAW"},
    {"ПОБЕДА: ВСЕ ВАНТРЕЛЫ СОПЕРНИКА УНИЧТОЖЕНЫ", "VICTORY: ALL ENEMY VANTRELS ARE DESTROYED"},
    {"ПОРАЖЕНИЕ: ТВОИ ВАНТРЕЛЫ УНИЧТОЖЕНЫ", "DEFEAT: YOUR VANTRELS ARE DESTROYED"},
    {"НИЧЬЯ: ОБЕ АРМИИ УНИЧТОЖЕНЫ", "DRAW: BOTH ARMIES ARE DESTROYED"},
    {"ПОБЕДА ПО ВРЕМЕНИ: {} ПРОТИВ {}", "VICTORY ON TIME: {} TO {}"},
    {"ПОРАЖЕНИЕ ПО ВРЕМЕНИ: {} ПРОТИВ {}", "DEFEAT ON TIME: {} TO {}"},
    {"НИЧЬЯ ПО ВРЕМЕНИ: {} ПРОТИВ {}", "DRAW ON TIME: {} TO {}"},
    {"СОПЕРНИК ВЫШЕЛ — ПОБЕДА", "THE OPPONENT HAS LEFT - VICTORY"},

    // Menus and settings
    {"АВТО: ЯЗЫК СИСТЕМЫ ({=}) ИЛИ АНГЛИЙСКИЙ, ЕСЛИ ОН НЕ РУССКИЙ", "AUTO: SYSTEM LANGUAGE ({}) OR ENGLISH IF IT IS NOT RUSSIAN"},
    {"АВТО: ЯЗЫК СИСТЕМЫ {=}, ИНАЧЕ АНГЛИЙСКИЙ", "AUTO: SYSTEM LANGUAGE {}, OTHERWISE ENGLISH"},
    {"АДРЕС ОТКЛОНЁН", "ADDRESS REFUSED"},
    {"БРАУЗЕР НЕ ОТКРЫЛСЯ - АДРЕС ВЫШЕ МОЖНО ПЕРЕПИСАТЬ", "THE BROWSER DID NOT OPEN - COPY THE ADDRESS ABOVE BY HAND"},
    {"БУФЕР ОБМЕНА НЕДОСТУПЕН", "THE CLIPBOARD IS UNAVAILABLE"},
    {"БУФЕР ПУСТ ИЛИ НЕДОСТУПЕН", "THE CLIPBOARD IS EMPTY OR UNAVAILABLE"},
    {"РАЗРЕШЕНИЕ СЦЕНЫ: {} %", "SCENE RESOLUTION: {} %"},
    {"УПРОЩЁННЫЙ", "SIMPLE"},
    {"ПАПКА ПАКА", "PACK FOLDER"},
    {"ДОСТУП К ФАЙЛАМ", "FILE ACCESS"},
    {"ДОСТУП РАЗРЕШЁН", "ACCESS ALLOWED"},
    {"ЛЕВАЯ КНОПКА - ВЫДЕЛИТЬ, ПРОТЯЖКА - ДВИГАТЬ КАРТУ", "LEFT BUTTON - SELECT, DRAG - MOVE THE MAP"},
    {"ПРОТЯЖКА ПРАВОЙ - РАМКА ОТРЯДА, КОЛЕСО - ЗУМ", "RIGHT DRAG - SELECT A SQUAD, WHEEL - ZOOM"},

    // Saves
    {"НАСТРОЙКИ НЕ ЗАПИСАНЫ: ОНИ ДЕЙСТВУЮТ ДО ВЫХОДА ИЗ ИГРЫ", "SETTINGS NOT WRITTEN: THEY LAST UNTIL YOU QUIT"},
    {"СКАЧИВАЮ ФАЙЛ…", "DOWNLOADING THE FILE…"},
    {"СОХРАНЕНИЯ: {=}", "SAVED GAMES: {}"},
    {"СОХРАНЕНО: {=}", "SAVED: {}"},
    {"ИМЯ: {=}", "NAME: {}"},
    {"ИГРА СОХРАНЕНА В СЛОТ {}", "GAME SAVED IN SLOT {}"},
    {"ИГРА СОХРАНЕНА В СЛОТ {} — ПАПКА VANTREL", "GAME SAVED IN SLOT {} - VANTREL FOLDER"},
    {"СОХРАНЕНИЕ НЕ УДАЛОСЬ: {}", "SAVING FAILED: {}"},
    {"АВТОСОХРАНЕНИЕ: СЛОТ {}", "AUTOSAVE: SLOT {}"},
    {"АВТОСОХРАНЕНИЕ", "AUTOSAVE"},
    {"СЛОТ {} ПУСТ ИЛИ ПОВРЕЖДЁН", "SLOT {} IS EMPTY OR DAMAGED"},
    {"ВСЕ 10 СЛОТОВ ЗАНЯТЫ — ОСВОБОДИ ОДИН", "ALL 10 SLOTS ARE TAKEN - FREE ONE"},
    {"ЭКСПОРТ: {} ФАЙЛ(ОВ) → {=}", "EXPORTED: {} FILE(S) → {}"},
    {"ЭКСПОРТ НЕ УДАЛСЯ: {}", "EXPORT FAILED: {}"},
    {"ИМПОРТ: «{=}» → СЛОТ {}", "IMPORTED: «{}» → SLOT {}"},
    {"ЗАГРУЖЕНО: «{=}» → СЛОТ {}", "DOWNLOADED: «{}» → SLOT {}"},
    {"ИМПОРТ НЕ УДАЛСЯ: {}", "IMPORT FAILED: {}"},
    {"ССЫЛКА НЕ ОТКРЫЛАСЬ: {}", "THE LINK DID NOT OPEN: {}"},
    {"ФАЙЛ НЕ ЧИТАЕТСЯ", "THE FILE CANNOT BE READ"},
    {"ГДЕ ИСКАТЬ?", "WHERE TO LOOK?"},
    {"ЗДЕСЬ НЕТ НИ ПАПОК, НИ СОХРАНЕНИЙ", "NO FOLDERS OR SAVED GAMES HERE"},
    {"нет каталога сохранений", "THERE IS NO FOLDER FOR SAVED GAMES"},
    {"нет каталога для экспорта", "THERE IS NO FOLDER TO EXPORT TO"},
    {"нет сохранений для экспорта", "THERE ARE NO SAVED GAMES TO EXPORT"},
    {"файл повреждён или чужой версии", "THE FILE IS DAMAGED OR FROM ANOTHER VERSION"},
    {"файл повреждён или от другой версии игры", "THE FILE IS DAMAGED OR FROM ANOTHER VERSION OF THE GAME"},
    {"файл слишком большой (> 64 МБ)", "THE FILE IS TOO LARGE (> 64 MB)"},
    {"разрешены HTTPS-ссылки; HTTP — только localhost/127.0.0.1/[::1]",
     "LINKS MUST BE HTTPS; HTTP ONLY FOR LOCALHOST/127.0.0.1/[::1]"},
    {"сохранение не читается обратно, прежний файл оставлен", "THE SAVE CANNOT BE READ BACK, SO THE OLD FILE IS KEPT"},

    // The game from above
    {"СЕТЕВОЙ ПРОТИВНИК", "NETWORK OPPONENT"},
    {"ИИ-КОМАНДИР {}", "AI COMMANDER {}"},
    {"НАВЕДИ НА ПОВЕРХНОСТЬ", "POINT AT THE GROUND"},
    {"ТЕРРИТОРИЯ ЗАНЯТА ПРОТИВНИКОМ", "THE OPPONENT HOLDS THIS GROUND"},
    {"НЕ ХВАТАЕТ РЕСУРСОВ: НУЖНО {}М/{}Р - ЕСТЬ {}М/{}Р", "NOT ENOUGH RESOURCES: NEED {}M/{}R - HAVE {}M/{}R"},
    {"СТРОЙКА ОТКЛОНЕНА: {}", "CANNOT BUILD: {}"},
    {"НЕТ СВОЕГО ЗДАНИЯ В 30 М", "NO BUILDING OF YOURS WITHIN 30 M"},
    {"СИСТЕМА РАЗЖАЛА ЗАСТРЯВШИХ ВАНТРЕЛ: {}", "STUCK VANTRELS FREED: {}"},
    {"УКАЖИ ТОЧКУ СПАВНА КЛИКОМ ПО ЗЕМЛЕ (ПКМ - ОТМЕНА)", "CLICK THE GROUND TO SET THE SPAWN POINT (RMB - CANCEL)"},
    {"УКАЖИ ТОЧКУ ПЕРЕЛЕТА ХОППЕРА", "PICK THE HOPPER'S DESTINATION"},
    {"ХОППЕР: СТАРТ", "HOPPER: LIFTOFF"},
    {"СКРИНШОТ: {=}", "SCREENSHOT: {}"},
    {"СМОТРИМ: {}", "WATCHING: {}"},
    {"РАБОТА ВАНТРЕЛ", "VANTRELS AT WORK"},
    {"ОБЩИЙ ПЛАН", "OVERVIEW"},
    {"ДАННЫЕ", "STATS"},
    {"СТАТУСЫ", "STATUS"},
    {"ШКАЛЫ", "BARS"},
    {"СЛЕДИТЬ", "FOLLOW"},
    {"ВЕСТИ", "DRIVE"},
    {"СНЯТЬ", "CLEAR"},
    {"ДОЛГОТА", "LONGITUDE"},
    {"ШИРОТА", "LATITUDE"},
    {"ПОБЕДА: {}", "VICTORY: {}"},
    {"ХОППЕР УЖЕ В ПОЛЁТЕ", "THE HOPPER IS ALREADY FLYING"},
    {"ХОППЕР ВЗЛЕТАЕТ ТОЛЬКО С ПАДА", "THE HOPPER TAKES OFF ONLY FROM A PAD"},
    {"СЛИШКОМ БЛИЗКО: ХОППЕР ЛЕТАЕТ ОТ 1 КМ", "TOO CLOSE: THE SHORTEST HOP IS 1 KM"},
    {"СЛИШКОМ ДАЛЕКО: ТОПЛИВА ХВАТИТ НА {=} КМ", "TOO FAR: THE FUEL LASTS FOR {} KM"},
    {"ТИК {=}  СИМ {=} ТИК/С  ШАГ {=} МАКС {=} СНИМ {=} МС", "TICK {}  SIM {} TICK/S  STEP {} MAX {} SNAPSHOT {} MS"},
    {"РОЛИ {=} ЯКОРЬ {=} ДВИЖ {=} РАЗД {=} ИИ {=} ПРОЧ {=} МС", "ROLES {} ANCHOR {} MOVE {} SEP {} AI {} OTHER {} MS"},
    {"МАРШ {=} ЛОС {=}К АВОЙД {=}К КЛАМП {=}К СОСЕД {=}К СВОП {=} НАЗАД {=}", "MARCH {} LOS {}K AVOID {}K CLAMP {}K NEIGHBOR {}K SWAP {} BACK {}"},
    {"ЮНИТОВ {=}  ВЫДЕЛЕНО {=}", "UNITS {}  SELECTED {}"},
    {"ДОБЫЧА {=}  ЦЕХ {=}  ОЧЕРЕДЬ {=}", "MINING {}  WORKSHOP {}  QUEUE {}"},
    {"ЮНИТ {=} {} ПРИКАЗ {=} ЦЕЛЬ {=}М", "UNIT {} {} ORDER {} TARGET {}M"},

    // Panels of the selection
    {"ПРОИЗВОДСТВО ВАНТРЕЛ", "VANTREL PRODUCTION"},
    {"ТОЧКА СПАВНА", "SPAWN POINT"},
    {"НА МЕСТЕ", "ON SITE"},
    {"ОЖИДАЕТСЯ", "EXPECTED"},
    {"ГОТОВНОСТЬ, %", "PROGRESS, %"},
    {"БАЛАНС СЕТИ", "GRID BALANCE"},
    {"НЕТ ЗАКАЗА", "NO ORDERS"},
    {"ЖДЁТ МЕТАЛЛ", "NEEDS METAL"},
    {"СБОРКА", "ASSEMBLY"},
    {"ПИЛОТИРУЕТСЯ", "PILOTED"},
    {"РАЗБИТ", "WRECKED"},
    {"ДАЛЬНОСТЬ", "RANGE"},
    {"ПКМ ПО ЗЕМЛЕ", "RIGHT-CLICK"},
    {"К ПОГРУЗКЕ", "TO BOARD"},
    {"ОБВЕДИ РАМКОЙ", "BOX-SELECT"},
    {"БАКИ ХОППЕРА", "HOPPER TANKS"},
    {"МЕТАНОЛОКС, КГ", "METHALOX, KG"},
    {"ЗАПАСЫ, КГ", "STOCK, KG"},
    {"ГРУЗ", "CARGO"},

    // First person and cockpit
    {"БАК ПУСТ - КАБИНА НЕДОСТУПНА", "THE TANK IS EMPTY - NO COCKPIT"},
    {"КРЕН ВЛЕВО", "ROLL LEFT"},
    {"КРЕН ВПРАВО", "ROLL RIGHT"},
    {"КМ", "KM"},
    {"T - автогоризонт     ESC - выход/посадка", "T - AUTO TRIM     ESC - EXIT/LAND"},
    {"ВЫСОТА ДЕРЖИТСЯ САМА", "ALTITUDE HOLDS ITSELF"},

    // Language models
    {"СТР {=} ИЗ {=} МОДЕЛЕЙ{}", "PAGE {} OF {} MODELS{}"},
    {"БЕНЧ: МОДЕЛЬ СТОРОНЫ {} ИЗ 2", "BENCH: MODEL FOR SIDE {} OF 2"},
    {"КЛЮЧ: {=}", "KEY: {}"},
    {"ПОИСК: {=}", "SEARCH: {}"},
    {"КЛЮЧ ВСТАВЛЕН", "KEY PASTED"},
    {"URL ВСТАВЛЕН", "URL PASTED"},
    {"ОШИБКА КАТАЛОГА: {}", "CATALOG ERROR: {}"},
    {"ОТВЕТ НЕ JSON: {=}", "THE REPLY IS NOT JSON: {}"},
    {"HTTP {=} - ПРОВЕРЬ КЛЮЧ", "HTTP {} - CHECK THE KEY"},
    {"HTTP {=} - ЛИМИТ ЗАПРОСОВ, ПОВТОРИ", "HTTP {} - RATE LIMIT, TRY AGAIN"},
    {"каталог пуст", "THE CATALOG IS EMPTY"},
    {"ответ больше 16 МиБ", "THE REPLY IS LARGER THAN 16 MIB"},
    {"адрес модели должен быть HTTPS; HTTP разрешён только для localhost",
     "THE MODEL'S ADDRESS MUST BE HTTPS; HTTP ONLY FOR LOCALHOST"},

    // Network matches
    {"ИГРА СОЗДАНА: ЖДЁМ СОПЕРНИКА", "GAME CREATED: WAITING FOR AN OPPONENT"},
    {"ОТКРЫТЫХ ИГР: {}", "OPEN GAMES: {}"},
    {"ИГРА {}: {=} — ИГРАТЬ", "GAME {}: {} - PLAY"},
    {"ВХОДИМ В ИГРУ {=}", "JOINING GAME {}"},
    {"СНАЧАЛА ВЫЙДИ В ГЛАВНОЕ МЕНЮ (МИР ЕЩЁ ЗАГРУЖЕН)", "EXIT TO THE MAIN MENU FIRST (A WORLD IS STILL LOADED)"},
    {"МИР УЖЕ ЗАГРУЖЕН: ВЫЙДИ В ГЛАВНОЕ МЕНЮ И ЗАЙДИ В СЕТЕВУЮ",
     "A WORLD IS LOADED: EXIT TO THE MAIN MENU, THEN OPEN NETWORK GAME"},
    {"ЖДЁМ ЗАГРУЗКУ СОПЕРНИКА…", "WAITING FOR THE OPPONENT TO LOAD…"},
    {"У СОПЕРНИКА ПРОПАЛА СВЯЗЬ, ПОДОЖДИТЕ…", "THE OPPONENT LOST THE CONNECTION, PLEASE WAIT…"},
    {"ВОССТАНАВЛИВАЕМ СВЯЗЬ…", "RECONNECTING…"},
    {"нет ответа сервера {} с", "NO REPLY FROM THE SERVER FOR {} S"},
    {"сервер не ответил за {} с", "THE SERVER DID NOT REPLY WITHIN {} S"},
    {"сервер закрыл соединение (EOF)", "THE SERVER CLOSED THE CONNECTION"},
    {"строка длиннее лимита", "A LINE IS TOO LONG"},
    {"адрес не разрешился", "THE ADDRESS WAS NOT FOUND"},
    {"таймаут чтения", "READING TIMED OUT"},
    {"ошибка чтения сокета", "SOCKET READ ERROR"},
    {"НЕДОПУСТИМОЕ ИМЯ", "THIS NAME IS NOT ALLOWED"},
    {"ЭТОЙ ИГРЫ УЖЕ НЕТ", "THAT GAME IS GONE"},
    {"ЭТО ТВОЯ ИГРА", "THAT IS YOUR OWN GAME"},
    {"МАТЧ НЕ НАЙДЕН", "MATCH NOT FOUND"},
    {"МЕСТО ЗАНЯТО", "THE SEAT IS TAKEN"},

    // The science pack
    {"ИГРА СОХРАНЕНА С ПАКОМ КАРТ, НО ЕГО НЕТ: РЕЛЬЕФ И ЗАЛЕЖИ БУДУТ ДРУГИМИ", "THIS GAME WAS SAVED WITH A MAP PACK THAT IS MISSING: GROUND AND DEPOSITS WILL DIFFER"},
    {"ПАК ОТКРЫТ: {=}", "PACK OPENED: {}"},

    // The stand
    {"С", "S"},
    {"/С", "/S"},

};
// clang-format on

} // namespace

constinit const std::span<const Row> MESSAGES = ROWS;

} // namespace vantrel::i18n
