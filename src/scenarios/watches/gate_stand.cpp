// QORV_GATESTAND examines the doors of a Warehouse on the steepest site that will take one: pictures from above and
// through a robot's eyes, and measurements of lanes and ramps for a person to read. With QORV_GATEWATCH it follows
// carriers instead, and fails if a door is shut under a robot or open for nobody.

#include "app/app.h"
#include "app/world/world.h"
#include "base/env.h"
#include "models/mesh/port_stubs.h"
#include "models/port_zones.h"
#include "scenarios/colonies/test_colony.h"
#include "scenarios/harness/steps.h"
#include "scenarios/watches/lanes.h"

#include <map>

namespace vantrel::scenario {
namespace {

constexpr BuildingKind KIND = BuildingKind::Warehouse;

struct Warehouse {
    Warehouse(const World& world, DVec3 place, DVec3 facing)
        : specs(world.specs), terrain(world.snapshot->terrain), site(place), heading(facing),
          scale(objects::model_scale(*specs, KIND).radial), radius_m(objects::spec(*specs, KIND).radius),
          pose(mesh::building_pose(*specs, KIND, site, heading, *terrain, Tilt::WithGround)) {}

    f64 ground_m(DVec3 place) const { return terrain->height_at(place); }
    DVec3 on_ground(DVec3 place) const { return place * (PLANET_RADIUS_M + ground_m(place)); }
    f64 half_width_m() const { return doors[0].half_width * scale; }

    LanePoint in_lane(const PortStub& door, DVec3 ground_point) const {
        return lane_point(pose, scale, door, ground_point);
    }

    // Of the first door.
    DVec3 place_of(LanePoint point) const {
        return normalize(pose.origin + (doors[0].x * scale + point.across) * pose.right +
                         (doors[0].z * scale + point.out) * pose.forward);
    }

    SpecTablePtr specs;
    std::shared_ptr<const Terrain> terrain;
    std::vector<PlacedBody> bodies; // as they were shown when the ramp was measured
    DVec3 site, heading;
    f64 scale, radius_m;
    BodyFrame pose;
    std::span<const PortStub> doors = mesh::port_stubs_for_kind(KIND);
};

// Lanes

struct Lanes {
    std::map<std::pair<bool, usize>, std::map<u32, f64>> widest_m; // by entering and door, then by robot
    f64 measured_s = 0;
};

void measure_lanes(const Context& s, const Warehouse& warehouse, Lanes& lanes) {
    if (!building_at(s, warehouse.site)) return;
    const SimSnapshot& world = s.snapshot();
    lanes.measured_s += s.dt();
    for (u32 unit = 0; unit < world.unit_pos.size(); ++unit) {
        if (!is_within(world.unit_pos[unit], warehouse.site, mesh::PORT_ZONE_RANGE_M)) continue;
        const DVec3 feet = warehouse.on_ground(world.unit_pos[unit]);
        for (usize door = 0; door < warehouse.doors.size(); ++door) {
            const auto [out, across] = warehouse.in_lane(warehouse.doors[door], feet);
            if (!is_on_lane({out, across}, warehouse.half_width_m())) continue;
            f64& widest = lanes.widest_m[{world.unit_in_service[unit] != 0, door}][unit];
            widest = max(widest, std::abs(across));
        }
    }
}

std::string_view contact_with_curb(const Warehouse& warehouse, f64 across_m) {
    if (across_m > warehouse.half_width_m() - 0.02)
        return "робот СХОДИТ с полотна — мера упёрлась в край, вопрос не про бордюр";
    return Curb(warehouse.scale).contact(across_m);
}

void print_lanes(const Context& s, const Warehouse& warehouse, const Lanes& lanes) {
    std::array<usize, 2> seen{};
    for (const auto& [lane, robots] : lanes.widest_m) seen[lane.first] += robots.size();
    s.say("GATESTAND замер поперёк дорожки: {:.0f} с, seed {}, роботов на дорожках {}", lanes.measured_s,
          env::get("QORV_SEED").value_or("случайный"), seen[0] + seen[1]);
    for (const bool entering : {true, false})
        if (seen[entering] == 0)
            s.say("  {}: за {:.0f} с ни одного — замер по ним НЕ снят",
                  entering ? "ЗАЕЗЖАЮЩИЕ (на рампе)" : "ПРОХОЖИЕ (мимо)", lanes.measured_s);
    for (const auto& [lane, robots] : lanes.widest_m) {
        f64 widest = 0;
        for (const auto& [unit, across_m] : robots) widest = max(widest, across_m);
        s.say("  {} порт {}: {} роботов, максимум от оси {:.3f} м (полотно ±{:.3f}) → {}",
              lane.first ? "ЗАЕЗЖАЮЩИЙ" : "прохожий", lane.second, robots.size(), widest, warehouse.half_width_m(),
              contact_with_curb(warehouse, widest));
    }
}

// The ramp

// Over the ground: the deck on which the picture stands robots, and the one that a probe of the solids finds.
struct Decks {
    std::optional<f64> drawn, solid;
};

Decks decks_at(const Warehouse& warehouse, DVec3 place) {
    Decks decks;
    if (const auto deck_m = mesh::deck_height_all(warehouse.bodies, place))
        decks.drawn = *deck_m - warehouse.ground_m(place);
    for (const PlacedBody& body : warehouse.bodies) {
        if (body.kind != KIND) continue;
        const DeckProbe probe = collision::deck_height_at(body.solids->parts, body.frame, warehouse.on_ground(place),
                                                          body.phases, body.half_extent);
        if (probe.hit) decks.solid = probe.deck_offset;
    }
    return decks;
}

void print_model(const Context& s, const Warehouse& warehouse, DVec3 model, DVec3 aim) {
    const f64 ground_m = warehouse.ground_m(model);
    const std::optional<f64> deck = decks_at(warehouse, model).drawn;
    s.say("GATESTAND замер: модель в {:.1f} м от цели рампы, грунт {:.2f} м, настил {} м (настил−грунт={:.2f} м)",
          distance_m(model, aim), ground_m, deck ? fmt::format("Some({:.2f})", ground_m + *deck) : "None",
          deck.value_or(0));
}

void print_profile(const Context& s, const Warehouse& warehouse) {
    constexpr std::pair<f64, std::string_view> STATIONS[] = {
        {-0.5, "полметра внутрь"}, {0, "порог ворот"}, {4, "середина"}, {7, "дальше по спуску"}, {10, "дальний конец"}};
    s.say("GATESTAND профиль дорожки (порт 0, вдоль оси ворот):");
    for (const auto& [out, label] : STATIONS) {
        const auto [drawn, solid] = decks_at(warehouse, warehouse.place_of({out}));
        if (drawn && solid)
            s.say("  {:>18}: дельта старая {:+6.2f}  формы {:+6.2f}  расхождение {:+.3f} м", label, *drawn, *solid,
                  *solid - *drawn);
        else if (drawn)
            s.say("  {:>18}: дельта старая {:+6.2f}  формы НАСТИЛА НЕ ВИДЯТ", label, *drawn);
        else if (solid)
            s.say("  {:>18}: старая настила НЕТ, формы дают {:+6.2f}", label, *solid);
        else
            s.say("  {:>18}: настила нет ни у кого", label);
    }
}

// How far out the ramp goes into the slope.
std::optional<f64> crossing_m(const Warehouse& warehouse) {
    const auto deck = [&](f64 out) { return decks_at(warehouse, warehouse.place_of({out})).drawn; };
    f64 above = 0, below = 10;
    if (!(deck(above) > 0) || !deck(below) || deck(below) > 0) return std::nullopt;
    for (int halving = 0; halving < 24; ++halving) {
        const f64 middle = (above + below) / 2;
        (deck(middle) > 0 ? above : below) = middle;
    }
    return (above + below) / 2;
}

void print_section(const Context& s, const Warehouse& warehouse, std::string_view label, f64 out) {
    const f64 half = warehouse.half_width_m();
    for (const f64 share : {-0.95, 0.95}) {
        const DVec3 point = warehouse.on_ground(warehouse.place_of({out, share * half}));
        const f64 across = warehouse.in_lane(warehouse.doors[0], point).across;
        s.say("  проба k={:+.2f}: смещение от оси {:+.3f} м, полуширина полотна {:.3f} м → {}", share, across, half,
              std::abs(across) <= half ? "ВНУТРИ" : "ЗА КРАЕМ");
    }
    std::string cells;
    for (const f64 share : {-0.95, -0.5, 0.0, 0.5, 0.95}) {
        const auto [drawn, solid] = decks_at(warehouse, warehouse.place_of({out, share * half}));
        cells += fmt::format("{}{}/{}", cells.empty() ? "" : "  ", drawn ? fmt::format("{:+.2f}", *drawn) : "  нет",
                             solid ? fmt::format("{:+.2f}", *solid) : "нет");
    }
    s.say("  поперёк на «{}» старая/формы (край→центр→край): {}", label, cells);
}

void print_ramp(const Context& s, const Warehouse& warehouse) {
    print_profile(s, warehouse);
    const std::optional<f64> crossing = crossing_m(warehouse);
    if (crossing)
        s.say("  ПЕРЕСЕЧЕНИЕ со склоном: {:.2f} м от порога наружу", *crossing);
    else
        s.say("  ПЕРЕСЕЧЕНИЕ со склоном: не найдено на 0..10 м");
    print_section(s, warehouse, "порог", 0);
    print_section(s, warehouse, "пересечение", crossing.value_or(5));
}

// The plain run

Script film_from_above(Context& s, DVec3 site) {
    for (int frame = 0; frame < 8; ++frame) {
        co_await seconds(3.5);
        show(s, site, 44);
        s.say("GATESTAND top {}: кадр захода сверху → {}", frame, s.shot(fmt::format("top_{:02}.png", frame)));
    }
    co_await picture_written();
}

void send(Context& s, u32 robot, DVec3 place) {
    s.push(cmd::Select{{robot}});
    s.push(cmd::Move{place});
}

Script film_through_eyes(Context& s, u32 observer) {
    s.push(cmd::Select{{observer}});
    s.push(cmd::UiPress{UiButton::FirstPersonToggle});
    s.drain();
    s.say("GATESTAND 6: вход в FP наблюдателем через BUS");
    co_await seconds(1.5);
    const bool entered = co_await comes_true([&] { return s.app.view.mode == ViewMode::FirstPerson; }, 4.5);
    if (!entered) co_return s.say("GATESTAND: FP не включился — финал по кадрам сверху");
    s.push(cmd::AvatarCtl{.id = observer, .pitch = 0.1f});
    for (int frame = 0; frame < 6; ++frame) {
        co_await seconds(2);
        s.say("GATESTAND fp {}: FP-кадр фасада склада → {}", frame, s.shot(fmt::format("fp_{:02}.png", frame)));
    }
    co_await picture_written();
    s.push(cmd::UiPress{UiButton::FirstPersonToggle});
}

// One robot stands on the first ramp, and another looks at it from below.
Script pose_and_measure(Context& s, Warehouse& warehouse, const Lanes& lanes) {
    const f64 ramp_m = mesh::RAMP_REACH * warehouse.scale;
    const DVec3 on_ramp = warehouse.place_of({0.3 * ramp_m}), lookout = warehouse.place_of({ramp_m + 8});
    const u32 model = u32(s.snapshot().unit_pos.size()), observer = model + 1;
    s.push(cmd::DebugSpawn{on_ramp, 1, 0});
    s.push(cmd::DebugSpawn{warehouse.place_of({ramp_m + 34}), 1, 0});
    s.push(cmd::CameraFocus{warehouse.site});
    s.say("GATESTAND 3: спавн модели+наблюдателя (было {} юнитов) через BUS", model);
    const bool born = co_await comes_true([&] { return s.snapshot().unit_pos.size() > observer; }, 14);
    if (!born)
        co_return s.say(
            "GATESTAND диаг: total={}, base_count={}, модель/наблюдатель не появились — финал по кадрам сверху",
            s.snapshot().unit_pos.size(), model);
    send(s, model, on_ramp);
    send(s, observer, lookout);
    s.say("GATESTAND 4: модель #{} → на рампу, наблюдатель #{} → ниже к воротам", model, observer);
    co_await comes_true([&] { return s.unit_distance_to(lookout, observer) < 3.5; }, 30);
    s.say("GATESTAND 5: наблюдатель у склада (или таймаут) → FP");

    warehouse.bodies = s.app.world->bodies;
    print_model(s, warehouse, s.ask(query::UnitPose{model}).normal, on_ramp);
    print_lanes(s, warehouse, lanes);
    print_ramp(s, warehouse);
    co_await film_through_eyes(s, observer);
}

// The watch

struct Tally {
    u32 series = 0, good = 0, bad = 0;
};

RobotIndex passing_carrier(const Context& s, const Warehouse& warehouse) {
    RobotIndex nearest;
    f64 least_m = warehouse.radius_m + 12;
    for (const u32 unit : live_units(s)) {
        const f64 away_m = distance_m(s.snapshot().unit_pos[unit], warehouse.site);
        if (s.snapshot().unit_state[unit] != UnitState::Walking || away_m <= warehouse.radius_m - 1 ||
            away_m >= least_m)
            continue;
        least_m = away_m;
        nearest = unit;
    }
    return nearest;
}

struct DoorMasks {
    u32 open = 0, occupied = 0, stood_on = 0;
};

DoorMasks door_masks(const Context& s, const Warehouse& warehouse, const BuildingPortFlags& flags) {
    DoorMasks masks{u32(flags.unload_stub_mask << warehouse.doors.size() / 2 | flags.load_stub_mask)};
    std::vector<DVec3> robots;
    for (const u32 unit : live_units(s)) robots.push_back(s.snapshot().unit_pos[unit]);
    masks.occupied = mesh::port_zone_mask(KIND, warehouse.site, warehouse.heading, warehouse.scale, robots);
    for (const DVec3 robot : robots) {
        // Most of a ramp is buried. Who walks over that part stands on the ground, and is no guest of its door.
        const auto door = mesh::port_at_point(*warehouse.specs, KIND, warehouse.pose, robot);
        if (door && mesh::deck_height_all(s.app.world->bodies, robot) > warehouse.ground_m(robot))
            masks.stood_on |= 1u << *door;
    }
    return masks;
}

Script follow_carrier(Context& s, const Warehouse& warehouse, RobotIndex carrier, Tally& tally) {
    constexpr u32 LONGEST_SERIES = 60;
    show(s, warehouse.site, 40);
    s.say("GATEWATCH: слежу за носильщиком #{} у ворот склада", carrier.value);
    u32 frame = 0;
    for (f64 away_m = 0; frame < LONGEST_SERIES && away_m <= warehouse.radius_m + 16; ++frame) {
        co_await seconds(0.35);
        const bool alive = s.snapshot().unit_state[carrier] != UnitState::Dead;
        away_m = alive ? distance_m(s.snapshot().unit_pos[carrier], warehouse.site) : 1e9;
        show(s, warehouse.site, 40);
        s.shot(fmt::format("watch_{}_{:02}.png", tally.series, frame));
        const BuildingView* building = building_at(s, warehouse.site);
        if (!building) continue;
        const auto [open, occupied, stood_on] = door_masks(s, warehouse, building->activity);
        const u32 closed = stood_on & ~open, wasted = open & ~occupied;
        ++(closed || wasted ? tally.bad : tally.good);
        if (closed || wasted)
            s.say("GATEWATCH кадр {}_{:02}: ПРОБЛЕМА — закрыто под роботом {:#010b}, открыто впустую {:#010b} "
                  "(ворота {:#010b}, занято {:#010b})",
                  tally.series, frame, closed, wasted, open, occupied);
        else
            s.say("GATEWATCH кадр {}_{:02}: ворота {:#010b} — все с роботами, лишних открытых нет "
                  "(следим за #{}, d={:.1f} м)",
                  tally.series, frame, open, carrier.value, away_m);
    }
    s.say("GATEWATCH: серия #{} завершена ({} кадров)", tally.series++, frame);
}

Script watch_doors(Context& s, const Warehouse& warehouse) {
    constexpr u32 ENOUGH_SERIES = 4;
    Tally tally;
    for (;;) {
        RobotIndex carrier;
        co_await comes_true([&] { return bool(carrier = passing_carrier(s, warehouse)); },
                            tally.series < ENOUGH_SERIES ? 600 : 0);
        if (!carrier) break;
        co_await follow_carrier(s, warehouse, carrier, tally);
    }
    const std::string_view word = tally.bad ? "FAIL" : tally.good ? "OK" : "NODATA";
    s.end(tally.bad ? Verdict::Fail : Verdict::Ok,
          fmt::format("GATEWATCH_RESULT {}: серий {}, кадров у ворот {} (створка открыта {}, ЗАКРЫТА {}), кадры в {}",
                      word, tally.series, tally.good + tally.bad, tally.good, tally.bad, s.folder));
}

} // namespace

Script gate_stand(Context& s) {
    co_await seconds(0.5);
    if (const auto error = make_folder(s)) s.fail("папка кадров {}: {}", s.folder, *error);
    s.say("GATESTAND 1: «Играть» через BUS");
    co_await start_game(s);
    Warehouse warehouse(*s.app.world, s.colony->site_of(KIND), s.colony->heading);
    Lanes lanes;
    const auto watch = s.watch([&] { measure_lanes(s, warehouse, lanes); });

    co_await until(
        [&] {
            return s.ask(query::BuildingNear{warehouse.site, 6}).operational;
        },
        160, "склад не достроился за 160 с");
    s.look_at(warehouse.site, 60);
    s.push(cmd::AiCameraLook{0, warehouse.site, 120});
    s.say("GATESTAND 2: склад готов (BuildingNear), камера наведена через BUS");
    co_await seconds(30);

    if (env::is_set("QORV_GATEWATCH")) co_await watch_doors(s, warehouse);
    co_await film_from_above(s, warehouse.site);
    co_await pose_and_measure(s, warehouse, lanes);
    s.pass("кадры в {}", s.folder);
}

} // namespace vantrel::scenario
