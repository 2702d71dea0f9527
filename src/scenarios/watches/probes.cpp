// Probes that change nothing and never end. Once a minute each tells all that it has seen since the start.
//   QORV_LATPROBE  how far robots stray on the lanes before doors, how near they pass walls, and how level the halls
//                  are, into which only a driven robot goes: carriers stop in the doorway
//   QORV_DECKPERF  what it costs to find the decks under their feet

#include "app/app.h"
#include "app/world/world.h"
#include "base/clock.h"
#include "base/env.h"
#include "models/port_zones.h"
#include "scenarios/harness/context.h"
#include "scenarios/watches/lanes.h"

#include <algorithm>
#include <map>

namespace vantrel::scenario {
namespace {

constexpr f64 REPORT_EVERY_S = 60;
constexpr f64 LEVEL_FLOOR_M = 0.05;

// The nearest that a passer-by came to a building's middle, from its side and from its front or back.
struct Approach {
    std::optional<f64> across_m, along_m;
};

struct Halls {
    u64 probes = 0;
    f64 worst_rise_m = 0;
    BuildingKind kind = BuildingKind::MainBase;
    Vec3 where; // in the building's frame
};

struct Seen {
    f64 seconds = 0;
    usize most_served = 0;
    std::map<std::pair<bool, usize>, std::map<u32, f64>> widest_m; // by being served and door, then by robot
    std::map<BuildingKind, Approach> approaches;
    Halls halls;
};

void note_hall(Halls& halls, const InteriorBox& hall, const PlacedBody& body, DVec3 place, Vec3 local) {
    if (std::abs(local.x) > hall.half_width * hall.radial_scale) return;
    if (std::abs(local.z) > hall.half_depth * hall.radial_scale) return;
    const std::optional<f64> deck_m = mesh::deck_height_all({&body, 1}, place);
    if (!deck_m) return;
    ++halls.probes;
    const f64 rise_m = body.frame.local_point(place * (PLANET_RADIUS_M + *deck_m)).y - hall.floor * hall.vertical_scale;
    if (rise_m > halls.worst_rise_m) halls = {halls.probes, rise_m, *body.kind, local};
}

// The body is made here, since the world keeps only those near the camera.
void note_building(Seen& seen, const World& world, const ShownBuilding& building) {
    const SimSnapshot& shown = *world.snapshot;
    const PlacedBody body = mesh::building_body(*world.specs, building.kind, building.pose, gate_openings(building));
    const f64 scale = objects::model_scale(*world.specs, building.kind).radial;
    const std::span<const PortStub> doors = mesh::port_stubs_for_kind(building.kind);
    for (u32 unit = 0; unit < shown.unit_pos.size(); ++unit) {
        const DVec3 place = shown.unit_pos[unit];
        if (shown.unit_state[unit] == UnitState::Dead || !is_within(place, building.pos, mesh::PORT_ZONE_RANGE_M))
            continue;
        const DVec3 feet = place * (PLANET_RADIUS_M + world.terrain().height_at(place));
        const Vec3 local = body.frame.local_point(feet);
        const bool served = shown.unit_in_service[unit] != 0;
        for (usize door = 0; door < doors.size(); ++door) {
            const LanePoint point = lane_point(body.frame, scale, doors[door], feet);
            if (!is_on_lane(point, doors[door].half_width * scale)) continue;
            f64& widest = seen.widest_m[{served, door}][unit];
            widest = max(widest, std::abs(point.across));
        }
        if (!served) {
            Approach& approach = seen.approaches[building.kind];
            std::optional<f64>& nearest = std::abs(local.x) > std::abs(local.z) ? approach.across_m : approach.along_m;
            nearest = min(nearest.value_or(INF), f64{length(local)});
        }
        if (const auto& hall = mesh::interior_box(*world.specs, building.kind))
            note_hall(seen.halls, *hall, body, place, local);
    }
}

void note_frame(Seen& seen, const World& world) {
    const std::vector<u8>& served = world.snapshot->unit_in_service;
    seen.most_served = max(seen.most_served, served.size() - usize(std::ranges::count(served, 0)));
    for (const ShownBuilding& building : world.buildings.list) note_building(seen, world, building);
}

void print_approaches(const Context& s, const Seen& seen, const SpecTable& specs) {
    for (const auto& [kind, approach] : seen.approaches) {
        if (!approach.across_m) continue;
        const auto& footprint = mesh::part_footprint(specs, kind);
        s.say("  ПОДХОД к {}: поперёк {:.2f} м, вдоль {:.2f} м                  (кольцо застройки {:.2f}, обход {})",
              name_of(kind), *approach.across_m, approach.along_m.value_or(INF), objects::spec(specs, kind).radius,
              footprint ? fmt::format("Some(({:.2f}, {:.2f}))", footprint->half_x, footprint->half_z) : "None");
    }
}

void print_lanes(const Context& s, const Seen& seen, const Curb& curb, bool served) {
    const std::string_view title = served ? "ЗАЕЗЖАЮЩИЕ (на рампе)" : "ПРОХОЖИЕ (мимо)";
    bool any = false;
    for (const auto& [lane, robots] : seen.widest_m) {
        if (lane.first != served) continue;
        any = true;
        f64 widest = 0;
        for (const auto& [unit, across_m] : robots) widest = max(widest, across_m);
        s.say("  {} порт {}: {} роботов, максимум от оси {:.3f} м → {}", title, lane.second, robots.size(), widest,
              curb.contact(widest));
    }
    if (!any) s.say("  {}: ни одного за прогон — по ним замер НЕ снят", title);
}

void print_report(const Context& s, const Seen& seen, const SpecTable& specs) {
    usize on_lanes = 0;
    for (const auto& [lane, robots] : seen.widest_m) on_lanes += robots.size();
    s.say("LATPROBE: {:.0f} с, seed {}, роботов на дорожках {}", seen.seconds,
          env::get("QORV_SEED").value_or("случайный"), on_lanes);
    s.say("  контроль фильтра: за прогон порты обслуживали {} роботов (ноль = фильтр слеп)", seen.most_served);
    const Halls& halls = seen.halls;
    s.say("  ВНУТРИ ЗАЛА: проб {}, худший подъём опоры над полом {:.3f} м у {}              "
          "(поперёк {:+.2f}, вдоль {:+.2f}, высота {:+.2f}){}",
          halls.probes, halls.worst_rise_m, name_of(halls.kind), halls.where.x, halls.where.z, halls.where.y,
          halls.worst_rise_m > LEVEL_FLOOR_M ? " ⛔ робот идёт внутри вверх по невидимому склону" : " — пол ровный");
    print_approaches(s, seen, specs);
    const Curb curb(objects::model_scale(specs, BuildingKind::Warehouse).radial);
    s.say("  пороги: точка опоры встаёт на бордюр с {:.3f} м, край лапы задевает его с {:.3f} м", curb.stands_on_m,
          curb.brushes_m);
    for (const bool served : {true, false}) print_lanes(s, seen, curb, served);
}

struct DeckQueries {
    u64 count = 0;
    f64 spent_ms = 0;
};

// Of each robot beside a building, as the renderer does for its feet.
void ask_for_decks(DeckQueries& queries, const World& world) {
    std::vector<std::pair<const PlacedBody*, DVec3>> asked;
    for (const PlacedBody& body : world.bodies)
        for (const DVec3 place : world.snapshot->unit_pos)
            if (is_within(place, normalize(body.frame.origin), mesh::PORT_ZONE_RANGE_M))
                asked.emplace_back(&body, place);
    const f64 begun_ms = steady_clock_ms();
    for (const auto& [body, place] : asked) mesh::deck_height_all({body, 1}, place);
    queries.spent_ms += steady_clock_ms() - begun_ms;
    queries.count += asked.size();
}

} // namespace

Script lane_probe(Context& s) {
    s.owes_verdict = false;
    Seen seen;
    for (f64 due_s = REPORT_EVERY_S;;) {
        co_await frames(1);
        if (!s.app.world) continue;
        note_frame(seen, *s.app.world);
        seen.seconds += s.dt();
        if (seen.seconds < due_s) continue;
        print_report(s, seen, *s.app.world->specs);
        due_s += REPORT_EVERY_S;
    }
}

Script deck_cost(Context& s) {
    s.owes_verdict = false;
    DeckQueries queries;
    for (f64 due_s = REPORT_EVERY_S;;) {
        co_await frames(1);
        if (s.app.world) ask_for_decks(queries, *s.app.world);
        if (s.played_s() < due_s) continue;
        s.say("DECKPERF: {:.0f} с, запросов {}, всего {:.1f} мс, по {:.0f} нс", s.played_s(), queries.count,
              queries.spent_ms, 1e6 * queries.spent_ms / f64(max<u64>(queries.count, 1)));
        due_s += REPORT_EVERY_S;
    }
}

} // namespace vantrel::scenario
