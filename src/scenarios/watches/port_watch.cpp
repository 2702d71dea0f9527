// QORV_PORTWATCH=kind films the robots at the doors of one kind of building, and fails if one hands goods over behind
// a closed door. QORV_PORTWATCH=build films a builder.

#include "app/app.h"
#include "app/world/world.h"
#include "base/env.h"
#include "scenarios/harness/steps.h"
#include "scene/camera/inside_pose.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

constexpr u64 PATIENCE_TICKS = 60'000;

std::optional<BuildingKind> kind_named(std::string_view word) {
    using enum BuildingKind;
    constexpr std::pair<std::string_view, BuildingKind> SHORT_NAMES[] = {{"hq", MainBase},
                                                                         {"pad", LandingPad},
                                                                         {"plant", FuelPlant},
                                                                         {"factory", RoboFactory},
                                                                         {"workshop", Fabricator}};
    for (const auto& [name, kind] : SHORT_NAMES)
        if (word == name) return kind;
    for (const BuildingKind kind : BUILDING_KINDS)
        if (kind != Reactor && kind != Extractor && word == text::ascii_lower(name_of(kind))) return kind;
    return std::nullopt;
}

RobotIndex nearest_visitor(const Context& s, const BuildingView& building) {
    using enum Activity;
    constexpr Activity ERRANDS[] = {FetchingCargo, QueueForLoading, QueueForUnloading,
                                    Loading,       Unloading,       CarryingFuel};
    const SimSnapshot& world = s.snapshot();
    RobotIndex nearest;
    f64 least_m = objects::spec(*s.app.world->specs, building.kind).radius + 14;
    for (const u32 unit : live_units(s)) {
        if (!world.unit_at_port[unit] && std::ranges::count(ERRANDS, world.unit_activity[unit]) == 0) continue;
        if (!is_within(world.unit_pos[unit], building.pos, least_m)) continue;
        least_m = distance_m(world.unit_pos[unit], building.pos);
        nearest = unit;
    }
    return nearest;
}

void step_inside(Context& s, const BuildingView& building) {
    if (!s.app.ui.bubbles_hidden) {
        s.app.bus.push(cmd::UiPress{UiButton::StatusBubblesToggle}, {CommandOrigin::System});
        s.drain();
        s.say("PORTWATCH: статус-окна погашены на время съёмки изнутри (вблизи окно закрывает до половины кадра)");
    }
    const World& world = *s.app.world;
    s.app.view.camera.ground_m = world.terrain().height_at(building.pos);
    s.app.view.camera.pose =
        pose_inside_building(*world.specs, {building.kind, building.pos, building.heading}, world.terrain());
}

// Of what the robot stands on, over the ground under the building's centre.
f64 standing_height_m(const World& world, DVec3 robot, DVec3 building) {
    const f64 deck_m = mesh::deck_height_all(world.bodies, robot).value_or(-INF);
    return max(deck_m, world.terrain().height_at(robot)) - world.terrain().height_at(building);
}

Script film_doors(Context& s, BuildingKind kind, u64 wanted) {
    constexpr f64 ALTITUDES_M[] = {40, 26, 15};
    const u64 deadline = s.tick() + PATIENCE_TICKS;
    const bool from_inside = env::is_set("QORV_PORTWATCH_INSIDE");
    u64 taken = 0, open = 0, closed = 0;
    do {
        co_await seconds(0.4);
        const BuildingView* found = nullptr;
        RobotIndex robot;
        while (!(found = finished_building(s, kind)) || !(robot = nearest_visitor(s, *found))) {
            if (s.tick() > deadline && !found) s.nodata("здание вида {} так и не построено", name_of(kind));
            if (s.tick() > deadline) s.nodata("к {} за всё время не подъехала ни одна вантрела", name_of(kind));
            co_await frames(1);
        }
        const BuildingView& building = *found;
        const DVec3 place = s.snapshot().unit_pos[robot];
        const bool inside = s.snapshot().unit_at_port[robot];
        const u8 load = building.activity.load_stub_mask, unload = building.activity.unload_stub_mask;
        if (inside) ++(load || unload ? open : closed);

        const f64 altitude_m = ALTITUDES_M[taken % std::size(ALTITUDES_M)];
        s.app.view.camera.pose.reset();
        show(s, building.pos, altitude_m);
        if (inside && from_inside) step_inside(s, building);
        s.say("PORTWATCH кадр {:02}: {} h={:.0f}м робот #{} d={:.1f}м {} створки L{:#06b}/U{:#06b} статус {} "
              "высота {:.2f}м",
              taken, name_of(kind), altitude_m, robot.value, distance_m(place, building.pos),
              inside ? "ВНУТРИ" : "снаружи", load, unload, int(s.snapshot().unit_activity[robot]),
              standing_height_m(*s.app.world, place, building.pos));
        s.shot(fmt::format("port_{}_{:02}.png", text::ascii_lower(name_of(kind)), taken));
        co_await picture_written();
    } while (++taken < wanted);

    const std::string_view word = closed ? "FAIL" : open ? "OK" : "NODATA";
    s.end(closed ? Verdict::Fail : Verdict::Ok,
          fmt::format("PORTWATCH_RESULT {}: {} кадров {} (робот в воротах при ОТКРЫТОЙ створке {}, при ЗАКРЫТОЙ {}), "
                      "кадры в {}",
                      word, name_of(kind), taken, open, closed, s.folder));
}

RobotIndex first_builder(const Context& s) {
    for (const u32 unit : live_units(s))
        if (s.snapshot().unit_site_active[unit]) return unit;
    return NO_INDEX;
}

Script film_builder(Context& s, u64 wanted) {
    constexpr f64 ALTITUDES_M[] = {40, 18, 10};
    const u64 deadline = s.tick() + PATIENCE_TICKS;
    u64 taken = 0;
    do {
        co_await seconds(0.35);
        co_await until([&] { return first_builder(s) || s.tick() > deadline; });
        const RobotIndex robot = first_builder(s);
        if (!robot) s.nodata("за всё время никто не строил");
        const f64 altitude_m = ALTITUDES_M[taken % std::size(ALTITUDES_M)];
        show(s, s.snapshot().unit_pos[robot], altitude_m);
        s.say("PORTWATCH-СТРОЙКА кадр {:02}: робот #{} h={:.0f}м статус {} шаг {:.2f} (0 = лапы стоят)", taken,
              robot.value, altitude_m, int(s.snapshot().unit_activity[robot]), s.snapshot().gait_speed[robot]);
        s.shot(fmt::format("build_{:02}.png", taken));
        co_await picture_written();
    } while (++taken < wanted);
    s.pass("снято {} кадров стройки, папка {}", taken, s.folder);
}

} // namespace

Script port_watch(Context& s) {
    s.origin = {CommandOrigin::Replay};
    const std::string word = text::ascii_lower(s.value);
    const u64 wanted = env::number<u64>("QORV_PORTWATCHN").value_or(12);
    co_await game_playing(s);
    if (word == "build") co_await film_builder(s, wanted);
    if (const auto kind = kind_named(word)) co_await film_doors(s, *kind, wanted);
}

} // namespace vantrel::scenario
