#include "scene/shadows/shadow_casters.h"

#include "base/log.h"
#include "scene/frame.h"
#include "scene/renderers.h"

namespace vantrel {
namespace {

constexpr f64 BLOBS_BELOW_M = 2400;
constexpr f32 SOLID_SHARE = 0.5f; // of a building's height; above it are masts
constexpr f32 STRENGTH_OF_MODE[] = {0, 0.85f, 1, 1};

usize at_most(usize most, std::optional<u32> capacity) { return capacity ? clamp<usize>(*capacity, 64, most) : most; }

struct Collector {
    Renderers& renderers;
    const Frame& frame;
    const f64 range_m = clamp(1.4 * frame.camera.altitude_m, frame.camera.pose ? 600.0 : 120.0, BLOBS_BELOW_M);
    const ShadowMaps& maps = renderers.shadow_maps;
    BlobShadows& blobs = renderers.shadows.blobs;
    ShadowCounts& counts = renderers.shadows.counts;

    Footing footing(DVec3 place, f64 ground_m, f64 radius_m, f64 height_m) const {
        return {from_eye(frame.view, place, ground_m), to_f32(place), f32(radius_m), f32(height_m)};
    }

    // Never at the cost of another thing's only shadow: these come last.
    void add_lamp_shadows(const Footing& thing, f32 least_distance_m) {
        for (const lights::Lamp& lamp : renderers.lamps.lamps) {
            const Vec3 position = from_eye(frame.view, lamp.dir, lamp.height_m);
            const f32 distance_m = length(reject(thing.base - position, thing.up));
            if (distance_m >= least_distance_m && distance_m < lamp.reach_m && blobs.room() > 0)
                blobs.push_lamp(thing, position, lamp.strength * (1 - square(distance_m / lamp.reach_m)));
        }
    }

    std::optional<Footing> building_in_range(const ShownBuilding& building) const {
        const BuildingSpec& spec = objects::spec(frame.specs, building.kind);
        if (!is_within(building.pos, frame.camera.focus, range_m + spec.radius)) return std::nullopt;
        const f32 built = building.state == BuildingState::Operational ? 1 : clamp(building.progress, 0.05f, 1.0f);
        return footing(building.pos, building.ground_m, 0.8 * spec.radius, SOLID_SHARE * spec.height * built);
    }

    void add_buildings() {
        for (const ShownBuilding& building : frame.buildings)
            if (const auto thing = building_in_range(building)) {
                const bool mapped = maps.covers(thing->base);
                ++counts.buildings_in_range;
                counts.map_boxes += mapped;
                counts.buildings_shadowed += mapped || blobs.push(*thing);
            }
    }

    void add_hoppers() {
        for (const HopperView& hopper : frame.hoppers) {
            if (!is_within(hopper.pos, frame.camera.focus, range_m)) continue;
            const f64 altitude_m = max(hopper.altitude_m, 0.0);
            const Footing thing = footing(hopper.pos, frame.terrain.height_at(hopper.pos),
                                          min(0.06 * altitude_m + 5.5, 30.0), min(altitude_m + 12, 60.0));
            if (maps.covers(thing.base))
                ++counts.map_boxes;
            else
                blobs.push(thing);
        }
    }

    void add_rocks() {
        if (!renderers.switches.rock_shadows) return;
        for (const RockShadowCaster& rock : renderers.rocks.casters()) {
            const Footing thing = footing(rock.dir, rock.ground_m, rock.radius_m, rock.height_m);
            if (maps.covers(thing.base))
                ++counts.map_boxes;
            else if (blobs.room() > 0)
                blobs.push(thing);
        }
    }

    static Footing robot_footing(const units::Instance& robot) {
        const f32 scale = robot.position_scale.w;
        return {xyz(robot.position_scale), xyz(robot.up_phase), 0.62f * scale, 0.8f * scale};
    }

    // In the order in which they are drawn into the map, the nearest kind first.
    void add_robots(std::span<const units::Instance> robots) {
        for (const units::Instance& robot : robots) {
            const Footing thing = robot_footing(robot);
            const bool has_room = counts.units_in_range++ < renderers.shadows.most_mapped_units;
            const bool covered = maps.covers(thing.base), mapped = covered && has_room;
            counts.map_units += mapped;
            counts.map_refused += covered && !has_room;
            if (mapped && blobs.room() > 0) blobs.push_contact(thing);
            counts.units_shadowed += mapped || blobs.push(thing);
        }
    }

    void add_all() {
        add_buildings();
        add_hoppers();
        add_robots(renderers.units.detailed());
        add_robots(renderers.units.simple());
        add_rocks();
        if (renderers.lamps.lamps.empty()) return;
        for (const units::Instance& robot : renderers.units.detailed()) add_lamp_shadows(robot_footing(robot), 0);
        for (const ShownBuilding& building : frame.buildings)
            if (const auto thing = building_in_range(building); thing && may_see(frame.view, thing->base, 100))
                add_lamp_shadows(*thing, 2);
    }
};

f64 largest_height_mismatch_m(const Renderers& renderers, const Frame& frame) {
    f64 largest = 0;
    for (const u32 unit : frame.robots.in_view)
        if (const auto visible = renderers.globe.visible_surface_height(frame.robots.position[unit]))
            largest = max(largest, std::abs(*visible - frame.robots.ground_m[unit]));
    return largest;
}

void print_debug_lines(const Renderers& renderers, const Frame& frame, f32 strength) {
    const ShadowMaps& maps = renderers.shadow_maps;
    const auto& [blobs, counts, most] = renderers.shadows;
    const auto state = [](bool on) { return on ? "вкл" : "выкл"; };
    if (const auto robots = renderers.units.detailed(); maps.objects_on && !robots.empty()) {
        const Vec4 first = robots.front().position_scale;
        const Vec3 mapped = maps.mapped(xyz(first));
        log::print("ТЕНЬ-ЮНИТ: rel=({:.1f},{:.1f},{:.1f}) масштаб {:.2f} → карта ({:.3f},{:.3f},{:.3f})", first.x,
                   first.y, first.z, first.w, mapped.x, mapped.y, mapped.z);
    }
    log::print("ТЕНИ: пятен {} (не влезло {}) · каскад {} (объектов в карте {}, не влезло {}) · зданий в колонии {}, "
               "юнитов {} · сила {:.2f} · высота камеры {:.0f} м · синус высоты солнца {:.2f} · расхождение видимой и "
               "расчётной высоты {:.2f} м",
               blobs.size(), blobs.refused(), state(maps.objects_on), counts.map_units + counts.map_boxes,
               counts.map_refused, frame.buildings.size(), frame.robots.position.size(), strength,
               frame.camera.altitude_m, maps.sin_sun, largest_height_mismatch_m(renderers, frame));
    log::print("ЛАМПЫ: источников в кадре {}", renderers.lamps.lamps.size());
    log::print(
        "ТЕНИ-РЕЛЬЕФ: каскад {} · окно {:.0f} м · тексель {:.1f} м · индексов шапки {} · в ближней карте вантрел {} и "
        "коробок {}",
        state(maps.relief_on), maps.relief.extent_m, maps.relief.texel_m(),
        maps.relief_on ? renderers.globe.cap().indices.count : 0, counts.map_units, counts.map_boxes);
}

} // namespace

Shadows::Shadows(std::optional<u32> capacity)
    : blobs(at_most(16'384, capacity)), most_mapped_units(at_most(4096, capacity)) {}

void update_shadows(Renderers& renderers, const Frame& frame) {
    const DVec3 focus = frame.camera.focus;
    const f64 ground_m = renderers.globe.visible_surface_height(focus).value_or(frame.terrain.height_at(focus));
    renderers.shadow_maps.update(frame, renderers.globe.cap(), ground_m);

    const f32 strength = STRENGTH_OF_MODE[min<usize>(frame.options.shadow_mode, std::size(STRENGTH_OF_MODE) - 1)];
    renderers.shadows.blobs.clear();
    renderers.shadows.counts = {};
    if (strength > 0 && frame.camera.altitude_m < BLOBS_BELOW_M) Collector{renderers, frame}.add_all();
    renderers.shadows.blobs.upload(strength);
    if (renderers.switches.print_shadows) print_debug_lines(renderers, frame, strength);
}

void draw_shadow_maps(Renderers& renderers) {
    renderers.shadow_maps.draw_relief(renderers.globe.cap());
    std::optional<gpu::Pass> pass = renderers.shadow_maps.begin_object_pass();
    if (!pass) return;
    // Casters do not read these blocks, but a strict driver draws nothing while a shader's block has no buffer.
    renderers.lamps.bind(*pass);
    renderers.globe.bind_ground(*pass);
    if (renderers.switches.rock_shadows) {
        renderers.rocks.stones.draw_casters(*pass);
        renderers.deposits.stones.draw_casters(*pass);
    }
    renderers.obstacles.stones.draw_casters(*pass);
    renderers.units.cast(*pass, renderers.shadows.most_mapped_units);
    renderers.structures.cast(*pass);
    renderers.hoppers.cast(*pass);
}

} // namespace vantrel
