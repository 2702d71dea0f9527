#include "scene/shown_building.h"

#include "models/clearings.h"
#include "models/mesh/port_stubs.h"
#include "planet/terrain.h"

#include <utility>

namespace vantrel {
namespace {

constexpr f32 OPENING_PER_S = 3.8f, CLOSING_PER_S = 2.2f;
constexpr f32 RELEASE_S = 1.1f;
constexpr f64 DOOR_SENSES_M = 6.5, BUILDING_REACH_M = 40;

void move_door(f32& opening, bool wanted, f32 dt) {
    opening = clamp(opening + (wanted ? OPENING_PER_S : -CLOSING_PER_S) * dt, 0.0f, 1.0f);
}

void move_doors(ShownBuilding& building, bool robot_released, f32 dt) {
    const bool working = building.state == BuildingState::Operational && building.kind != BuildingKind::Reactor;
    const BuildingPortFlags asked = working ? building.activity : BuildingPortFlags{};
    Doors& doors = building.doors;
    move_door(doors.load_gate, asked.port_load_active, dt);
    move_door(doors.unload_gate, asked.port_unload_active, dt);
    if (building.kind == BuildingKind::Warehouse) {
        const u32 mask = (asked.load_stub_mask & 15u) | u32{asked.unload_stub_mask} << 4;
        for (usize i = 0; i < doors.ports.size(); ++i) move_door(doors.ports[i], mask >> i & 1, dt);
    }
    if (building.kind != BuildingKind::RoboFactory) return;
    doors.release_s = working && robot_released ? RELEASE_S : max(doors.release_s - dt, 0.0f);
    if (doors.release_s > 0) doors.load_gate = max(doors.load_gate, std::sin((1 - doors.release_s / RELEASE_S) * PI_F));
}

} // namespace

BodyPhases gate_openings(const ShownBuilding& building) {
    if (building.state != BuildingState::Operational) return {.build = clamp(building.progress, 0.0f, 1.0f)};
    if (building.kind == BuildingKind::Warehouse) return {.doors = building.doors.ports, .build = 1};
    return {.doors = {building.doors.load_gate, building.doors.unload_gate}, .build = 1};
}

void list_clearings(std::span<const ShownBuilding> buildings, const SpecTable& specs,
                    std::vector<Clearing>& clearings) {
    clearings.clear();
    for (const ShownBuilding& building : buildings)
        if (building.state != BuildingState::Ghost)
            clearings.push_back(objects::clearing_of(specs, building.kind, building.pos));
}

void refresh_buildings(ShownBuildings& shown, const SimSnapshot& snapshot, const SpecTable& specs, f32 dt) {
    const bool same_sizes = std::exchange(shown.spec_generation, specs.generation) == specs.generation;
    const PerSide<u32> built_before = shown.robots_built.value_or(snapshot.vantrel_built);
    shown.robots_built = snapshot.vantrel_built;
    shown.list.resize(snapshot.buildings.size());
    for (usize i = 0; i < shown.list.size(); ++i) {
        const BuildingView& view = snapshot.buildings[i];
        ShownBuilding& building = shown.list[i];
        const bool alike = building.kind == view.kind && building.side == view.side;
        const bool stands =
            same_sizes && building.kind == view.kind && building.pos == view.pos && building.heading == view.heading;
        if (!alike) building.doors = {};
        if (!stands) {
            building.ground_m = snapshot.terrain->height_at(view.pos);
            building.pose =
                mesh::building_pose(specs, view.kind, view.pos, view.heading, *snapshot.terrain, Tilt::WithGround);
        }
        static_cast<BuildingView&>(building) = view;
        move_doors(building, snapshot.vantrel_built[view.side] > built_before[view.side], dt);
    }
}

void open_doors_near(ShownBuildings& shown, const SpecTable& specs, DVec3 place, f32 dt) {
    for (ShownBuilding& building : shown.list) {
        if (building.state != BuildingState::Operational || !is_within(building.pos, place, BUILDING_REACH_M)) continue;
        const f64 scale = angle_of_metres(objects::model_scale(specs, building.kind).radial);
        const DVec3 right = cross(building.pos, building.heading);
        const auto stubs = mesh::port_stubs_for_kind(building.kind);
        Doors& doors = building.doors;
        for (usize i = 0; i < stubs.size(); ++i) {
            const DVec3 door =
                offset_on_sphere(building.pos, right, building.heading, scale * stubs[i].x, scale * stubs[i].z);
            f32& opening = building.kind == BuildingKind::Warehouse ? doors.ports[i]
                           : i == 0                                 ? doors.load_gate
                                                                    : doors.unload_gate;
            if (is_within(door, place, DOOR_SENSES_M))
                opening = min(opening + (CLOSING_PER_S + OPENING_PER_S) * dt, 1.0f);
        }
    }
}

} // namespace vantrel
