#include "app/stand/subject.h"

#include "base/log.h"
#include "bus/shapes_reply.h"
#include "models/solids/hopper_parts.h"
#include "models/solids/robot_parts.h"
#include "models/structures.h"
#include "planet/scatter.h"
#include "planet/site_relief.h"
#include "planet/terrain.h"
#include "simulation/colony/registry.h"
#include "simulation/world/buildings.h"
#include "simulation/world/simulation.h"
#include "simulation/world/spawn.h"

#include <algorithm>

namespace vantrel {
namespace {

using namespace simulation;

constexpr auto BUILDING_KEYS =
    row_per_kind<std::string_view>({"hq", "reactor", "extractor", "workshop", "factory", "warehouse", "pad",
                                    "fuelplant", "compressor", "electrolyzer", "sabatier"});
constexpr std::string_view BROWSING_ORDER[] = {"hq",      "warehouse",  "workshop",     "factory",  "extractor",
                                               "reactor", "compressor", "electrolyzer", "sabatier", "fuelplant",
                                               "pad",     "vantrel",    "hopper",       "rock"};

constexpr f64 ROCK_REACH_M = 300;
constexpr u64 USUAL_ROCK_SEED = 42;

void take_in(Exhibit& exhibit, Vec3 point) {
    Vec3 &low = exhibit.low, &high = exhibit.high;
    low = {min(low.x, point.x), min(low.y, point.y), min(low.z, point.z)};
    high = {max(high.x, point.x), max(high.y, point.y), max(high.z, point.z)};
}

void measure_mesh(Exhibit& exhibit, const Mesh& model, ModelScale scale = {}) {
    exhibit.vertex_count = model.vertices.size();
    for (const auto& [at, normal, colour, anim] : model.vertices) {
        const bool is_effect =
            exhibit.subject == ViewerSubject::Hopper &&
            (anim.x == code(mesh::HopperClass::CrashDecal) || anim.x == code(mesh::HopperClass::Flame));
        if (!is_effect)
            take_in(exhibit, {at.x * f32(scale.radial), at.y * f32(scale.vertical), at.z * f32(scale.radial)});
    }
}

void measure_robot(Exhibit& exhibit) {
    exhibit.vertex_count = mesh::robot_mesh(true).vertices.size();
    for (const CollisionPart& part : mesh::robot_parts()) {
        take_in(exhibit, part.animated_pose({}).centre - part.half_extents({}));
        take_in(exhibit, part.animated_pose({}).centre + part.half_extents({}));
    }
}

DVec3 level_place_near(const Terrain& terrain, DVec3 centre, f64 radius_m) {
    constexpr int HALF_CELLS = 6;
    constexpr f64 CELL_M = 45, COST_PER_CELL = 0.02;
    DVec3 best = centre;
    f64 least = INF;
    for (int i = -HALF_CELLS; i <= HALF_CELLS; ++i)
        for (int j = -HALF_CELLS; j <= HALF_CELLS; ++j) {
            const DVec3 place = point_beside(centre, i * CELL_M, j * CELL_M);
            const HeightSpan span = terrain::ring_height_span(place, radius_m, PLANET_RADIUS_M, terrain);
            const f64 score = span.highest - span.lowest + COST_PER_CELL * std::sqrt(i * i + j * j);
            if (score >= least) continue;
            least = score;
            best = place;
        }
    return best;
}

DVec3 heading_at(DVec3 place) { return tangent_basis(place).first; }

void put_up(Simulation& sim, BuildingKind kind, DVec3 place) {
    add_building(sim, make_building(*sim.specs, kind, 0, place, heading_at(place), BuildingState::Operational));
}

void remove_buildings(Simulation& sim) {
    while (!sim.buildings.empty()) remove_building(sim, sim.buildings.size() - 1);
    rebuild_buildings(sim);
}

void put_robot(Simulation& sim, DVec3 place) {
    const RobotIndex robot = spawn_unit(sim, place, place, 0, 0);
    sim.unit_heading[robot] = heading_at(place);
    sim.unit_state[robot] = UnitState::Idle;
    sim.has_move[robot] = false;
    log::info("qorv", "ОСМОТР: вантрела поставлена номером {}", robot.value);
}

void put_hopper(Simulation& sim, Exhibit& exhibit) {
    const DVec3 place = exhibit.position;
    if (sim.hoppers.empty()) put_up(sim, BuildingKind::LandingPad, place);
    Hopper& hopper = sim.hoppers.front();
    hopper = {.passengers = std::move(hopper.passengers), .side = hopper.side};
    hopper.pos = hopper.launch_from = hopper.launch_to = hopper.body_up = place;
    hopper.heading = hopper.body_forward = heading_at(place);
    hopper.altitude_m = hopper.ground_m;
    exhibit.low.y += hopper.ground_m;
    exhibit.high.y += hopper.ground_m;
    refresh_surroundings(sim, place);
}

void find_rock(const Simulation& sim, Exhibit& exhibit) {
    const auto rock = scatter::nearest_rock(sim.rock_field.value_or(USUAL_ROCK_SEED), exhibit.position,
                                            angle_of_metres(ROCK_REACH_M), exhibit.position);
    if (!rock) return log::warn("qorv", "ОСМОТР: рядом нет ни одного камня — показываю площадку");
    exhibit.position = rock->dir;
    exhibit.low = exhibit.low * f32(rock->half_size_m);
    exhibit.high = exhibit.high * f32(rock->half_size_m);
    log::info("qorv", "ОСМОТР: камень в {:.0f} м от площадки, размер {:.2f} м", rock->distance_m, rock->half_size_m);
}

} // namespace

std::optional<ViewerSubject> subject_named(std::string_view word) {
    if (names_the_robot(word)) return ViewerSubject::Robot;
    if (names_the_hopper(word)) return ViewerSubject::Hopper;
    if (word == "rock" || word == "stone" || word == "камень") return ViewerSubject::Rock;
    const auto kind = building_kind_from_name(word);
    return kind ? std::optional(ViewerSubject(*kind)) : std::nullopt;
}

std::string_view key_of(ViewerSubject subject) {
    if (const auto kind = kind_of(subject)) return BUILDING_KEYS[index_of(*kind)];
    return subject == ViewerSubject::Robot ? "vantrel" : subject == ViewerSubject::Hopper ? "hopper" : "rock";
}

std::string_view title_of(ViewerSubject subject) {
    if (const auto kind = kind_of(subject)) return objects::BUILDING_SPECS[index_of(*kind)].title;
    return subject == ViewerSubject::Robot ? "ВАНТРЕЛА" : subject == ViewerSubject::Hopper ? "ХОППЕР" : "КАМЕНЬ";
}

std::string_view key_beside(std::optional<ViewerSubject> subject, int steps) {
    const i64 place = subject ? std::ranges::find(BROWSING_ORDER, key_of(*subject)) - BROWSING_ORDER : 0;
    return BROWSING_ORDER[wrap(place + steps, i64(std::size(BROWSING_ORDER)))];
}

Exhibit measure(ViewerSubject subject, const SpecTable& specs) {
    Exhibit exhibit{subject, {INF_F, INF_F, INF_F}, {-INF_F, -INF_F, -INF_F}};
    if (const auto kind = kind_of(subject))
        measure_mesh(exhibit, structures::build_building_mesh(*kind), objects::model_scale(specs, *kind));
    if (subject == ViewerSubject::Robot) measure_robot(exhibit);
    if (subject == ViewerSubject::Hopper) measure_mesh(exhibit, mesh::hopper_mesh());
    if (subject == ViewerSubject::Rock) measure_mesh(exhibit, mesh::rock_mesh());
    return exhibit;
}

void put_into(Simulation& sim, Exhibit& exhibit, DVec3 place) {
    const std::optional<BuildingKind> kind = kind_of(exhibit.subject);
    const f64 radius_m = kind ? objects::spec(*sim.specs, *kind).radius : exhibit.length_m() / 2;
    exhibit.position = level_place_near(*sim.terrain, place, radius_m);
    if (kind) {
        remove_buildings(sim);
        put_up(sim, *kind, exhibit.position);
        enable_all_buildings(sim);
    }
    if (exhibit.subject == ViewerSubject::Robot) put_robot(sim, exhibit.position);
    if (exhibit.subject == ViewerSubject::Hopper) put_hopper(sim, exhibit);
    if (exhibit.subject == ViewerSubject::Rock) find_rock(sim, exhibit);
}

void set_phases(Simulation& sim, ViewerSubject subject, const Phases& phases) {
    constexpr f32 FINISHED = 0.999f, LEAST_PROGRESS = 0.02f, LEAST_LEG = 0.05f;
    for (Building& building : sim.buildings) {
        if (building.kind != kind_of(subject)) continue;
        building.state = phases[BUILD] >= FINISHED ? BuildingState::Operational : BuildingState::UnderConstruction;
        building.progress = max(phases[BUILD], LEAST_PROGRESS);
    }
    if (subject != ViewerSubject::Hopper || sim.hoppers.empty()) return;
    Hopper& hopper = sim.hoppers.front();
    hopper.ramp = phases[RAMP];
    hopper.legs = phases[LEGS];
    hopper.leg_lengths.fill((mesh::HOPPER_JOINTS.leg.hip_height + hopper.ground_m) * max(phases[LEGS], LEAST_LEG));
}

SnapshotPtr snapshot_of_subject(Simulation sim, const Exhibit& exhibit) {
    if (!kind_of(exhibit.subject)) remove_buildings(sim);
    sim.hoppers.resize(exhibit.subject == ViewerSubject::Hopper ? 1 : 0);
    refresh_surroundings(sim, exhibit.position);
    std::ranges::fill(sim.unit_state, UnitState::Dead);
    if (exhibit.subject == ViewerSubject::Robot) sim.unit_state.back() = UnitState::Idle;
    return snapshot(sim);
}

} // namespace vantrel
