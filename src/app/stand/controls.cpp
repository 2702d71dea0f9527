// The stand's panel, and what its buttons, the keys, the mouse and the fingers put on the bus.
#include "app/app.h"
#include "app/input/clicks.h"
#include "app/stand/stand.h"
#include "app/world/world.h"
#include "base/log.h"
#include "bus/command.h"
#include "ui/viewer_panel.h"

#include <algorithm>

namespace vantrel {
namespace {

using enum UiButton::Code;

constexpr CommandOrigin PC{CommandOrigin::Pc}, TOUCH{CommandOrigin::Mobile};
constexpr const char* FIRST_SUBJECT = "mainbase";
constexpr const char* PHASE_WORDS[] = {"doors", "ramp", "legs", "build"};
constexpr const char* LAYER_WORDS[] = {"формы", "габарит", "порты", "нав", "обстановка"};
constexpr Vec2 DEGREES_PER_PIXEL{0.35f, -0.25f}, DEGREES_PER_SWIPE{180, 120};
constexpr f32 ZOOM_PER_LINE = 0.12f, PHASE_STEP = 0.1f;

Vec2 ndc_of(const App& app, Vec2 pixel) {
    return to_ndc(pixel, {f32(app.view.viewport.width), f32(app.view.viewport.height)});
}

// Several events may come between two drains. Each goes on from the last command that still waits.
template <class One>
One last_waiting(const App& app, One otherwise) {
    for (const BusCommand& waiting : app.bus.pending)
        if (const One* command = std::get_if<One>(&waiting.command)) otherwise = *command;
    return otherwise;
}

void turn(App& app, Vec2 moved, Vec2 degrees_per_unit, CommandOrigin origin) {
    const StandView& view = app.stand->open->view;
    const auto from = last_waiting(app, cmd::ViewerOrbit{f32(view.azimuth_deg), f32(view.elevation_deg)});
    app.bus.push(cmd::ViewerOrbit{from.azimuth_deg + moved.x * degrees_per_unit.x,
                                  from.elevation_deg + moved.y * degrees_per_unit.y},
                 origin);
}

void browse(App& app, int steps) {
    const std::optional<ViewerState>& state = app.stand->open;
    const auto shown = state ? std::optional(state->exhibit.subject) : std::nullopt;
    app.bus.push(cmd::ViewerOpen{std::string(key_beside(shown, steps))}, PC);
}

void toggle(App& app, Layer layer) {
    app.bus.push(cmd::ViewerLayer{LAYER_WORDS[layer], !app.stand->open->view.layers[layer]}, PC);
}

void step_phase(App& app, f32 by) {
    const StandView& view = app.stand->open->view;
    app.bus.push(cmd::ViewerPhase{PHASE_WORDS[view.selected_phase], view.phases[view.selected_phase] + by}, PC);
}

void step_param(App& app, UiButton button) {
    ViewerState& state = *app.stand->open;
    const std::optional<BuildingKind> kind = kind_of(state.exhibit.subject);
    if (!kind || button.index >= std::size(VIEWER_PARAMS)) return;
    const ViewerParamSpec& param = VIEWER_PARAMS[button.index];
    StandView::Repeat& repeat = state.view.repeat;
    repeat = {button, repeat.button == button ? repeat.count + 1 : 1};
    const f32 value = *objects::spec(*app.world->specs, *kind).field(param.key);
    app.bus.push(cmd::ViewerParam{std::string(param.key),
                                  stepped_param(param, value, button.code == ViewerParamInc ? 1 : -1, repeat.count)},
                 PC);
}

// True when the point is on a button or on a plate.
bool press_panel_at(App& app, Vec2 ndc, CommandOrigin origin) {
    if (app.menu.layout.hit_test(ndc) == None) return app.menu.layout.is_shielded(ndc);
    handle_click(app, {PointerClick::UiPoint, ndc}, origin);
    return true;
}

f32 spread_of(const std::vector<Finger>& fingers) { return max(length(fingers[0].ndc - fingers[1].ndc), 1e-4f); }

} // namespace

void lay_out_stand(App& app) {
    const ViewerState& state = *app.stand->open;
    const Exhibit& exhibit = state.exhibit;
    menu::ViewerPanelView view{.name = title_of(exhibit.subject),
                               .length_m = exhibit.length_m(),
                               .width_m = exhibit.width_m(),
                               .height_m = exhibit.size().y,
                               .vertex_count = exhibit.vertex_count,
                               .distance_m = state.view.distance_m,
                               .azimuth_deg = state.view.azimuth_deg,
                               .elevation_deg = state.view.elevation_deg,
                               .phases = state.view.phases,
                               .selected_phase = state.view.selected_phase,
                               .layers = state.view.layers,
                               .editor_shown = state.editor_shown,
                               .tab = state.tab};
    if (const auto kind = kind_of(exhibit.subject); kind && state.editor_shown) {
        view.edited = is_edited(*app.world->specs, *kind);
        view.rows = viewer_params_for_kind(*app.world->specs, *kind);
    }
    menu::Canvas canvas(app.menu);
    menu::draw_viewer_panel(canvas, view);
}

void press_stand_button(App& app, UiButton button) {
    std::optional<ViewerState>& state = app.stand->open;
    switch (button.code) {
    case ModeViewer:
        open_viewer_stand(app);
        log::info("qorv", "ОСМОТР ИЗ МЕНЮ: мир готов, открываю «{}»", FIRST_SUBJECT);
        return app.bus.push(cmd::ViewerOpen{FIRST_SUBJECT}, PC);
    case ViewerPrev: return browse(app, -1);
    case ViewerNext: return browse(app, 1);
    case ViewerExit: return app.bus.push(cmd::ViewerOpen{}, PC);
    case ViewerParamsReset:
        if (state) state->view.repeat = {};
        return app.bus.push(cmd::ViewerParamsReset{}, PC);
    default: break;
    }
    if (!state) return;
    switch (button.code) {
    case ViewerParams:
        state->editor_shown = !state->editor_shown;
        state->view.repeat = {};
        return;
    case ViewerParamsTab: state->tab = button.index; return;
    case ViewerParamDec:
    case ViewerParamInc: return step_param(app, button);
    default: return toggle(app, Layer(button.code - ViewerLayerShapes));
    }
}

void handle_on_stand(App& app, const event::Key& key) {
    using enum KeyCode;
    if (!key.pressed || (key.repeated && key.code != Up && key.code != Down)) return;
    switch (key.code) {
    case Digit1:
    case Digit2:
    case Digit3:
    case Digit4: app.stand->open->view.selected_phase = Phase(u8(key.code) - u8(Digit1)); return;
    case Up: return step_phase(app, PHASE_STEP);
    case Down: return step_phase(app, -PHASE_STEP);
    case C: return toggle(app, SHAPES);
    case B: return toggle(app, BOUNDS);
    case P: return toggle(app, PORTS);
    case Left: return browse(app, -1);
    case Right: return browse(app, 1);
    case Escape: return app.bus.push(cmd::ViewerOpen{}, PC);
    default: return;
    }
}

void handle_on_stand(App& app, const event::CursorMoved& cursor) {
    std::optional<Vec2>& from = app.stand->open->dragged_from;
    if (from) turn(app, cursor.pixel - std::exchange(*from, cursor.pixel), DEGREES_PER_PIXEL, PC);
}

void handle_on_stand(App& app, const event::MouseButton& mouse) {
    if (mouse.button != event::MouseButton::Primary) return;
    const bool grips = mouse.pressed && !press_panel_at(app, ndc_of(app, mouse.pixel), PC);
    app.stand->open->dragged_from = grips ? std::optional(mouse.pixel) : std::nullopt;
}

void handle_on_stand(App& app, const event::Wheel& wheel) {
    const f32 distance_m = last_waiting(app, cmd::ViewerZoom{f32(app.stand->open->view.distance_m)}).distance_m;
    app.bus.push(cmd::ViewerZoom{distance_m * (1 - ZOOM_PER_LINE * wheel.lines)}, PC);
}

void handle_on_stand(App& app, const event::Touch& touch) {
    ViewerState& state = *app.stand->open;
    std::vector<Finger>& fingers = state.fingers;
    const Vec2 ndc = ndc_of(app, touch.pixel);
    if (touch.phase != event::Touch::Moved) {
        std::erase_if(fingers, [&](const Finger& finger) { return finger.id == touch.id; });
        if (touch.phase == event::Touch::Started && !press_panel_at(app, ndc, TOUCH))
            fingers.push_back({touch.id, ndc});
        if (fingers.size() >= 2) state.pinch = {spread_of(fingers), state.view.distance_m};
        return;
    }
    const auto finger = std::ranges::find(fingers, touch.id, &Finger::id);
    if (finger == fingers.end()) return;
    const Vec2 moved = ndc - std::exchange(finger->ndc, ndc);
    if (fingers.size() == 1) return turn(app, moved, DEGREES_PER_SWIPE, TOUCH);
    const f32 distance_m = f32(state.pinch.distance_m) * state.pinch.spread / spread_of(fingers);
    app.bus.push(cmd::ViewerZoom{clamp(distance_m, 3.0f, 400.0f)}, TOUCH);
}

void let_go_of_stand(Stand& stand) {
    if (!stand.open) return;
    stand.open->dragged_from.reset();
    stand.open->fingers.clear();
}

} // namespace vantrel
