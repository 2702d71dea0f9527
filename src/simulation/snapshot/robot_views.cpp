#include "simulation/movement/posture.h"
#include "simulation/snapshot/parts.h"
#include "simulation/world/home.h"
#include "simulation/world/war.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr u16 TRANSFER_FROM_TICK = 16; // of a stay at a port
constexpr usize LASER_PAIR_LIMIT = 1500;
constexpr f64 LASER_REACH_SQ = 1.44 * FIRE_RANGE_SQ;

// Resizes before it copies: assignment would allocate anew for every robot that is born.
template <class T>
void copy(const PerRobot<T>& from, std::vector<T>& to) {
    to.resize(from.size());
    std::ranges::copy(from, to.begin());
}

template <class T>
void derive(const Robots& robots, std::vector<T>& to, const auto& value_of) {
    const u32 count = unit_count(robots);
    to.resize(count);
    T* const values = to.data();
    for (u32 unit = 0; unit < count; ++unit) values[unit] = value_of(unit);
}

LoadClass load_class(f32 load, LoadKind kind) {
    if (load <= LOAD_PRESENT) return LoadClass::None;
    if (is_metal(kind)) return LoadClass::Metal;
    const bool fluid = kind == LoadKind::Water || kind == LoadKind::Fuel || is_substance(kind);
    return fluid ? LoadClass::Fluid : LoadClass::Regolith;
}

bool hands_goods_over(const Simulation& sim, u32 unit) {
    const PortIndex port = sim.endpoint[unit];
    return sim.service[unit] >= TRANSFER_FROM_TICK && port.in(sim.ports) && sim.ports[port].ramp_length > 0;
}

void write_arrays(const Simulation& sim, SimSnapshot& out) {
    copy(sim.unit_pos, out.unit_pos);
    copy(sim.unit_heading, out.unit_heading);
    copy(sim.unit_side, out.unit_side);
    copy(sim.unit_health, out.unit_health);
    copy(sim.unit_selected, out.unit_selected);
    copy(sim.unit_phase, out.unit_phase);
    copy(sim.gait_speed, out.gait_speed);
    copy(sim.unit_targeted, out.unit_targeted);
    copy(sim.unit_air, out.unit_air);
    copy(sim.unit_activity, out.unit_activity);
    copy(sim.unit_avatar_pitch, out.avatar_pitch);
    derive(sim, out.unit_state, [&](u32 i) { return sim.unit_aboard[i] ? UnitState::Dead : sim.unit_state[i]; });
    derive(sim, out.ground_height, [&](u32 i) { return acts_in_world(sim, i) ? sim.ground_height[i] : 0.0; });
    derive(sim, out.unit_in_hopper_zone, [&](u32 i) { return sim.unit_in_hopper_zone[i] && acts_in_world(sim, i); });
    derive(sim, out.unit_in_service, [&](u32 i) { return sim.service[i] != 0; });
    derive(sim, out.unit_site_active, [&](u32 i) { return works_at_active_site(sim, i); });
    derive(sim, out.unit_load_class, [&](u32 i) { return load_class(sim.unit_load[i], sim.unit_load_kind[i]); });
    derive(sim, out.unit_at_port, [&](u32 i) { return hands_goods_over(sim, i); });
}

void write_laser_pairs(const Robots& robots, std::vector<LaserPair>& pairs) {
    pairs.clear();
    pairs.reserve(LASER_PAIR_LIMIT);
    for (u32 unit = 0; unit < unit_count(robots) && pairs.size() < LASER_PAIR_LIMIT; ++unit) {
        if (robots.unit_state[unit] != UnitState::Fighting || robots.unit_aboard[unit]) continue;
        const RobotIndex ordered = robots.unit_attack_target[unit];
        const RobotIndex target = ordered ? ordered : robots.unit_auto_target[unit];
        if (target.in(robots.unit_pos) && acts_in_world(robots, target) &&
            chord_squared(robots.unit_pos[unit], robots.unit_pos[target]) <= LASER_REACH_SQ)
            pairs.push_back({unit, target});
    }
}

std::optional<f32> distance_to_goal(const Simulation& sim, u32 unit) {
    if (!sim.has_move[unit]) return std::nullopt;
    return static_cast<f32>(distance_m(sim.unit_pos[unit], sim.unit_goal[unit]));
}

std::optional<SelectedSummary> first_selected(const Simulation& sim) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (sim.unit_selected[unit] && is_alive(sim, unit))
            return SelectedSummary{unit,
                                   order_number(sim, unit),
                                   sim.unit_deposit[unit],
                                   sim.unit_workshop_slot[unit],
                                   sim.unit_build_site[unit],
                                   sim.unit_state[unit],
                                   distance_to_goal(sim, unit)};
    return std::nullopt;
}

u32 count_set(const auto& array) {
    return static_cast<u32>(std::ranges::count_if(array, [](auto entry) { return static_cast<bool>(entry); }));
}

} // namespace

void write_robot_views(const Simulation& sim, SimSnapshot& out) {
    write_arrays(sim, out);
    write_laser_pairs(sim, out.laser_pairs);
    out.selected = first_selected(sim);
    out.selected_count = count_set(sim.unit_selected);
    out.gathering_count = count_set(sim.unit_deposit);
    out.workshop_staff_count = count_set(sim.unit_workshop_slot);
    out.alive = live_counts(sim);
}

} // namespace vantrel::simulation
