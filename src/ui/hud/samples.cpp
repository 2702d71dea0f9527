#include "ui/hud/samples.h"

#include "base/scalar.h"
#include "ui/hud/style.h"

#include <fmt/core.h>

namespace vantrel::menu {
namespace {

using namespace palette;

constexpr InfoButton DEMOLISH{"СНЕСТИ", UiButton::Demolish, {1, 0.5f, 0.4f, 1}};

InfoRow consumption(const char* value) { return {"ПОТРЕБЛЕНИЕ", value, ENERGY, Pictogram::Energy}; }
InfoRow powered() { return {"ПИТАНИЕ", "ЗАПИТАНО", WORKING}; }

} // namespace

InfoPanel sample_workshop_panel() {
    return {.title = "Цех",
            .description = "Цех. Перерабатывает реголит в металл; носильщики возят сырьё и продукцию.",
            .accent = {1, 0.7f, 0.3f, 1},
            .sections = {{"ЭНЕРГЕТИКА", {consumption("150 ЕД/С"), powered()}},
                         {"ЦЕХ",
                          {{"СОСТОЯНИЕ", "ВКЛ", WORKING},
                           {"ПРОДУКТ", "МЕТАЛЛ", METAL, Pictogram::Metal},
                           {"НОСИЛЬЩИКИ", "3", {0.6f, 1, 0.8f, 1}, Pictogram::Robot}}}},
            .buttons = {{"ВЫКЛЮЧИТЬ ЦЕХ", UiButton::WorkshopToggle, {1, 0.6f, 0.4f, 1}},
                        {"ДОБАВИТЬ НОСИЛЬЩИКА", UiButton::WorkshopWorkerAdd, {0.5f, 0.8f, 1, 1}},
                        {"УБРАТЬ НОСИЛЬЩИКА", UiButton::WorkshopWorkerSub, {0.7f, 0.7f, 0.85f, 1}},
                        DEMOLISH}};
}

InfoPanel sample_electrolyzer_panel() {
    return {.title = "Электролизёр",
            .description = "Разлагает привезённую воду на водород и кислород.",
            .accent = {0.55f, 0.85f, 1, 1},
            .sections = {{"ЭНЕРГЕТИКА", {consumption("180 ЕД/С")}}},
            .gauges_title = "ЗАПАСЫ",
            .gauges = {{"ВОДА (ПРИВЕЗЛИ)", WATER, 210, 300},
                       {"ВОДОРОД", {0.6f, 0.9f, 1, 1}, 96, 300},
                       {"КИСЛОРОД", {0.7f, 1, 0.85f, 1}, 264, 300}},
            .buttons = {DEMOLISH}};
}

InfoPanel sample_factory_panel(const BuildingSpec& factory) {
    constexpr Rgba VIOLET{0.72f, 0.55f, 1, 1};
    const std::string pace = fmt::format("1 / {}С", saturate_cast<u32>(factory.vantrel_period));
    return {.title = "Фабрика вантрел",
            .description = "Строит вантрел из доставленного носильщиками металла.",
            .accent = VIOLET,
            .sections = {{"ЭНЕРГЕТИКА", {consumption("200 ЕД/С"), powered()}},
                         {"ПРОИЗВОДИТ", {{"ВАНТРЕЛА", pace, VIOLET, Pictogram::Robot}}},
                         {"СНАБЖЕНИЕ",
                          {{"ДОСТАВЛЕНО", "37 МЕТАЛЛА", METAL, Pictogram::Metal},
                           {"В ОЧЕРЕДИ", "2 ЖДЕТ", ENERGY, Pictogram::Robot}}}},
            .steppers = {{"ПРОИЗВОДСТВО ВАНТРЕЛ", "2", VIOLET, UiButton::OrderVantrelSub, UiButton::OrderVantrel}},
            .buttons = {{"ТОЧКА СПАВНА", UiButton::FactoryRallySet, {0.8f, 0.5f, 1, 1}},
                        {"УБРАТЬ ТОЧКУ", UiButton::FactoryRallyClear, {1, 0.6f, 0.5f, 1}},
                        DEMOLISH}};
}

GameOverlayView sample_overlay(const Canvas& canvas) {
    GameOverlayView view{{"ИГРОК", 340, 100, 150, 25, 40, 7}, {"ПРОТИВНИК", 220, 60, 90, 0, -5, 3}};
    view.follow = Follow::Unavailable;
    view.anything_selected = view.can_demolish = true;
    view.marks.ring = {{canvas.width / 2, canvas.height / 2}, 0.05f * canvas.shorter_side, {0.45f, 0.9f, 1, 1}};
    return view;
}

} // namespace vantrel::menu
