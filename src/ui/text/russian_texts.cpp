#include "ui/text/tables.h"

namespace vantrel::i18n {
namespace {

// clang-format off
constexpr Row RUSSIAN[] = {
    {"AI COMMANDER VS AI COMMANDER", "КОМАНДИР ИИ ПРОТИВ КОМАНДИРА ИИ"},
    {"ATMOSPHERIC COMPRESSOR", "АТМОСФЕРНЫЙ КОМПРЕССОР"}, {"AUDIO", "ЗВУК"}, {"AUTOLANDING", "АВТОПОСАДКА"},
    {"AUTOPILOT", "АВТОПИЛОТ"}, {"AWAITING ORDERS", "ЖДУ КОМАНДЫ"}, {"BACK", "НАЗАД"}, {"BUILDING", "СТРОЮ"},
    {"BY URL", "ПО ССЫЛКЕ"}, {"CALCULATING ROUTE", "РАСЧЁТ ПУТИ"}, {"CANCEL", "ОТМЕНА"},
    {"CARBON DIOXIDE", "УГЛЕКИСЛЫЙ ГАЗ"}, {"CLOSE", "ЗАКРЫТЬ"}, {"COMMAND CENTER", "КОМАНДНЫЙ ЦЕНТР"},
    {"CONSTRUCTION", "ПОСТРОЙКА"}, {"CONSUMPTION", "ПОТРЕБЛЕНИЕ"}, {"CONTINUE", "ПРОДОЛЖИТЬ"},
    {"CONTROLS", "УПРАВЛЕНИЕ"}, {"CREATE GAME", "СОЗДАТЬ ИГРУ"}, {"DEMOLISH", "СНЕСТИ"}, {"DEPOSIT", "ЗАЛЕЖЬ"},
    {"DOWN", "НИЗ"}, {"ENERGY", "ЭНЕРГИЯ"}, {"ENGINE", "ДВИГАТЕЛЬ"}, {"ENVIRONMENT", "ОБСТАНОВКА"}, {"EXIT", "ВЫЙТИ"},
    {"EXIT TO MAIN MENU", "ВЫЙТИ В ГЛАВНОЕ МЕНЮ"}, {"EXIT [ESC]", "ВЫЙТИ ESC"}, {"EXPORT", "ЭКСПОРТ"},
    {"EXTRACTOR", "ЭКСТРАКТОР"}, {"FLIGHT", "ПОЛЁТ"}, {"FREE", "БЕСПЛАТНО"}, {"FUEL", "ТОПЛИВО"},
    {"FUEL PLANT", "ТОПЛИВНЫЙ ЗАВОД"}, {"GUARDING", "ОХРАНЯЮ"}, {"HEADQUARTERS", "ШТАБ"}, {"HEIGHT", "ВЫСОТА"},
    {"HOPPER", "ХОППЕР"}, {"HORIZON ON", "ГОРИЗОНТ ВКЛ"}, {"HYDROGEN", "ВОДОРОД"}, {"IMPORT FILE", "ИМПОРТ ФАЙЛ"},
    {"LANDING PAD", "ПОСАДОЧНЫЙ ПАД"}, {"LANDING [L]", "ПОСАДКА L"}, {"LANGUAGE", "ЯЗЫК"}, {"LEFT", "ЛЕВ"},
    {"LOAD GAME", "ЗАГРУЗИТЬ ИГРУ"}, {"LOW FUEL", "МАЛО ТОПЛИВА"}, {"MAIN MENU", "В ГЛАВНОЕ МЕНЮ"},
    {"MANUAL CONTROL", "РУЧНОЕ УПРАВЛЕНИЕ"}, {"METAL", "МЕТАЛЛ"}, {"METHANE", "МЕТАН"}, {"MODES", "РЕЖИМЫ"},
    {"NAV ZONE", "НАВ-ЗОНА"}, {"NETWORK GAME", "СЕТЕВАЯ ИГРА"}, {"NO", "НЕТ"}, {"NO POWER", "НЕТ ЭНЕРГИИ"},
    {"NOSE", "НОС"}, {"NUCLEAR REACTOR", "ЯДЕРНЫЙ РЕАКТОР"}, {"OBJECT VIEWER", "ОСМОТР ОБЪЕКТОВ"}, {"OPEN", "ОТКРЫТЬ"},
    {"OPENAI MODEL VS AI COMMANDER", "OPENAI-МОДЕЛЬ ПРОТИВ КОМАНДИРА ИИ"},
    {"OPENAI VS OPENAI - AI BENCH", "OPENAI ПРОТИВ OPENAI - БЕНЧ ИИ"}, {"OPPONENT", "ПРОТИВНИК"},
    {"OXYGEN", "КИСЛОРОД"}, {"PAGE", "СТР"}, {"PARAMETERS", "ПАРАМЕТРЫ"}, {"PASTE", "ВСТАВИТЬ"},
    {"PASTE FROM CLIPBOARD", "ВСТАВИТЬ ИЗ БУФЕРА"}, {"PATH BLOCKED", "ПУТЬ ПЕРЕКРЫТ"}, {"PLAY", "ИГРАТЬ"},
    {"PLAYER", "ИГРОК"}, {"PLAYER VS OPENAI MODEL", "ИГРОК ПРОТИВ OPENAI-МОДЕЛИ"}, {"PORTS", "ПОРТЫ"},
    {"POWER", "ПИТАНИЕ"}, {"POWERED", "ЗАПИТАНО"}, {"PRODUCES", "ПРОИЗВОДИТ"}, {"PRODUCTION", "ПРОИЗВОДСТВО"},
    {"RCS DOWN", "RCS ВНИЗ"}, {"RCS HOLDS", "RCS ДЕРЖИТ"}, {"RCS UP", "RCS ВВЕРХ"}, {"REAR", "КОРМА"},
    {"REFRESH LIST", "ОБНОВИТЬ СПИСОК"}, {"REGOLITH", "РЕГОЛИТ"}, {"RIGHT", "ПРАВ"},
    {"SABATIER REACTOR", "РЕАКТОР САБАТЬЕ"}, {"SAVE GAME", "СОХРАНИТЬ ИГРУ"}, {"SCREEN", "ЭКРАН"},
    {"SETTINGS", "НАСТРОЙКИ"}, {"SHAPES", "ФОРМЫ"}, {"START", "НАЧАТЬ"}, {"START GAME", "НАЧАТЬ ИГРУ"},
    {"STOCK", "ЗАПАСЫ"}, {"STORAGE", "ХРАНИЛИЩЕ"}, {"TOWING HOPPER", "БУКСИРУЮ ХОППЕР"},
    {"VANTREL FACTORY", "ФАБРИКА ВАНТРЕЛ"}, {"VIEW CAMERAS", "КАМЕРЫ ОБЗОРА"}, {"WAIT", "ЖДАТЬ"},
    {"WAITING FOR OPPONENT", "ОЖИДАНИЕ СОПЕРНИКА"}, {"WAREHOUSE", "СКЛАД"}, {"WATER", "ВОДА"},
    {"WATER ELECTROLYZER", "ЭЛЕКТРОЛИЗЁР ВОДЫ"}, {"WORKSHOP", "ЦЕХ"}, {"YES", "ДА"},
    // Why the system refuses a file
    {"DEVICE OR RESOURCE BUSY", "ФАЙЛ ЗАНЯТ ДРУГОЙ ПРОГРАММОЙ"}, {"FILE EXISTS", "ТАКОЙ ФАЙЛ УЖЕ ЕСТЬ"},
    {"FILE NAME TOO LONG", "СЛИШКОМ ДЛИННОЕ ИМЯ ФАЙЛА"}, {"INPUT/OUTPUT ERROR", "СБОЙ ДИСКА"},
    {"IS A DIRECTORY", "ЭТО ПАПКА"}, {"NO SPACE LEFT ON DEVICE", "НА ДИСКЕ НЕТ МЕСТА"},
    {"NO SUCH FILE OR DIRECTORY", "НЕТ ТАКОГО ФАЙЛА ИЛИ ПАПКИ"}, {"NOT A DIRECTORY", "ЭТО НЕ ПАПКА"},
    {"PERMISSION DENIED", "НЕТ ДОСТУПА"}, {"READ-ONLY FILE SYSTEM", "ДИСК ТОЛЬКО ДЛЯ ЧТЕНИЯ"},
};

constexpr Row COMMON[] = {
    {"ВАНТРЕЛА", "VANTREL"}, // 0
    {"СТРАТЕГИЯ В РЕАЛЬНОМ ВРЕМЕНИ НА ПОВЕРХНОСТИ МАРСА. ВЫ НАЧИНАЕТЕ С ОДНОЙ МАШИНЫ, ДОБЫВАЕТЕ СЫРЬЁ, СТРОИТЕ "
     "ПРОИЗВОДСТВО, ВЫПУСКАЕТЕ НОВЫХ ВАНТРЕЛ И РАЗВОРАЧИВАЕТЕ КОЛОНИЮ ПО ВСЕЙ ПЛАНЕТЕ. ГОРЫ, КРАТЕРЫ И КАНЬОНЫ ПОД "
     "НОГАМИ - НЕ ВЫДУМКА: РЕЛЬЕФ СНЯТ ЗОНДАМИ И ВОСПРОИЗВЕДЁН ОДИН К ОДНОМУ.",
     "A REAL-TIME STRATEGY GAME ON THE SURFACE OF MARS. YOU BEGIN WITH ONE MACHINE, MINE RAW MATERIALS, BUILD "
     "PRODUCTION, MANUFACTURE NEW VANTRELS AND EXPAND ACROSS THE WHOLE PLANET. THE MOUNTAINS, CRATERS AND CANYONS "
     "UNDER YOUR FEET ARE NOT INVENTED - THE TERRAIN WAS MAPPED BY PROBES AND REBUILT ONE TO ONE."}, // 1
    {"НАСТОЯЩИЙ РЕЛЬЕФ МАРСА 1:1", "REAL MARS TERRAIN AT 1:1 SCALE"}, // 2
    {"ДО ТЫСЯЧИ ВАНТРЕЛ В БОЮ", "UP TO A THOUSAND VANTRELS IN BATTLE"}, // 3
    {"СЕТЕВАЯ ИГРА, ВИД ОТ ПЕРВОГО ЛИЦА", "NETWORK PLAY, FIRST-PERSON VIEW"}, // 4
    {"АВТО", "AUTO"}, // 5
    {"РУССКИЙ", "RUSSIAN"}, // 6
    {"АНГЛИЙСКИЙ", "ENGLISH"}, // 7
    {"ЯЗЫК", "LANGUAGE"}, // 8
    {"СИСТЕМНЫЙ ЯЗЫК", "SYSTEM LANGUAGE"}, // 9
    {"НАСТРОЙКИ", "SETTINGS"}, // 10
    {"ЭКРАН", "SCREEN"}, // 11
    {"ЗВУК", "AUDIO"}, // 12
    {"УПРАВЛЕНИЕ", "CONTROLS"}, // 13
    {"НАЗАД", "BACK"}, // 14
    {"ЗАКРЫТЬ", "CLOSE"}, // 15
    {"ОТМЕНА", "CANCEL"}, // 16
    {"ДА", "YES"}, // 17
    {"НЕТ", "NO"}, // 18
    {"ИГРАТЬ", "PLAY"}, // 19
    {"ВЫЙТИ", "EXIT"}, // 20
    {"ПРОДОЛЖИТЬ", "CONTINUE"}, // 21
    {"СОХРАНИТЬ ИГРУ", "SAVE GAME"}, // 22
    {"ЗАГРУЗИТЬ ИГРУ", "LOAD GAME"}, // 23
    {"СЕТЕВАЯ ИГРА", "NETWORK GAME"}, // 24
    {"РЕЖИМЫ", "MODES"}, // 25
    {"ОСМОТР ОБЪЕКТОВ", "OBJECT VIEWER"}, // 26
    {"В ГЛАВНОЕ МЕНЮ", "MAIN MENU"}, // 27
    {"ПОЛИТИКА КОНФИДЕНЦИАЛЬНОСТИ", "PRIVACY POLICY"}, // 28
    {"ПОДДЕРЖКА", "SUPPORT"}, // 29
    {"ОТКРЫТЬ", "OPEN"}, // 30
    {"СКОПИРОВАТЬ АДРЕС", "COPY ADDRESS"}, // 31
    {"СТРОИТЬ", "BUILD"}, // 32
    {"СНЕСТИ", "DEMOLISH"}, // 33
    {"ОГОНЬ", "FIRE"}, // 34
    {"ТОПЛИВО", "FUEL"}, // 35
    {"ВОДА", "WATER"}, // 36
    {"МЕТАЛЛ", "METAL"}, // 37
    {"РЕГОЛИТ", "REGOLITH"}, // 38
    {"ЭНЕРГИЯ", "ENERGY"}, // 39
    {"ШТАБ", "HEADQUARTERS"}, // 40
    {"ЦЕХ", "WORKSHOP"}, // 41
    {"СКЛАД", "WAREHOUSE"}, // 42
    {"ЭКСТРАКТОР", "EXTRACTOR"}, // 43
    {"ФАБРИКА ВАНТРЕЛ", "VANTREL FACTORY"}, // 44
    {"ПОСАДОЧНЫЙ ПАД", "LANDING PAD"}, // 45
    {"ТОПЛИВНЫЙ ЗАВОД", "FUEL PLANT"}, // 46
    {"ЗАЛЕЖЬ", "DEPOSIT"}, // 47
    {"ЖДУ КОМАНДЫ", "AWAITING ORDERS"}, // 48
    {"РАСЧЁТ ПУТИ", "CALCULATING ROUTE"}, // 49
    {"ПУТЬ ПЕРЕКРЫТ", "PATH BLOCKED"}, // 50
    {"СТРОЙКА", "CONSTRUCTION"}, // 51
    {"СТРОЮ", "BUILDING"}, // 52
    {"АТАКУЮ", "ATTACKING"}, // 53
    {"РУЧНОЕ УПРАВЛЕНИЕ", "MANUAL CONTROL"}, // 54
    {"ОХРАНЯЮ", "GUARDING"}, // 55
    {"БУКСИРУЮ ХОППЕР", "TOWING HOPPER"}, // 56
};
// clang-format on

} // namespace

constinit const std::span<const Row> RUSSIAN_TEXTS = RUSSIAN;
constinit const std::span<const Row> COMMON_TEXTS = COMMON;

} // namespace vantrel::i18n
