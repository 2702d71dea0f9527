// Two films of whatever game is being played. QORV_ZONEWATCH shows the headquarters from a list of heights.
// QORV_COLONYWATCH flies round every colony of both sides now and then, takes its census, and never ends.

#include "base/env.h"
#include "base/sphere.h"
#include "scenarios/harness/steps.h"

#include <map>

namespace vantrel::scenario {
namespace {

constexpr f64 COLONY_RADIUS_M = 260;
constexpr auto SHORT_NAMES =
    row_per_kind<std::string_view>({"штаб", "реактор", "экстрактор", "цех", "фабрика", "склад", "пад", "криозавод",
                                    "компрессор", "электролизёр", "сабатье"});

struct Viewpoint {
    std::string_view name;
    f64 east_m, north_m, altitude_m, wait_s;
};
constexpr Viewpoint VIEWPOINTS[] = {{"top", 0, 0, 120, 2.2},
                                    {"n", 0, 90, 45, 0.8},
                                    {"e", 90, 0, 45, 0.8},
                                    {"s", 0, -90, 45, 0.8},
                                    {"w", -90, 0, 45, 0.8}};

struct Colony {
    Side side;
    u32 number; // within its side
    DVec3 centre;
};

std::vector<Colony> colonies_of(const SimSnapshot& world) {
    std::vector<Colony> colonies;
    for (const Side side : BOTH_SIDES)
        for (u32 number = 0; const BuildingView& building : world.buildings)
            if (building.kind == BuildingKind::MainBase && building.side == side)
                colonies.push_back({side, number++, building.pos});
    return colonies;
}

void print_side(const Context& s, Side side) {
    const SimSnapshot& world = s.snapshot();
    const Resources& stock = world.resources[side];
    s.say("COLONYWATCH сторона {}: юнитов {} построено {} очередь {} рег {:.0f} мет {:.0f} вода {:.0f} энерго {:+.0f} "
          "фабр_металл {:.0f}",
          side, live_units(s, side).size(), world.vantrel_built[side], world.spawn_queue[side], stock.regolith,
          stock.metal, stock.water, world.power_balance[side], world.factory_metal[side]);
}

void print_census(const Context& s, const Colony& colony) {
    const SimSnapshot& world = s.snapshot();
    u32 residents = 0, built = 0, building_sites = 0;
    std::map<Activity, u32> doing;
    for (const u32 unit : live_units(s, colony.side)) {
        if (!is_within(world.unit_pos[unit], colony.centre, COLONY_RADIUS_M)) continue;
        ++residents;
        ++doing[world.unit_activity[unit]];
    }
    std::map<std::string_view, u32> kinds;
    for (const BuildingView& building : world.buildings) {
        if (building.side != colony.side || !is_within(building.pos, colony.centre, COLONY_RADIUS_M)) continue;
        ++(building.state == BuildingState::Operational ? built : building_sites);
        ++kinds[SHORT_NAMES[index_of(building.kind)]];
    }
    std::string list;
    for (const auto& [name, count] : kinds) list += fmt::format("{}{}×{}", list.empty() ? "" : " ", name, count);

    using enum Activity;
    const u32 idle = doing[AwaitingOrders] + doing[Reserve] + doing[WarehouseFull];
    const bool crowded = residents > 9 && residents < 2 * idle;
    s.say("COLONYWATCH f={} c={:02} жителей {} (ждут {}, резерв {}, склад_полон {}, охрана {}, заняты {}) "
          "зданий {}+{}стр [{}]{}",
          colony.side, colony.number, residents, doing[AwaitingOrders], doing[Reserve], doing[WarehouseFull],
          doing[Guarding], residents - idle - doing[Guarding], built, building_sites, list,
          residents == 0 ? " ПУСТАЯ-КОЛОНИЯ"
          : crowded      ? " ПРОБЛЕМА-ТОЛПА"
                         : "");
}

Script fly_round(Context& s, u32 flight, Colony colony) {
    for (const Viewpoint& view : VIEWPOINTS) {
        co_await seconds(0.2);
        show(s, point_beside(colony.centre, view.east_m, view.north_m), view.altitude_m);
        co_await seconds(view.wait_s);
        if (&view == VIEWPOINTS) print_census(s, colony);
        s.shot(fmt::format("cw_r{:03}_f{}_c{:02}_{}.png", flight, colony.side, colony.number, view.name));
        co_await picture_written();
    }
}

std::vector<f64> zone_altitudes() {
    const std::string given = env::get("QORV_ZONEWATCH_ALTS").value_or("");
    std::vector<f64> altitudes;
    for (const std::string_view piece : text::split(given, ','))
        if (const auto value = text::parse<f64>(text::trim(piece)); value && std::isfinite(*value))
            altitudes.push_back(*value);
    return altitudes.empty() ? std::vector<f64>{90, 160, 260, 400, 600, 900, 1300} : altitudes;
}

} // namespace

Script colony_watch(Context& s) {
    s.origin = {CommandOrigin::Replay};
    s.owes_verdict = false;
    const f32 period_s = env::number<f32>("QORV_COLONYWATCH_PERIOD").value_or(240);
    for (u32 flight = 1;; ++flight) {
        co_await game_playing(s);
        co_await seconds(max(period_s, 0.01f));
        const std::vector<Colony> colonies = colonies_of(s.snapshot());
        for (const Side side : BOTH_SIDES) print_side(s, side);
        s.say("COLONYWATCH цикл {}: колоний в облёте {} (кадров {})", flight, colonies.size(),
              colonies.size() * std::size(VIEWPOINTS));
        for (const Colony& colony : colonies) co_await fly_round(s, flight, colony);
    }
}

Script zone_watch(Context& s) {
    s.origin = {CommandOrigin::Replay};
    const std::vector<f64> altitudes = zone_altitudes();
    co_await until([&] { return s.is_playing() && finished_building(s, BuildingKind::MainBase); });
    const DVec3 headquarters = finished_building(s, BuildingKind::MainBase)->pos;
    std::string list;
    for (const f64 altitude_m : altitudes)
        list += fmt::format("{}{}{}", list.empty() ? "" : ", ", altitude_m,
                            altitude_m == std::floor(altitude_m) ? ".0" : "");
    s.say("ZONEWATCH: штаб найден, снимаю плёнку зоны с высот [{}]", list);

    for (usize index = 0; index < altitudes.size(); ++index) {
        co_await seconds(0.2);
        show(s, headquarters, altitudes[index]);
        co_await seconds(2);
        s.shot(fmt::format("zone_{:02}_{:05.0f}m.png", index, altitudes[index]));
        s.say("ZONEWATCH кадр {}: высота {:.0f} м", index, altitudes[index]);
        co_await picture_written();
    }
    s.end(Verdict::Ok, fmt::format("ZONEWATCH_RESULT кадров {} в {} — разобрать плёнку зоны глазами на каждой высоте",
                                   altitudes.size(), s.folder));
}

} // namespace vantrel::scenario
