#include "scenarios/shot/stand_checks.h"

#include "app/app.h"
#include "app/commands/drain.h"
#include "app/commands/queries.h"
#include "app/stand/stand.h"
#include "base/env.h"
#include "base/log.h"
#include "bus/command.h"
#include "ui/viewer_panel.h"

#include <fmt/ranges.h>
#include <nlohmann/json.hpp>

namespace vantrel::shot {
namespace {

using nlohmann::json;
using enum UiButton::Code;

json ask_shapes(App& app, f32 build) {
    const std::string key(key_of(app.stand->open->exhibit.subject));
    return json::parse(answer_query(app, query::ViewerShapes{.kind = key, .build = build}).json);
}

std::optional<f64> viewer_radius_param(const json& reply) {
    for (const json& param : reply.value("params", json::array()))
        if (param["key"] == "radius") return param["value"].get<f64>();
    return std::nullopt;
}

struct PanelCheck {
    // The second drain carries out what the press has pushed.
    void press(UiButton button) {
        app.bus.push(cmd::UiPress{button}, {CommandOrigin::Pc});
        drain_bus(app);
        drain_bus(app);
    }

    void expect(bool holds, std::string_view label) {
        if (!holds) failures.push_back(fmt::format("\"{}\"", label));
    }

    App& app;
    const ViewerState& state = *app.stand->open;
    std::vector<std::string> failures;
};

void check_editor(PanelCheck& check, BuildingKind kind) {
    const ViewerState& state = check.state;
    const auto radius_and_size = [&] {
        return std::pair(objects::spec(*objects::current_specs(), kind).radius, state.exhibit.length_m());
    };
    const bool was_shown = state.editor_shown;
    check.press(ViewerParams);
    fmt::print("  КНОПКА ПАРАМЕТРЫ: панель {}\n", state.editor_shown ? "раскрыта" : "закрыта");
    check.expect(state.editor_shown != was_shown, "ПАРАМЕТРЫ");
    if (was_shown) check.press(ViewerParams); // the numbers below are on it

    const auto [radius, size] = radius_and_size();
    for (int i = 0; i < 6; ++i) check.press({ViewerParamInc, 0});
    const auto [grown_radius, grown_size] = radius_and_size();
    const std::optional<f64> seen = viewer_radius_param(ask_shapes(check.app, 1));
    fmt::print("  НАБЛЮДЕНИЕ ВИДИТ РАДИУС: {}\n", seen ? fmt::format("{:.1f} М", *seen) : "нет");
    check.expect(seen && std::abs(*seen - grown_radius) <= 0.001, "НАБЛЮДЕНИЕ РАСХОДИТСЯ С ПАНЕЛЬЮ");
    fmt::print("  ШЕСТЬ НАЖАТИЙ «+» РАДИУС: {:.1f} → {:.1f} М   ГАБАРИТ {:.1f} → {:.1f} М\n", radius, grown_radius,
               size, grown_size);
    check.expect(grown_radius > radius, "РАДИУС+");
    check.expect(std::abs(grown_size - size) >= 0.05f, "ГАБАРИТ НЕ ПОШЁЛ ЗА ЧИСЛОМ");

    check.press({ViewerParamsTab, 1});
    fmt::print("  ВКЛАДКА РАЗДЕЛА: {}\n", state.tab);
    check.expect(state.tab == 1, "ВКЛАДКА РАБОТА");

    check.press({ViewerParamsTab, 0});
    check.press(ViewerParamsReset);
    const auto [last_radius, last_size] = radius_and_size();
    fmt::print("  СБРОС: радиус {:.1f} М   габарит {:.1f} М\n", last_radius, last_size);
    check.expect(std::abs(last_radius - radius) <= 0.001 && std::abs(last_size - size) <= 0.05f, "СБРОС");
}

} // namespace

bool check_stand_query(App& app) {
    if (!app.stand->open) {
        log::print("VIEWERQ_RESULT FAIL: осмотр не открыт");
        return false;
    }
    const Phases& phases = app.stand->open->view.phases;
    const json shapes = ask_shapes(app, phases[BUILD]).value("/body/shapes"_json_pointer, json::array());
    std::array<f64, 3> half{};
    for (const json& shape : shapes)
        for (usize axis = 0; axis < half.size(); ++axis)
            half[axis] = max(half[axis], std::abs(f64(shape["center"][axis])) + std::abs(f64(shape["half"][axis])));
    log::print(
        "VIEWERQ: {} · форм {} · ПОЛУгабарит по ответу {:.2f} x {:.2f} x {:.2f} м              (в полную величину "
        "{:.1f} x {:.1f} x {:.1f}) · фазы створки {:.2f} рампа {:.2f}              опоры {:.2f} стройка {:.2f}",
        key_of(app.stand->open->exhibit.subject), shapes.size(), half[0], half[1], half[2], 2 * half[0], 2 * half[1],
        2 * half[2], phases[DOORS], phases[RAMP], phases[LEGS], phases[BUILD]);
    log::print("{}", shapes.empty() ? "VIEWERQ_RESULT FAIL: наблюдение не отдало ни одной формы" : "VIEWERQ_RESULT OK");
    return !shapes.empty();
}

bool check_stand_panel(App& app) {
    if (!app.stand->open) return true;
    PanelCheck check{app};
    const ViewerState& state = check.state;
    if (const auto kind = kind_of(state.exhibit.subject)) check_editor(check, *kind);

    for (usize layer = 0; layer < state.view.layers.size(); ++layer) {
        const auto word = [&] { return std::string_view(state.view.layers[layer] ? "вкл" : "выкл"); };
        const std::string_view before = word(), label = menu::VIEWER_LAYER_LABELS[layer];
        check.press(UiButton::Code(ViewerLayerShapes + layer));
        fmt::print("  КНОПКА {}: было {} → стало {}\n", label, before, word());
        check.expect(word() != before, label);
    }

    const ViewerSubject before = state.exhibit.subject;
    check.press(ViewerNext);
    fmt::print("  КНОПКА «ВПЕРЁД»: {} → {}\n", key_of(before), key_of(state.exhibit.subject));
    check.expect(state.exhibit.subject != before, "ВПЕРЁД");

    if (check.failures.empty())
        fmt::print("VIEWERUI_RESULT: OK — все органы панели отвечают\n");
    else
        fmt::print("VIEWERUI_RESULT: НЕ ОТВЕЧАЮТ [{}]\n", fmt::join(check.failures, ", "));
    return check.failures.empty();
}

void open_and_check_stand(App& app) {
    apply_stand_switches(app);
    if (env::is_set("QORV_VIEWERQ") && !check_stand_query(app)) app.exit_status = EXIT_FAILURE;
    if (env::is_set("QORV_VIEWERUI") && !check_stand_panel(app)) app.exit_status = EXIT_FAILURE;
}

} // namespace vantrel::shot
