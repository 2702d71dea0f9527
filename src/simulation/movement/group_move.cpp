#include "simulation/movement/group_move.h"

#include "base/log.h"
#include "simulation/movement/path_planning.h"
#include "simulation/movement/phases.h"
#include "simulation/navigation/arcs.h"
#include "simulation/navigation/formation.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 LOOKAHEAD_BEYOND_FORMATION_M = 50;

// The robots of one order.
struct Party {
    std::span<const RobotIndex> units;
    std::vector<DVec3> positions;
    DVec3 centroid;
    f64 radius_m = 0;
};

// For each group, the least progress among its walkers; infinite without one.
struct Stragglers {
    std::vector<f64> progress;
};

Party muster(const Simulation& sim, std::span<const RobotIndex> units) {
    Party party{.units = units};
    DVec3 sum;
    for (const RobotIndex unit : units) sum += party.positions.emplace_back(sim.unit_pos[unit]);
    party.centroid = normalize_or(sum, party.positions.front());
    for (const DVec3 position : party.positions)
        party.radius_m = max(party.radius_m, distance_m(position, party.centroid));
    return party;
}

std::vector<Obstacle> obstacles_on_the_way(const Simulation& sim, const Party& party, DVec3 target) {
    const f64 reach_m =
        min(0.1 * static_cast<f64>(party.units.size()) + 0.5 * distance_m(party.centroid, target) + 600, 8800.0);
    return obstacles_around(sim, normalize_or(party.centroid + target, party.centroid), reach_m, min(reach_m, 900.0));
}

void print_slot_obstacles(usize units, DVec3 target, std::span<const Obstacle> obstacles) {
    std::string first_four;
    for (const Obstacle& obstacle : obstacles.first(min(obstacles.size(), usize{4}))) {
        first_four += fmt::format("{}r={:.1f}м d={:.1f}м", first_four.empty() ? "" : ", ",
                                  obstacle.radius * PLANET_RADIUS_M, distance_m(obstacle.centre, target));
    }
    log::print("СЛОТЫ: юнитов {}, препятствий у цели {} [{}]", units, obstacles.size(), first_four);
}

GroupId claim_group_id(Simulation& sim) {
    const GroupId id = sim.group_counter;
    if (++sim.group_counter == 0) sim.group_counter = 1;
    return id;
}

// Returns the formation's radius in metres.
f64 assign_slots(Simulation& sim, const Party& party, GroupId id, DVec3 target, std::span<const Obstacle> obstacles) {
    const std::vector<Obstacle> at_target = obstacles_near_formation(target, party.units.size(), obstacles);
    if (sim.config.movedbg) print_slot_obstacles(party.units.size(), target, at_target);
    const std::vector<FormationSlot> slots = formation_slots(target, party.units.size(), at_target, UNIT_CLEARANCE);
    const std::vector<u32> slot_of = match_slots(target, party.centroid, party.positions, slots);
    f64 formation_radius_m = 0;
    for (const FormationSlot& slot : slots)
        formation_radius_m = max(formation_radius_m, distance_m(slot.position, target));

    for (usize k = 0; k < party.units.size(); ++k) {
        const RobotIndex unit = party.units[k];
        sim.unit_goal[unit] = slots[slot_of[k]].position;
        if (sim.exit_ticks[unit] != 0) sim.exit_slot[unit] = sim.unit_goal[unit]; // once it is outside
        sim.unit_slot_offset[unit] = slots[slot_of[k]].offset;
        sim.has_move[unit] = 1;
        sim.unit_attack_target[unit] = NO_INDEX;
        sim.unit_attack_building[unit] = NO_INDEX;
        sim.unit_group_id[unit] = id;
        sim.unit_move_target[unit] = target;
        sim.unit_lookahead[unit] = formation_radius_m + LOOKAHEAD_BEYOND_FORMATION_M;
        sim.unit_stall_ticks[unit] = 0;
        sim.unit_best_gap[unit] = NO_DISTANCE;
    }
    return formation_radius_m;
}

MoveGroup plan_route(Simulation& sim, const Party& party, DVec3 target, std::span<const Obstacle> obstacles) {
    MoveGroup group{.path = {party.centroid, target}};
    if (!sim.config.noflow)
        group.flow =
            FlowField::build(target, party.centroid, obstacles, UNIT_CLEARANCE, party.radius_m + FlowField::MARGIN_M);
    if (way_blocked(party.centroid, target, obstacles, sim.counters) && group.flow)
        group.path = route_through(*group.flow, party.centroid, obstacles, sim.counters);
    group.length = polyline_length(group.path);
    return group;
}

// Each robot keeps the lane beside the route in which it stands at the start, or the outermost that the formation will
// fill. Farther out it would be torn aside at every corner of the route.
void assign_lanes(Simulation& sim, const Party& party, f64 formation_radius_m, MoveGroup& group) {
    const f64 outermost = angle_of_metres(formation_radius_m);
    const DVec3 start = group.path[0];
    const DVec3 ahead = tangent_toward(start, group.path[1]);
    const DVec3 beside = normalize(cross(start, ahead));
    group.progress = group.length;
    for (const RobotIndex unit : party.units) {
        sim.unit_path_progress[unit] = clamp(dot(sim.unit_pos[unit] - start, ahead), 0.0, group.length);
        sim.unit_path_lateral[unit] = clamp(dot(sim.unit_pos[unit] - start, beside), -outermost, outermost);
        group.progress = min(group.progress, sim.unit_path_progress[unit]);
    }
}

void store_group(Simulation& sim, MoveGroup group) {
    std::erase_if(sim.groups, [&](const MoveGroup& other) { return other.id == group.id; });
    const auto place = std::ranges::lower_bound(sim.groups, group.id, {}, &MoveGroup::id);
    sim.groups.insert(place, std::move(group));
}

const std::vector<f64>& find_stragglers(const Simulation& sim) {
    std::vector<f64>& least = sim.scratch.get<Stragglers>().progress;
    least.assign(sim.groups.size(), INF);
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!sim.has_move[unit] || !is_alive(sim, unit)) continue;
        const MoveGroup* group = find_group(sim, sim.unit_group_id[unit]);
        if (!group) continue;
        f64& progress = least[static_cast<usize>(group - sim.groups.data())];
        progress = min(progress, sim.unit_path_progress[unit]);
    }
    return least;
}

void drop_groups_without_walkers(Simulation& sim, const std::vector<f64>& stragglers) {
    for (usize k = sim.groups.size(); k-- > 0;) {
        if (stragglers[k] == INF) sim.groups.erase(sim.groups.begin() + static_cast<std::ptrdiff_t>(k));
    }
}

} // namespace

void order_move(Simulation& sim, DVec3 target, std::span<const RobotIndex> units) {
    if (units.empty()) return;
    const Party party = muster(sim, units);
    const std::vector<Obstacle> obstacles = obstacles_on_the_way(sim, party, target);

    MoveGroup group = plan_route(sim, party, target, obstacles);
    group.id = claim_group_id(sim);
    const f64 formation_radius_m = assign_slots(sim, party, group.id, target, obstacles);
    assign_lanes(sim, party, formation_radius_m, group);
    store_group(sim, std::move(group));
    drop_groups_without_walkers(sim, find_stragglers(sim));
}

const MoveGroup* find_group(const Simulation& sim, GroupId id) {
    const auto group = std::ranges::lower_bound(sim.groups, id, {}, &MoveGroup::id);
    return group != sim.groups.end() && group->id == id ? &*group : nullptr;
}

void update_group_progress(Simulation& sim) {
    if (sim.groups.empty()) return;
    const std::vector<f64>& stragglers = find_stragglers(sim);
    for (usize k = 0; k < sim.groups.size(); ++k) sim.groups[k].progress = max(sim.groups[k].progress, stragglers[k]);
    drop_groups_without_walkers(sim, stragglers);
}

} // namespace vantrel::simulation
