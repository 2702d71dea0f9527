#include "app/pilot/pilot.h"

#include "app/app.h"
#include "app/world/world.h"
#include "base/log.h"
#include "bus/command.h"

namespace vantrel {
namespace {

constexpr f32 WAY_IN_S = 1.2f, WAY_BACK_S = 1;
constexpr f64 HIGHEST_RETURN_M = 600, SKIPPED_INTRO_ALTITUDE_M = 400;

template <class Seat>
Seat* seat_of(const App& app) {
    return app.world ? app.world->pilot->in<Seat>() : nullptr;
}

ShownWorld shown_world(const App& app) {
    const World& world = *app.world;
    return {*world.snapshot, *world.specs, world.motion.poses, world.bodies, app.clock.dt};
}

// The result of a game shows in the view from above.
bool is_decided(const World& world) { return world.referee.result().has_value(); }

bool may_take_seat(const App& app) {
    return app.world && !app.world->match && !is_decided(*app.world) && app.view.mode == ViewMode::Orbit;
}

template <class Seat>
void take_seat(App& app, ViewMode mode, Seat seat, f64 lowest_return_m) {
    World& world = *app.world;
    const OrbitCamera& camera = app.view.camera;
    *world.pilot = {.seat = std::move(seat),
                    .transit = {shown_pose(camera), 0},
                    .orbit_altitude_m = clamp(camera.altitude_m, lowest_return_m, HIGHEST_RETURN_M)};
    app.view.mode = mode;

    // Nothing that waited for a click from above survives.
    app.ui.follow_selection = app.ui.cockpit_help = false;
    app.input = {.long_press_s = app.input.long_press_s};
    app.view.pan = {.print_long_steps = app.view.pan.print_long_steps};
    world.build_mode.reset();
    world.selection.stop_waiting();
}

void start_way_back(App& app) {
    Pilot& pilot = *app.world->pilot;
    pilot.transit = {shown_pose(app.view.camera), 0};
    pilot.leaving = true;
    pilot.hands = {};
    app.ui.cockpit_help = false;
}

OrbitCamera camera_over_seat(const App& app) {
    const Pilot& pilot = *app.world->pilot;
    const auto place_of = [&](const auto& seat) {
        if constexpr (requires { seat.place; })
            return seat.place;
        else
            return app.view.camera.focus;
    };
    return orbiting(app.view.camera, std::visit(place_of, pilot.seat), pilot.orbit_altitude_m, app.world->terrain());
}

void return_to_orbit(App& app) {
    app.view.camera = camera_over_seat(app);
    app.view.mode = ViewMode::Orbit;
    *app.world->pilot = {};
}

void move_toward(App& app, const ViewPose& goal, f32 seconds) {
    Transit& transit = app.world->pilot->transit;
    transit.progress = min(transit.progress + app.clock.dt / seconds, 1.0f);
    show_pose(app.view.camera, transit.blend.between(transit.from, goal, smoothstep(0.0f, 1.0f, transit.progress),
                                                     app.world->terrain()));
}

void print_intro_line(const App& app, const IntroFilm& film) {
    const HopperView& hopper = *own_hopper(app.world->snapshot->hoppers);
    const ViewPose& pose = *app.view.camera.pose;
    log::print("INTRODBG alt={:.0f}м камера={:.0f}м out_k={:.2f} final_k={:.2f} взгляд·норм={:.2f} НОС·норм={:.2f} "
               "тяга={:.2f} хопперов={}",
               hopper.altitude_m, app.view.camera.altitude_m, film.out, film.landed,
               dot(normalize(pose.target - pose.eye), hopper.pos), dot(hopper.body_up, hopper.pos), hopper.throttle,
               app.world->snapshot->hoppers.size());
}

void play_intro(App& app, IntroFilm& film) {
    show_pose(app.view.camera, film.look(shown_world(app), app.view.camera));
    const Switches& switches = app.switches;
    if (switches.intro_debug) print_intro_line(app, film);
    if (switches.intro_shots && film.clock_s >= film.last_shot_s + switches.intro_shot_interval_s) {
        film.last_shot_s = film.clock_s;
        const std::string& folder = *switches.intro_shots;
        app.screenshot = {
            fmt::format("{}/intro_{:03}_t{:.1f}.png", folder.empty() ? "." : folder, ++film.shots, film.clock_s),
            false};
    }
    if (!film.is_over()) return;
    return_to_orbit(app);
    log::info("qorv", "ВСТУПЛЕНИЕ завершено — управление у игрока");
}

bool has_lost_seat(Pilot& pilot, const ShownWorld& around) {
    if (const auto* seat = pilot.in<RobotSeat>()) return seat->is_lost(around.snapshot);
    if (auto* seat = pilot.in<CockpitSeat>()) return seat->is_lost(around);
    return pilot.in<IntroFilm>() && !own_hopper(around.snapshot.hoppers);
}

} // namespace

void move_pilot(App& app) {
    Pilot& pilot = *app.world->pilot;
    const ShownWorld around = shown_world(app);
    const auto ride = [&](auto& seat) {
        seat.steer(pilot.hands, around, app.bus);
        move_toward(app, seat.look(around), WAY_IN_S);
    };
    if (has_lost_seat(pilot, around) || is_decided(*app.world)) {
        app.bus.origin_at_hand = {CommandOrigin::System};
        leave_seat(app);
    }
    if (auto* seat = pilot.in<RobotSeat>()) {
        ride(*seat);
        open_doors_near(app.world->buildings, around.specs, seat->place, around.dt);
    }
    if (auto* seat = pilot.in<CockpitSeat>()) ride(*seat);
    if (auto* film = pilot.in<IntroFilm>()) play_intro(app, *film);
    if (!pilot.leaving) return;
    move_toward(app, shown_pose(camera_over_seat(app)), WAY_BACK_S);
    if (pilot.transit.progress >= 1) return_to_orbit(app);
}

// The focus is set at once: by way of the bus it would trail the robots by a frame, and they would shake.
void follow_selected_robots(App& app) {
    if (app.view.camera.altitude_m > FOLLOW_CEILING_M) app.ui.follow_selection = false;
    if (!app.ui.follow_selection) return;
    const SimSnapshot& snapshot = *app.world->snapshot;
    DVec3 sum;
    for (usize robot = 0; robot < snapshot.unit_selected.size(); ++robot)
        if (snapshot.unit_selected[robot] && snapshot.unit_state[robot] != UnitState::Dead)
            sum += app.world->motion.poses.position[robot];
    app.view.camera.set_focus(sum);
}

void enter_first_person(App& app) {
    if (!may_take_seat(app)) return;
    const SnapshotPtr snapshot = app.world->snapshot;
    if (!snapshot->selected) return;
    const RobotIndex robot = snapshot->selected->index;
    take_seat(app, ViewMode::FirstPerson, RobotSeat(robot, *snapshot), 40);
    app.bus.push(cmd::AvatarCtl{robot}, app.bus.origin_at_hand);
    log::info("qorv", "FP: вход в юнита {}", robot.value);
}

void enter_hopper_cockpit(App& app) {
    const HopperView* hopper = may_take_seat(app) ? own_hopper(app.world->snapshot->hoppers) : nullptr;
    if (!hopper) return;
    if (hopper->state == HopperState::Flying) return app.notice.show("ХОППЕР В ПОЛЕТЕ");
    if (hopper->fuel_kg <= EMPTY_TANK_KG) return app.notice.show("БАК ПУСТ - КАБИНА НЕДОСТУПНА");
    CockpitSeat seat{.place = hopper->pos};
    seat.boarding.expect(shown_world(app));
    take_seat(app, ViewMode::Cockpit, seat, 150); // from any lower, the hull would fill the picture
    app.bus.push(cmd::HopperCockpit{0}, app.bus.origin_at_hand);
    log::info("qorv", "КАБИНА ХОППЕРА: вход");
}

void begin_intro(App& app) {
    const HopperView* hopper = may_take_seat(app) ? own_hopper(app.world->snapshot->hoppers) : nullptr;
    if (!hopper) return;
    take_seat(app, ViewMode::Intro, IntroFilm{hopper->pos, hopper->heading}, 0);
    app.world->pilot->orbit_altitude_m = IntroFilm::LAST_ALTITUDE_M;
    // The world may be drawn before its first frame has been thought about.
    show_pose(app.view.camera, seat_of<IntroFilm>(app)->look(shown_world(app), app.view.camera));
    log::info("qorv", "ВСТУПЛЕНИЕ: пассажирская кабина — вид с носовой камеры");
}

void interrupt_intro(App& app) {
    const IntroFilm* film = seat_of<IntroFilm>(app);
    if (!film) return;
    log::info("qorv", "ВСТУПЛЕНИЕ прервано вводом игрока — камера остаётся{}",
              film->outside ? "" : ", корабль улетает");
    app.world->pilot->orbit_altitude_m = SKIPPED_INTRO_ALTITUDE_M;
    start_way_back(app);
}

void leave_seat(App& app) {
    if (const auto* seat = seat_of<RobotSeat>(app)) {
        app.bus.push(cmd::AvatarRelease{seat->robot}, app.bus.origin_at_hand);
        log::info("qorv", "FP: выход из юнита {}", seat->robot.value);
    } else if (auto* cockpit = seat_of<CockpitSeat>(app)) {
        cockpit->prepare_landing(shown_world(app), app.bus);
        app.bus.push(cmd::HopperCockpitExit{0}, app.bus.origin_at_hand);
        log::info("qorv", "КАБИНА ХОППЕРА: выход (автопосадка)");
    } else {
        return interrupt_intro(app);
    }
    start_way_back(app);
}

void release_controls(App& app) {
    if (!app.world) return;
    Pilot& pilot = *app.world->pilot;
    pilot.hands = {};
    if (auto* seat = pilot.in<RobotSeat>()) seat->steer(pilot.hands, shown_world(app), app.bus);
    if (auto* seat = pilot.in<CockpitSeat>(); seat && std::exchange(seat->rcs, 0.0f) != 0)
        seat->set_throttle(seat->throttle, app.bus, {CommandOrigin::System});
}

bool is_intro_playing(const App& app) { return is_game_running(app) && seat_of<IntroFilm>(app); }

bool is_in_seat(const App& app) { return is_game_running(app) && app.world->pilot->seat.index() != 0; }

bool wants_pointer(const App& app) {
    return is_game_running(app) && !app.minimised && (seat_of<RobotSeat>(app) || seat_of<CockpitSeat>(app));
}

void toggle_first_person(App& app, UiButton) {
    if (seat_of<RobotSeat>(app)) return leave_seat(app);
    enter_first_person(app);
}

void fire_avatar(App& app, UiButton) {
    if (const auto* seat = seat_of<RobotSeat>(app)) app.bus.push(cmd::AvatarFire{seat->robot}, app.bus.origin_at_hand);
}

void press_cockpit_key(App& app, UiButton button) {
    using enum UiButton::Code;
    CockpitSeat* seat = seat_of<CockpitSeat>(app);
    if (!seat) return;
    if (button == HopperAutoLand) {
        seat->prepare_landing(shown_world(app), app.bus);
        app.bus.push(cmd::HopperAutoLand{0}, app.bus.origin_at_hand);
    }
    if (button == HopperAutoTrim) seat->auto_trim = !seat->auto_trim;
    if (button == HopperHelp) {
        app.ui.cockpit_help = !app.ui.cockpit_help;
        app.world->pilot->help_scroll = 0;
    }
    if (button.code >= HopperCamNose && button.code <= HopperCamDown) {
        seat->camera = HullCamera(button.code - HopperCamNose);
        seat->look_offset = {};
    }
}

void execute(App& app, const cmd::UiValue& slider) {
    CockpitSeat* seat = seat_of<CockpitSeat>(app);
    if (seat && slider.id == UiButton::HopperThrottle)
        seat->set_throttle(slider.value, app.bus, app.bus.origin_at_hand);
}

} // namespace vantrel
