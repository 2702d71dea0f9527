// Keys, mouse and fingers in a seat. They fill the pilot's hands or press buttons; in the intro they only end it.
#include "app/app.h"
#include "app/input/clicks.h"
#include "app/pilot/pilot.h"
#include "app/world/world.h"
#include "bus/command.h"

namespace vantrel {
namespace {

using enum UiButton::Code;

constexpr CommandOrigin PC{CommandOrigin::Pc}, TOUCH{CommandOrigin::Mobile};
constexpr f32 RADIANS_PER_PIXEL = 0.0025f, RADIANS_PER_SWIPE = 2.5f;
constexpr f32 HELP_PER_LINE = 0.1f, HELP_PER_SWIPE = 0.9f; // in window heights
constexpr f32 HELP_TAP_SLOP = 0.02f;
constexpr f32 INTRO_DEAF_S = 0.5f; // to keys that were still meant for the menu

constexpr std::pair<KeyCode, UiButton::Code> COCKPIT_KEYS[] = {
    {KeyCode::Digit1, HopperCamNose}, {KeyCode::Digit2, HopperCamRight}, {KeyCode::Digit3, HopperCamRear},
    {KeyCode::Digit4, HopperCamLeft}, {KeyCode::Digit5, HopperCamDown},  {KeyCode::H, HopperHelp},
    {KeyCode::L, HopperAutoLand},     {KeyCode::T, HopperAutoTrim},
};

Hands& hands_of(App& app) { return app.world->pilot->hands; }

void scroll_help(App& app, f32 window_heights) {
    Pilot& pilot = *app.world->pilot;
    pilot.help_scroll =
        clamp(pilot.help_scroll + window_heights * f32(app.view.viewport.height), 0.0f, pilot.help_greatest_scroll);
}

void touch_help(App& app, event::Touch::Phase phase, Finger finger) {
    std::optional<Stick>& held = hands_of(app).on_help;
    if (phase == event::Touch::Started) held = {finger.id, finger.ndc, finger.ndc};
    if (!held || held->finger != finger.id) return;
    scroll_help(app, HELP_PER_SWIPE * (finger.ndc.y - std::exchange(held->current, finger.ndc).y));
    if (phase != event::Touch::Ended) return;
    if (length(finger.ndc - held->origin) <= HELP_TAP_SLOP && app.menu.layout.hit_test(held->origin) == HopperHelp)
        app.bus.push(cmd::UiPress{HopperHelp}, TOUCH);
    held.reset();
}

void start_touch(App& app, Finger finger) {
    Hands& hands = hands_of(app);
    const UiButton button = app.menu.layout.hit_test(finger.ndc);
    switch (button.code) {
    case None:
        if (finger.ndc.x < 0 && !hands.stick) hands.stick = {finger.id, finger.ndc, finger.ndc};
        if (finger.ndc.x >= 0 && !hands.looking) hands.looking = finger;
        return;
    case HopperRcsUp:
    case HopperRcsDown:
    case HopperRollLeft:
    case HopperRollRight: return hands.on_keys.push_back({finger.id, button});
    case HopperThrottle:
        if (hands.on_throttle) return;
        hands.on_throttle = finger.id;
        [[fallthrough]];
    default: handle_click(app, {PointerClick::UiPoint, finger.ndc}, TOUCH);
    }
}

void move_touch(App& app, Finger finger) {
    Hands& hands = hands_of(app);
    const UiLayout& layout = app.menu.layout;
    if (const UiHitRect* slider = layout.find(HopperThrottle); slider && hands.on_throttle == finger.id)
        app.bus.push(cmd::UiValue{HopperThrottle, layout.share_below(*slider, finger.ndc)}, TOUCH);
    for (Hands::TouchKey& key : hands.on_keys)
        if (key.finger == finger.id) key.under = layout.hit_test(finger.ndc);
    if (hands.stick && hands.stick->finger == finger.id) hands.stick->current = finger.ndc;
    if (hands.looking && hands.looking->id == finger.id) {
        const Vec2 swipe = finger.ndc - std::exchange(hands.looking->ndc, finger.ndc);
        hands.look += Vec2{-swipe.x, swipe.y} * RADIANS_PER_SWIPE;
    }
}

void lift_finger(Hands& hands, u64 id) {
    std::erase_if(hands.on_keys, [id](const Hands::TouchKey& key) { return key.finger == id; });
    if (hands.on_throttle == id) hands.on_throttle.reset();
    if (hands.stick && hands.stick->finger == id) hands.stick.reset();
    if (hands.looking && hands.looking->id == id) hands.looking.reset();
}

} // namespace

void handle_in_seat(App& app, const event::Key& key) {
    if (key.repeated) return;
    const bool takes_picture = key.code == KeyCode::PrintScreen || key.code == KeyCode::F2 || key.code == KeyCode::F12;
    if (const IntroFilm* film = app.world->pilot->in<IntroFilm>()) {
        if (key.pressed && !takes_picture && film->clock_s >= INTRO_DEAF_S) interrupt_intro(app);
        return;
    }
    hands_of(app).down[usize(key.code)] = key.pressed;
    if (!key.pressed) return;
    if (key.code == KeyCode::Escape) app.bus.push(cmd::UiPress{app.ui.cockpit_help ? HopperHelp : FpExit}, PC);
    for (const auto& [code, button] : COCKPIT_KEYS)
        if (key.code == code && app.view.mode == ViewMode::Cockpit) app.bus.push(cmd::UiPress{button}, PC);
}

void handle_in_seat(App& app, const event::CursorMoved& cursor) {
    if (!app.ui.cockpit_help) hands_of(app).look -= cursor.delta * RADIANS_PER_PIXEL;
}

void handle_in_seat(App& app, const event::MouseButton& mouse) {
    if (!mouse.pressed) return;
    interrupt_intro(app);
    const RobotSeat* seat = app.world->pilot->in<RobotSeat>();
    if (seat && mouse.button == event::MouseButton::Primary) app.bus.push(cmd::AvatarFire{seat->robot}, PC);
}

void handle_in_seat(App& app, const event::Wheel& wheel) {
    if (app.ui.cockpit_help) scroll_help(app, -HELP_PER_LINE * wheel.lines);
}

void handle_in_seat(App& app, const event::Touch& touch) {
    const Finger finger{touch.id, to_ndc(touch.pixel, {f32(app.view.viewport.width), f32(app.view.viewport.height)})};
    if (touch.phase != event::Touch::Moved) lift_finger(hands_of(app), finger.id);
    if (is_intro_playing(app)) return touch.phase == event::Touch::Started ? interrupt_intro(app) : void();
    if (app.ui.cockpit_help) return touch_help(app, touch.phase, finger);
    if (touch.phase == event::Touch::Started) start_touch(app, finger);
    if (touch.phase == event::Touch::Moved) move_touch(app, finger);
}

} // namespace vantrel
