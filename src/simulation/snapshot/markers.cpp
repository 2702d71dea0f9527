#include "simulation/movement/group_move.h"
#include "simulation/navigation/arcs.h"
#include "simulation/snapshot/parts.h"
#include "simulation/world/home.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 ETA_FROM_M = 1000;

// The robots that share a move group or a deposit.
struct Party {
    u32 key = 0;
    RobotIndex first;
    DVec3 position_sum;
};

struct MarkerScratch {
    std::vector<Party> marching; // by ascending key
    std::vector<Party> gathering;
};

void join(std::vector<Party>& parties, u32 key, RobotIndex unit, DVec3 position) {
    auto party = std::ranges::lower_bound(parties, key, {}, &Party::key);
    if (party == parties.end() || party->key != key) party = parties.insert(party, {key, unit});
    party->position_sum += position;
}

void form_parties(const Simulation& sim, MarkerScratch& parties) {
    parties.marching.clear();
    parties.gathering.clear();
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!acts_in_world(sim, unit)) continue;
        if (sim.has_move[unit] && order_number(sim, unit) != 0)
            join(parties.marching, sim.unit_group_id[unit], unit, sim.unit_pos[unit]);
        if (sim.unit_gathering[unit] && sim.unit_deposit[unit].in(sim.deposits))
            join(parties.gathering, sim.unit_deposit[unit], unit, sim.unit_pos[unit]);
    }
}

// Makes a marker of the points added since the last one.
OrderMarker& close_marker(SimSnapshot& out, DVec3 target, Side side) {
    const u32 first = out.markers.empty() ? 0 : out.markers.back().first_point + out.markers.back().point_count;
    return out.markers.emplace_back(
        OrderMarker{first, static_cast<u32>(out.marker_points.size()) - first, target, side});
}

const MoveGroup* routed_group(const Simulation& sim, GroupId id) {
    const MoveGroup* group = find_group(sim, id);
    return group && group->path.size() >= 2 ? group : nullptr;
}

void add_rest_of_path(const MoveGroup& group, std::vector<DVec3>& points) {
    points.push_back(walk_polyline(group.path, group.progress).position);
    f64 along = 0;
    for (usize k = 1; k < group.path.size(); ++k) {
        along += central_angle(group.path[k - 1], group.path[k]);
        if (along > group.progress + 1e-12) points.push_back(group.path[k]);
    }
}

void add_march_marker(const Simulation& sim, const Party& party, SimSnapshot& out) {
    const DVec3 target = sim.unit_move_target[party.first];
    const MoveGroup* group = routed_group(sim, party.key);
    const DVec3 origin = group ? group->path.front() : normalize_or(party.position_sum, target);
    const usize points_before = out.marker_points.size();
    if (group)
        add_rest_of_path(*group, out.marker_points);
    else
        out.marker_points.push_back(origin);
    if (out.marker_points.size() < points_before + 2) out.marker_points.push_back(target);

    OrderMarker& marker = close_marker(out, target, sim.unit_side[party.first]);
    if (distance_m(origin, target) < ETA_FROM_M) return;
    const f64 way_m = polyline_length(points_of(out, marker)) * PLANET_RADIUS_M;
    marker.eta_s = max(saturate_cast<u32>(std::ceil(way_m / UNIT_SPEED_M_S)), 1u);
}

void add_gather_marker(const Simulation& sim, const Party& party, SimSnapshot& out) {
    const Deposit& deposit = sim.deposits[party.key];
    const DVec3 from = normalize_or(party.position_sum, deposit.normal);
    const f64 away = central_angle(from, deposit.normal);
    const f64 radius = angle_of_metres(deposit.radius_m);
    if (away <= radius) return;
    out.marker_points.push_back(from);
    out.marker_points.push_back(normalize(deposit.normal + (from - deposit.normal) * (radius / away)));
    close_marker(out, deposit.normal, sim.unit_side[party.first]).gathering = true;
}

} // namespace

void write_markers(const Simulation& sim, SimSnapshot& out) {
    auto& parties = sim.scratch.get<MarkerScratch>();
    form_parties(sim, parties);
    out.markers.clear();
    out.marker_points.clear();
    for (const Party& party : parties.marching) add_march_marker(sim, party, out);
    for (const Party& party : parties.gathering) add_gather_marker(sim, party, out);
}

} // namespace vantrel::simulation
