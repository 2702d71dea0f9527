#include "app/stand/stand.h"

#include "app/app.h"
#include "app/commands/drain.h"
#include "app/display.h"
#include "app/pilot/pilot.h"
#include "app/world/life_cycle.h"
#include "base/log.h"
#include "base/text.h"
#include "bus/command.h"
#include "bus/viewer_params.h"
#include "runner/start/creation.h"
#include "simulation/world/spawn.h"

#include <fmt/ranges.h>

namespace vantrel {
namespace {

constexpr CommandOrigin SYSTEM{CommandOrigin::System};
constexpr u64 STAND_SEED = 1;
constexpr DVec3 STAND_PLACE{0, 0, 1};
constexpr f64 FRAMING = 1.15; // distance per metre of the subject's diagonal, so that it fits from every side
constexpr f64 HIGHEST_RETURN_M = 400;

constexpr std::pair<std::string_view, Phase> PHASE_NAMES[] = {
    {"door", DOORS}, {"doors", DOORS}, {"створки", DOORS}, {"ramp", RAMP},   {"трап", RAMP},    {"рампа", RAMP},
    {"legs", LEGS},  {"ноги", LEGS},   {"опоры", LEGS},    {"build", BUILD}, {"стройка", BUILD}};
constexpr std::pair<std::string_view, Layer> LAYER_NAMES[] = {
    {"bbox", BOUNDS},    {"габарит", BOUNDS},  {"ports", PORTS},       {"порты", PORTS},     {"nav", NAVIGATION},
    {"нав", NAVIGATION}, {"зона", NAVIGATION}, {"fixtures", FIXTURES}, {"мебель", FIXTURES}, {"обстановка", FIXTURES}};

template <class Value, usize N>
std::optional<Value> look_up(const std::pair<std::string_view, Value> (&names)[N], std::string_view name) {
    for (const auto& [known, value] : names)
        if (known == text::trim(name)) return value;
    return std::nullopt;
}

// The world of a match is not this machine's to change.
Simulation* changeable_world(const App& app) { return app.world->match ? nullptr : app.world->host.held(); }

bool outlines_anything(const ShapesSwitches& shapes) { return shapes.units || shapes.hoppers || shapes.buildings; }

void outline(ShapesSwitches& shapes, bool on, std::optional<ViewerSubject> only) {
    shapes.kind = only ? kind_of(*only) : std::nullopt;
    shapes.units = on && (!only || only == ViewerSubject::Robot);
    shapes.hoppers = on && (!only || only == ViewerSubject::Hopper);
    shapes.buildings = on && (!only || shapes.kind);
}

void show_phases(App& app) {
    ViewerState& state = *app.stand->open;
    Simulation* sim = changeable_world(app);
    if (!sim) return;
    set_phases(*sim, state.exhibit.subject, state.view.phases);
    state.snapshot = snapshot_of_subject(*sim, state.exhibit);
}

f64 framing_distance_m(const Exhibit& exhibit) { return FRAMING * length(exhibit.size()); }

void log_exhibit(const App& app, std::string_view key) {
    const Exhibit& exhibit = app.stand->open->exhibit;
    const Simulation* sim = app.world->host.held();
    log::info("qorv",
              "ОСМОТР: {} · длина {:.1f} м · ширина {:.1f} м · высота {:.1f} м · вершин {} · дистанция {:.1f} м · "
              "рельеф {:.1f} м · в sim: юнитов {}, кораблей {}, зданий {} · в виде колонии {} · sim {}",
              key, exhibit.length_m(), exhibit.width_m(), exhibit.size().y, exhibit.vertex_count,
              framing_distance_m(exhibit), exhibit.ground_m, sim ? sim->unit_pos.size() : 0,
              sim ? sim->hoppers.size() : 0, sim ? sim->buildings.size() : 0, snapshot_to_show(app)->buildings.size(),
              sim ? "есть" : "НЕТ");
}

void exhibit(App& app, ViewerSubject subject, std::string_view key) {
    const f64 began_s = steady_seconds();
    ViewerState& state = *app.stand->open;
    follow_edited_specs(app);
    state.exhibit = measure(subject, *app.world->specs);
    state.exhibit.position = state.camera_before.focus;
    if (Simulation* sim = changeable_world(app)) put_into(*sim, state.exhibit, state.camera_before.focus);
    state.exhibit.ground_m = app.world->terrain().height_at(state.exhibit.position);
    show_phases(app);
    log_exhibit(app, key);
    log::info("qorv", "ОСМОТР-ВХОД: {} готов за {:.0f} мс", key, 1000 * (steady_seconds() - began_s));
}

void step_onto_stand(App& app) {
    OrbitCamera camera = app.view.camera;
    if (camera.pose) camera.set_altitude(min(camera.altitude_m, HIGHEST_RETURN_M));
    camera.pose.reset();
    camera.fling_speed = 0;
    leave_seat(app);
    *app.world->pilot = {};
    app.world->build_mode.reset();
    app.input = {.long_press_s = app.input.long_press_s};
    app.view.pan = {.print_long_steps = app.switches.pan_debug};
    app.view.mode = ViewMode::Stand;
    app.stand->open = {.camera_before = camera};
    app.stand->open->view.layers[SHAPES] = outlines_anything(app.stand->shapes);
}

void warn_of_edits() {
    std::vector<std::string_view> titles;
    for (const BuildingSpec& spec : objects::BUILDING_SPECS)
        if (is_edited(*objects::current_specs(), spec.kind)) titles.push_back(spec.title);
    if (!titles.empty())
        log::warn("qorv", "ОСМОТР: параметры правлены и остаются до конца запуска — {}", fmt::join(titles, ", "));
}

void close_viewer(App& app) {
    Stand& stand = *app.stand;
    if (stand.open) {
        app.view.camera = stand.open->camera_before;
        app.view.mode = ViewMode::Orbit;
    }
    if (stand.own_world) {
        stand.shapes = app.switches.scene.shapes; // the next game is not to begin in outlines
        unload_world(app);
        app.ui.open.modes = true;
        log::info("qorv", "СТЕНД ОСМОТРА закрыт — возврат в меню РЕЖИМЫ");
    } else if (stand.open) {
        warn_of_edits();
        stand.open.reset();
    }
}

bool refuses_edits(const App& app) {
    const bool in_match = app.world && app.world->match;
    if (in_match) log::warn("qorv", "ПАРАМЕТРЫ: в сетевом матче правка запрещена — мир общий");
    return in_match;
}

} // namespace

bool is_on_stand(const App& app) { return is_game_running(app) && app.stand->open; }

bool stand_holds_world(const App& app) { return !app.world->match && (app.stand->own_world || app.stand->open); }

void open_viewer_stand(App& app) {
    if (app.world) return;
    Simulation sim = simulation::make_simulation(0, STAND_SEED, to_f32(STAND_PLACE));
    simulation::remove_all_robots(sim);
    sim.rock_field = STAND_SEED;
    app.world = std::make_unique<World>(std::move(sim));
    app.world->start_point = STAND_PLACE;
    app.stand->own_world = true;
    app.view.camera.set_focus(STAND_PLACE);
    app.view.camera.ground_m = 0;
    app.ui.open = {};
    if (app.display) app.display->scene.begin_world(STAND_SEED);
    log::info("qorv", "СТЕНД ОСМОТРА: плоская площадка готова (без пака и партии)");
}

void open_viewer(App& app, std::string_view key) {
    if (key.empty()) return close_viewer(app);
    if (!app.world) return;
    const std::string word = text::ascii_lower(key);
    const std::optional<ViewerSubject> subject = subject_named(word);
    if (!subject) return log::warn("qorv", "ОСМОТР: неизвестный вид «{}» — оставляю как было", word);

    if (!app.stand->open) step_onto_stand(app);
    ViewerState& state = *app.stand->open;
    state.view = {.layers = {state.view.layers[SHAPES]}};
    state.editor_shown |= app.switches.stand.editor;
    exhibit(app, *subject, word);
    state.view.distance_m = clamp(framing_distance_m(state.exhibit), 6.0, 300.0);
    if (state.view.layers[SHAPES]) outline(app.stand->shapes, true, subject);
}

void reopen_viewer(App& app) {
    if (!app.stand->open) return;
    const ViewerSubject subject = app.stand->open->exhibit.subject;
    exhibit(app, subject, key_of(subject));
}

void forget_world(Stand& stand) {
    stand.open.reset();
    stand.own_world = false;
}

void execute(App& app, const cmd::ViewerOpen& open) { open_viewer(app, open.kind); }

void execute(App& app, const cmd::ViewerOrbit& orbit) {
    if (!app.stand->open) return;
    StandView& view = app.stand->open->view;
    view.azimuth_deg = std::fmod(std::fmod(f64{orbit.azimuth_deg}, 360) + 360, 360);
    view.elevation_deg = clamp(orbit.elevation_deg, -5.0f, 85.0f);
}

void execute(App& app, const cmd::ViewerZoom& zoom) {
    if (app.stand->open) app.stand->open->view.distance_m = clamp(zoom.distance_m, 0.5f, 1000.0f);
}

void execute(App& app, const cmd::ViewerPhase& phase) {
    const std::optional<Phase> which = look_up(PHASE_NAMES, phase.name);
    if (!app.stand->open || !which) return;
    const f32 value = clamp(phase.t, 0.0f, 1.0f);
    if (std::exchange(app.stand->open->view.phases[*which], value) != value) show_phases(app);
}

void execute(App& app, const cmd::ViewerLayer& layer) {
    Stand& stand = *app.stand;
    const Layer which = look_up(LAYER_NAMES, layer.name).value_or(SHAPES);
    if (stand.open) stand.open->view.layers[which] = layer.on;
    if (which != SHAPES) return;
    stand.shapes.phases.reset();
    if (stand.open)
        outline(stand.shapes, layer.on, stand.open->exhibit.subject);
    else if (layer.on != outlines_anything(stand.shapes))
        outline(stand.shapes, layer.on, std::nullopt);
}

void execute(App& app, const cmd::ViewerParam& param) {
    if (refuses_edits(app) || !app.stand->open) return;
    const std::optional<BuildingKind> kind = kind_of(app.stand->open->exhibit.subject);
    if (!kind) return log::info("qorv", "ПАРАМЕТРЫ: у этого объекта их пока нет (правятся только здания)");
    if (!objects::set_spec_field(*kind, param.key, param.value)) return;
    log::info("qorv", "ПАРАМЕТР {} вида {} → {}", param.key, name_of(*kind), param.value);
    reopen_viewer(app);
}

void execute(App& app, const cmd::ViewerParamsReset&) {
    if (refuses_edits(app)) return;
    objects::clear_spec_overrides();
    log::info("qorv", "ПАРАМЕТРЫ: возвращены исходные");
    reopen_viewer(app);
}

void execute(App& app, const cmd::ViewerShapes& asked) {
    ShapesSwitches& shapes = app.stand->shapes = {.layers = asked.layers, .under = asked.under};
    outline(shapes, asked.on, subject_named(text::trim(asked.kind)));
    if (asked.phase_doors >= 0 && asked.phase_ramp >= 0 && asked.phase_build >= 0)
        shapes.phases = {min(asked.phase_doors, 1.0f), min(asked.phase_ramp, 1.0f), min(asked.phase_build, 1.0f)};
    if (app.stand->open) app.stand->open->view.layers[SHAPES] = asked.on;
}

void apply_stand_switches(App& app) {
    const StandSwitches& switches = app.switches.stand;
    const usize waiting = app.bus.pending.size();
    if (app.world->host.held() && !std::exchange(app.stand->switch_handled, true) && switches.subject)
        app.bus.push(cmd::ViewerOpen{*switches.subject}, SYSTEM);
    for (const auto& [name, value] : switches.phases) app.bus.push(cmd::ViewerPhase{name, value}, SYSTEM);
    if (switches.camera) {
        const auto [azimuth, elevation, distance] = *switches.camera;
        app.bus.push(cmd::ViewerOrbit{azimuth, elevation}, SYSTEM);
        app.bus.push(cmd::ViewerZoom{distance}, SYSTEM);
    }
    for (const std::string& name : switches.layers) app.bus.push(cmd::ViewerLayer{name, true}, SYSTEM);
    if (app.bus.pending.size() > waiting) drain_bus(app);
}

// A worker takes the new table up by itself.
void follow_edited_specs(App& app) {
    World& world = *app.world;
    if (world.match || world.specs->generation == objects::spec_generation()) return;
    world.specs = objects::current_specs();
    if (Simulation* sim = world.host.held()) sim->specs = world.specs;
}

void pose_doors(App& app) {
    const ViewerState& state = *app.stand->open;
    if (!state.snapshot) return;
    const f32 opening = state.view.phases[DOORS];
    for (ShownBuilding& building : app.world->buildings.list) {
        building.doors = {opening, opening};
        building.doors.ports.fill(opening);
    }
}

void update_viewer_camera(App& app) {
    const ViewerState& state = *app.stand->open;
    const Exhibit& exhibit = state.exhibit;
    const DVec3 up = exhibit.position;
    const auto [first, second] = tangent_basis(up);
    const f64 azimuth = radians(state.view.azimuth_deg), elevation = radians(state.view.elevation_deg);
    const DVec3 level = first * std::sin(azimuth) + second * std::cos(azimuth);
    // Foundations and ramps reach below the ground, and here they are seen.
    const DVec3 target = up * (PLANET_RADIUS_M + exhibit.ground_m + (exhibit.low.y + exhibit.high.y) / 2);
    const DVec3 eye = target + state.view.distance_m * (level * std::cos(elevation) + up * std::sin(elevation));

    OrbitCamera& camera = app.view.camera;
    camera.set_focus(up);
    camera.set_altitude(state.view.distance_m);
    camera.ground_m = exhibit.ground_m;
    camera.pose = {eye, target, up, radians(45.0f)};

    if (std::exchange(app.stand->camera_logged, true)) return;
    const auto& buildings = app.world->snapshot->buildings;
    log::info("qorv",
              "ОСМОТР-КАМЕРА: глаз {:.1f} м над сферой, цель {:.1f} м, дистанция {:.1f} м, до первого здания колонии "
              "{:.1f} м",
              length(eye) - PLANET_RADIUS_M, length(target) - PLANET_RADIUS_M, length(eye - target),
              buildings.empty() ? -1 : length(target - buildings[0].pos * (PLANET_RADIUS_M + exhibit.ground_m)));
}

SnapshotPtr snapshot_to_show(const App& app) {
    const std::optional<ViewerState>& state = app.stand->open;
    return state && state->snapshot ? state->snapshot : app.world->host.latest_snapshot();
}

StandLayers stand_layers(const Stand& stand) {
    if (!stand.open) return {};
    const auto& on = stand.open->view.layers;
    const Exhibit& exhibit = stand.open->exhibit;
    return {on[BOUNDS],       on[PORTS],        on[NAVIGATION], on[FIXTURES],
            exhibit.position, exhibit.ground_m, exhibit.low,    exhibit.high};
}

} // namespace vantrel
