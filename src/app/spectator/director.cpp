#include "app/spectator/director.h"

#include "ai_commander/view.h"
#include "base/sphere.h"
#include "simulation/snapshot/snapshot.h"

#include <algorithm>

namespace vantrel {
namespace {

using enum DirectorScene;
using Places = std::vector<DVec3>;

struct ShotStyle {
    std::string_view name, caption;
    Places DirectorInput::*places; // the shot ends early once there are none; null when it needs none
    f32 length_s;
    f64 orbit_rate;   // radians per second
    f64 orbit_radius; // in altitudes
    f64 first_altitude_m, last_altitude_m;
};

constexpr ShotStyle STYLES[] = {
    {"PushIn", "СМОТРИМ: СТРОЙКА", &DirectorInput::sites, 16, 0.11, 0.08, 200, 70},
    {"Battle", "СМОТРИМ: БОЙ", &DirectorInput::battles, 20, 0.08, 0.10, 200, 110},
    {"Orbit", "СМОТРИМ: КОЛОНИЯ", &DirectorInput::colonies, 18, 0.20, 0.18, 200, 120},
    {"Follow", "СМОТРИМ: РАБОТА ВАНТРЕЛ", &DirectorInput::workers, 14, 0.11, 0.12, 90, 50},
    {"Establish", "СМОТРИМ: ОБЩИЙ ПЛАН", nullptr, 10, 0.05, 0.15, 520, 320},
};

constexpr usize BEAMS_PER_BATTLE_POINT = 8;
constexpr usize FIRST_WORKERS = 24, MOST_WORKERS = 32, LATER_WORKER_STRIDE = 40;
constexpr f64 HOME_MOVE_M = 300, HOME_SURROUNDINGS_M = 400;
constexpr f32 SHORTEST_SHOT_S = 3, SHORTEST_INTERRUPTED_SHOT_S = 4, EMPTY_SHOT_S = 6;
constexpr f64 FOCUS_EASING_PER_S = 2.2, ALTITUDE_EASING_PER_S = 1.6;

const ShotStyle& style_of(DirectorScene scene) { return STYLES[usize(scene)]; }

void find_workers(const SimSnapshot& snapshot, Places& workers) {
    usize working = 0;
    for (usize i = 0; i < snapshot.unit_pos.size() && workers.size() < MOST_WORKERS; ++i) {
        if (snapshot.unit_state[i] == UnitState::Dead || snapshot.unit_activity[i] == Activity::AwaitingOrders)
            continue;
        if (++working <= FIRST_WORKERS || working % LATER_WORKER_STRIDE == 0) workers.push_back(snapshot.unit_pos[i]);
    }
}

void begin_shot(Director& director, DirectorScene scene, DVec3 target) {
    director.scene = scene;
    director.target = target;
    director.shot_time_s = 0;
    director.shot_length_s = style_of(scene).length_s;
    ++director.shot_count;
}

bool is_anything_near(const DirectorInput& sights, DVec3 home) {
    return std::ranges::any_of(STYLES, [&](const ShotStyle& style) {
        return style.places && std::ranges::any_of(sights.*style.places, [home](DVec3 place) {
                   return is_within(place, home, HOME_SURROUNDINGS_M);
               });
    });
}

void follow_home(Director& director, const DirectorInput& sights, DVec3 home) {
    const bool moved = !director.previous_home || !is_within(*director.previous_home, home, HOME_MOVE_M);
    const bool cut = director.shot_time_s > SHORTEST_INTERRUPTED_SHOT_S && moved && is_anything_near(sights, home);
    if (cut) begin_shot(director, PushIn, home);
    if (cut || !director.previous_home) director.previous_home = home;
}

bool is_shot_over(const Director& director, const DirectorInput& sights) {
    const auto places = style_of(director.scene).places;
    return director.shot_time_s >= director.shot_length_s ||
           (director.shot_time_s > SHORTEST_SHOT_S && places && (sights.*places).empty());
}

void begin_next_shot(Director& director, const DirectorInput& sights) {
    const u32 number = director.shot_count + 1;
    const auto show = [&](DirectorScene scene, const Places& places) {
        begin_shot(director, scene, places[number % places.size()]);
    };
    if (number % 4 == 0 && sights.colonies.size() >= 2) return show(Establish, sights.colonies);
    if (!sights.battles.empty()) return show(Battle, sights.battles);
    if (!sights.sites.empty()) return show(PushIn, sights.sites);
    if (!sights.colonies.empty() && (number % 2 == 0 || sights.workers.empty())) return show(Orbit, sights.colonies);
    if (!sights.workers.empty()) return show(Follow, sights.workers);
    if (sights.home) return begin_shot(director, Establish, *sights.home);
    begin_shot(director, director.scene, director.target);
    director.shot_length_s = EMPTY_SHOT_S;
}

void track_target(Director& director, const DirectorInput& sights) {
    if (director.scene != Battle && director.scene != Follow) return;
    const Places& places = sights.*style_of(director.scene).places;
    if (places.empty()) return;
    director.target = std::ranges::min(places, {}, [&](DVec3 place) { return chord_squared(place, director.target); });
}

void move_camera(Director& director, f32 dt) {
    const ShotStyle& style = style_of(director.scene);
    const DVec3 goal = point_on_ring(director.target, style.orbit_radius * director.altitude_m, director.orbit_angle);
    director.focus = normalize_or(mix(director.focus, goal, 1 - std::exp(-FOCUS_EASING_PER_S * dt)), goal);
    const f64 progress = smoothstep(0.0f, director.shot_length_s, director.shot_time_s);
    const f64 wanted_m = mix(style.first_altitude_m, style.last_altitude_m, progress);
    director.altitude_m = mix(director.altitude_m, wanted_m, 1 - std::exp(-ALTITUDE_EASING_PER_S * dt));
}

std::optional<DVec3> first_sight(const DirectorInput& sights) {
    if (!sights.colonies.empty()) return sights.colonies.front();
    return sights.workers.empty() ? sights.home : sights.workers.front();
}

} // namespace

std::string_view name_of(DirectorScene scene) { return style_of(scene).name; }
std::string_view caption_of(DirectorScene scene) { return style_of(scene).caption; }

void find_sights(const SimSnapshot& snapshot, DirectorInput& sights) {
    for (Places* places : {&sights.sites, &sights.battles, &sights.colonies, &sights.workers}) places->clear();
    for (const BuildingView& building : snapshot.buildings) {
        if (building.state == BuildingState::UnderConstruction) sights.sites.push_back(building.pos);
        if (building.state == BuildingState::Operational && building.kind == BuildingKind::MainBase)
            sights.colonies.push_back(building.pos);
    }
    for (usize i = 0; i < snapshot.laser_pairs.size(); i += BEAMS_PER_BATTLE_POINT)
        if (const RobotIndex shooter = snapshot.laser_pairs[i].shooter; shooter.in(snapshot.unit_pos))
            sights.battles.push_back(snapshot.unit_pos[shooter]);
    find_workers(snapshot, sights.workers);
    const auto& view = snapshot.kept_ai_views[snapshot.kept_ai_views[0] ? 0 : 1];
    sights.home = view ? std::optional(normalize(view->camera.focus)) : std::nullopt;
}

std::optional<DirectorCamera> Director::step(f32 dt, const DirectorInput& sights) {
    if (!started) {
        const auto first = first_sight(sights);
        if (!first) return std::nullopt;
        focus = target = *first;
        started = true;
    }
    shot_time_s += dt;
    orbit_angle += style_of(scene).orbit_rate * dt;
    if (sights.home) follow_home(*this, sights, *sights.home);
    if (is_shot_over(*this, sights)) begin_next_shot(*this, sights);
    track_target(*this, sights);
    move_camera(*this, dt);
    return DirectorCamera{focus, clamp(altitude_m, 60.0, 20'000.0)};
}

} // namespace vantrel
