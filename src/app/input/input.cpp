#include "app/input/input.h"

#include "app/app.h"
#include "app/input/clicks.h"
#include "app/pilot/pilot.h"
#include "app/stand/stand.h"
#include "app/world/world.h"
#include "bus/command.h"

namespace vantrel {
namespace {

constexpr CommandOrigin MOUSE{CommandOrigin::Pc}, TOUCH{CommandOrigin::Mobile};
constexpr f64 ZOOM_PER_LINE = 0.22;
constexpr f32 TAP_SLOP_PX = 12;

bool is_placing(const App& app) { return app.world && app.world->build_mode; }

Vec2 ndc_of(const ViewState& view, Vec2 pixel) {
    return to_ndc(pixel, {f32(view.viewport.width), f32(view.viewport.height)});
}

f32 tap_slop(const ViewState& view) { return 2 * TAP_SLOP_PX * view.ui_scale() / f32(view.viewport.width); }

bool press_element_at(App& app, Vec2 ndc, CommandOrigin origin) {
    if (app.menu.layout.hit_test(ndc) == UiButton::None) return app.menu.layout.is_shielded(ndc);
    handle_click(app, {PointerClick::UiPoint, ndc}, origin);
    return true;
}

// A gesture may outlast the play that it began in.
void click_world(App& app, const std::optional<PointerClick>& click, CommandOrigin origin) {
    if (click && is_game_running(app) && !is_placing(app)) handle_click(app, *click, origin);
}

void place_building(App& app, Vec2 ndc, CommandOrigin origin) {
    app.bus.push(cmd::BuildMove{ndc}, origin);
    app.bus.push(cmd::BuildConfirm{}, origin);
}

void press_primary(App& app, Vec2 ndc) {
    if (press_element_at(app, ndc, MOUSE) || !is_game_running(app)) return;
    if (is_placing(app)) return place_building(app, ndc, MOUSE);
    app.input.pointer.press_primary(ndc, app.bus);
}

void press_secondary(App& app, Vec2 ndc) {
    if (is_placing(app)) return app.bus.push(cmd::BuildCancel{}, MOUSE);
    if (app.world && app.world->selection.rally_factory) return app.world->selection.rally_factory.reset();
    const UiLayout& layout = app.menu.layout;
    if (layout.hit_test(ndc) != UiButton::None || layout.is_shielded(ndc)) return;
    if (is_game_running(app)) app.input.pointer.press_secondary(ndc);
}

void start_touch(App& app, Finger finger, f64 now_s) {
    if (press_element_at(app, finger.ndc, TOUCH) || !is_game_running(app)) return;
    if (is_placing(app)) app.input.placement_touch.start(finger);
    app.input.touch.start(finger, now_s, app.bus);
}

void move_touch(App& app, Finger finger) {
    if (!is_game_running(app)) return;
    app.input.placement_touch.move(finger, tap_slop(app.view));
    app.input.touch.move(finger, app.bus);
}

void end_touch(App& app, u64 id, f64 now_s) {
    click_world(app, app.input.touch.end(id, now_s, tap_slop(app.view), app.bus), TOUCH);
    const std::optional<Vec2> site = app.input.placement_touch.end(id);
    if (!site || !is_placing(app)) return;
    place_building(app, *site, TOUCH);
}

} // namespace

void handle(App& app, const event::CursorMoved& cursor) {
    if (is_on_stand(app)) return handle_on_stand(app, cursor);
    if (is_in_seat(app)) return handle_in_seat(app, cursor);
    if (!is_game_running(app)) return;
    const Vec2 ndc = ndc_of(app.view, cursor.pixel);
    if (is_placing(app)) return app.bus.push(cmd::BuildMove{ndc}, MOUSE);
    app.input.pointer.move(ndc, app.bus);
}

void handle(App& app, const event::MouseButton& mouse) {
    if (mouse.pressed && !is_aimed(app, mouse.pixel, mouse.time_s)) return;
    if (is_on_stand(app)) return handle_on_stand(app, mouse);
    if (is_in_seat(app)) return handle_in_seat(app, mouse);
    const bool primary = mouse.button == event::MouseButton::Primary;
    PointerGesture& pointer = app.input.pointer;
    if (!mouse.pressed)
        click_world(app, primary ? pointer.release_primary(app.bus) : pointer.release_secondary(), MOUSE);
    else if (primary)
        press_primary(app, ndc_of(app.view, mouse.pixel));
    else
        press_secondary(app, ndc_of(app.view, mouse.pixel));
}

void handle(App& app, const event::Wheel& wheel) {
    if (is_on_stand(app)) return handle_on_stand(app, wheel);
    if (is_in_seat(app)) return handle_in_seat(app, wheel);
    if (is_game_running(app)) app.bus.push(cmd::CameraZoom{std::exp(-ZOOM_PER_LINE * wheel.lines)}, MOUSE);
}

void handle(App& app, const event::Touch& touch) {
    if (touch.phase == event::Touch::Started && !is_aimed(app, touch.pixel, touch.time_s)) return;
    if (is_on_stand(app)) return handle_on_stand(app, touch);
    if (is_in_seat(app)) return handle_in_seat(app, touch);
    const Finger finger{touch.id, ndc_of(app.view, touch.pixel)};
    switch (touch.phase) {
    case event::Touch::Started: return start_touch(app, finger, touch.time_s);
    case event::Touch::Moved: return move_touch(app, finger);
    case event::Touch::Ended: return end_touch(app, finger.id, touch.time_s);
    }
}

void let_go_of_everything(App& app) {
    release_controls(app);
    let_go_of_stand(*app.stand);
    app.input = {.long_press_s = app.input.long_press_s};
    app.bus.push(cmd::CameraPanEnd{}, MOUSE);
}

void check_long_press(App& app) {
    app.input.touch.check_long_press(app.clock.now_s, app.input.long_press_s, tap_slop(app.view), app.bus);
}

} // namespace vantrel
