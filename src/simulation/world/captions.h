#pragma once

#include "vocabulary/codes.h"

#include <string_view>

namespace vantrel {

struct Caption {
    std::string_view russian;
    std::string_view english;
};

inline constexpr Caption ACTIVITY_CAPTIONS[ACTIVITY_COUNT] = {
    {"", ""},
    {"ИДЕТ РАСЧЕТ ТРАЕКТОРИИ", "CALCULATING ROUTE"},
    {"ЖДУ РЕГОЛИТ", "WAITING FOR REGOLITH"},
    {"ЦЕХ ПОЛОН", "WORKSHOP FULL"},
    {"СКЛАД ПОЛОН", "WAREHOUSE FULL"},
    {"ИДУ К СТРОЙКЕ", "GOING TO BUILD"},
    {"СТРОЮ", "BUILDING"},
    {"ИДУ К ЗАЛЕЖИ", "GOING TO DEPOSIT"},
    {"КОПАЮ", "DIGGING"},
    {"НЕСУ НА СКЛАД", "CARRYING TO WAREHOUSE"},
    {"НЕСУ РЕГОЛИТ", "CARRYING REGOLITH"},
    {"НЕСУ МЕТАЛЛ", "CARRYING METAL"},
    {"ИДУ ЗА ГРУЗОМ", "FETCHING CARGO"},
    {"В ОЧЕРЕДИ", "IN QUEUE"},
    {"РАЗВЕДКА", "SCOUTING"},
    {"ПУТЬ ПЕРЕКРЫТ", "PATH BLOCKED"},
    {"СТОЮ В ОЧЕРЕДИ НА ЗАГРУЗКУ", "QUEUE FOR LOADING"},
    {"СТОЮ В ОЧЕРЕДИ НА РАЗГРУЗКУ", "QUEUE FOR UNLOADING"},
    {"ЗАГРУЖАЮСЬ", "LOADING"},
    {"РАЗГРУЖАЮСЬ", "UNLOADING"},
    {"ЖДУ КОМАНДЫ", "AWAITING ORDERS"},
    {"ВЫПОЛНЯЮ ПРИКАЗ", "EXECUTING ORDER"},
    {"АТАКУЮ", "ATTACKING"},
    {"РУЧНОЕ УПРАВЛЕНИЕ", "MANUAL CONTROL"},
    {"ОХРАНЯЮ", "GUARDING"},
    {"БУКСИРУЮ ХОППЕР", "TOWING HOPPER"},
    {"НЕСУ ТОПЛИВО", "CARRYING FUEL"},
    {"ЖДУ ТОПЛИВО", "WAITING FOR FUEL"},
    {"ВЫХОЖУ ИЗ ЗАЖИМА", "BREAKING FREE"},
    {"РЕЗЕРВ", "RESERVE"},
};

constexpr Caption caption_of(Activity activity) {
    return ACTIVITY_CAPTIONS[static_cast<u8>(activity) < ACTIVITY_COUNT ? static_cast<u8>(activity) : 0];
}

} // namespace vantrel
