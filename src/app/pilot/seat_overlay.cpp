#include "app/app.h"
#include "app/pilot/pilot.h"
#include "app/world/world.h"
#include "ui/banners.h"
#include "ui/pilot/displays.h"
#include "vocabulary/constants.h"
#include "vocabulary/hopper.h"

namespace vantrel {
namespace {

std::optional<menu::TouchStick> stick_on(const menu::Canvas& canvas, const Hands& hands) {
    if (!hands.stick) return std::nullopt;
    const Vec2 viewport{canvas.width, canvas.height};
    return menu::TouchStick{to_pixel(hands.stick->origin, viewport), to_pixel(hands.stick->current, viewport)};
}

std::optional<Bearing> nearest_pad_bearing(const SimSnapshot& snapshot, const HopperView& hopper) {
    std::optional<Bearing> nearest;
    for (const BuildingView& pad : snapshot.buildings) {
        if (pad.kind != BuildingKind::LandingPad || pad.side != hopper.side || pad.state != BuildingState::Operational)
            continue;
        const Bearing bearing = bearing_and_distance(hopper.pos, pad.pos, hopper.heading);
        if (!nearest || bearing.distance_m < nearest->distance_m) nearest = bearing;
    }
    return nearest;
}

menu::CockpitView instruments_of(const SimSnapshot& snapshot, const HopperView& hopper) {
    return {.alt_m = f32(hopper.altitude_m),
            .speed_mps = hopper.speed,
            .vspeed_mps = hopper.vertical_speed,
            .heading_deg = bearing_and_distance(hopper.pos, hopper.pos, hopper.heading).degrees,
            .fuel_frac = clamp(hopper.fuel_kg / HOPPER_TANK_KG, 0.0f, 1.0f),
            .throttle = hopper.throttle,
            .rcs = hopper.rcs,
            .pitch = hopper.pitch,
            .pad = nearest_pad_bearing(snapshot, hopper),
            .autopilot = hopper.autopilot};
}

} // namespace

void lay_out_seat(App& app) {
    using enum UiButton::Code;
    menu::Canvas canvas(app.menu);
    Pilot& pilot = *app.world->pilot;
    const Hands& hands = pilot.hands;
    const SimSnapshot& snapshot = *app.world->snapshot;
    const HopperView* hopper = own_hopper(app.world->motion.poses.hoppers);

    menu::BannerView place; // of a notice
    // The displays go as soon as the camera leaves what they belong to.
    if (const auto* seat = pilot.in<RobotSeat>()) {
        const f32 health = seat->is_lost(snapshot) ? 0 : snapshot.unit_health[seat->robot] / UNIT_FULL_HEALTH;
        draw(canvas, menu::FirstPersonView{health, stick_on(canvas, hands)});
    }
    if (const auto* seat = pilot.in<CockpitSeat>(); seat && hopper) {
        menu::CockpitView view = instruments_of(snapshot, *hopper);
        view.auto_trim = seat->auto_trim;
        view.camera = usize(seat->camera);
        view.stick = stick_on(canvas, hands);
        view.touch_keys = {hands.touch_keys(HopperRcsUp, HopperRcsDown),
                           hands.touch_keys(HopperRollRight, HopperRollLeft)};
        draw(canvas, view);
        place.in_cockpit = true;
        if (app.ui.cockpit_help) pilot.help_greatest_scroll = draw(canvas, menu::HopperHelpView{pilot.help_scroll});
    }
    if (const auto* film = pilot.in<IntroFilm>(); film && !film->outside && hopper) {
        menu::CockpitView view = instruments_of(snapshot, *hopper);
        view.intro = true;
        view.heading_deg = bearing_and_distance(hopper->pos, hopper->pos, film->ahead).degrees;
        draw(canvas, view);
        place.in_cockpit = true;
        draw(canvas, menu::AutopilotNoticeView{film->clock_s});
    }
    lay_out_notice(app, place);
}

} // namespace vantrel
