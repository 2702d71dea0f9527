#include "models/objects.h"
#include "planet/scatter.h"
#include "simulation/logistics/port_queues.h"
#include "simulation/movement/obstacle_list.h"
#include "simulation/world/port_geometry.h"

#include <algorithm>
#include <ranges>

namespace vantrel::simulation {
namespace {

constexpr f64 SPOT_STEP_M = 3;
constexpr f64 SPOT_GAP_M = 2.16;
constexpr f64 SPOT_CLEARANCE_M = 1.5;
constexpr f64 ROCK_SEARCH_M = 12;

// In steps along the port's facing and across it.
constexpr DVec2 HEADINGS[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
// The second half squeezes in between the wall and a boulder that lies before the door.
constexpr DVec2 HEAD_CHOICES[] = {{0, 0},  {0, 1},  {0, -1},  {1, 0},  {1, 1},   {1, -1},
                                  {-1, 0}, {-1, 1}, {-1, -1}, {-1, 2}, {-1, -2}, {-2, 0}};

struct NearbyRocks : std::vector<RockDisc> {};

bool is_clear_of_rocks(const Simulation& sim, DVec3 point) {
    if (!sim.rock_field) return true;
    std::vector<RockDisc>& rocks = sim.scratch.get<NearbyRocks>();
    rocks.clear();
    scatter::obstacle_rocks(*sim.rock_field, point, angle_of_metres(ROCK_SEARCH_M), rocks);
    scatter::small_rocks(*sim.rock_field, point, angle_of_metres(ROCK_SEARCH_M), rocks);
    return std::ranges::none_of(rocks, [&](const RockDisc& rock) {
        return is_within(point, rock.centre, rock.radius * PLANET_RADIUS_M + SPOT_CLEARANCE_M) &&
               !is_cleared(sim, rock.centre);
    });
}

// The hoppers' footprints end the list.
bool is_under_hopper(const Simulation& sim, DVec3 point) {
    for (const Obstacle& footprint : std::views::reverse(sim.building_obstacles)) {
        if (footprint.owner < 0) break;
        if (is_within(point, footprint.centre, footprint.radius * PLANET_RADIUS_M + SPOT_CLEARANCE_M)) return true;
    }
    return false;
}

void add_spot(PortQueue& queue, const Port& port, DVec2 place_m, int heading) {
    queue.spots.push_back(port_point(port, place_m.x, place_m.y));
    queue.last_m = place_m;
    queue.heading = static_cast<u8>(heading);
}

bool try_spot(const Simulation& sim, PortQueue& queue, const Port& port, DVec2 place_m, int heading) {
    const DVec3 point = port_point(port, place_m.x, place_m.y);
    const bool taken = std::ranges::any_of(queue.spots, [&](DVec3 spot) { return is_within(spot, point, SPOT_GAP_M); });
    if (taken || !queue_spot_clear(sim, point, port.normal)) return false;
    add_spot(queue, port, place_m, heading);
    return true;
}

void start_queue(const Simulation& sim, PortQueue& queue, const Port& port) {
    const DVec2 in_front = beyond_hoppers(sim, port, {port.radius + PORT_FIRST_SPOT_M, 0});
    for (const DVec2 choice : HEAD_CHOICES)
        if (try_spot(sim, queue, port, in_front + choice * SPOT_STEP_M, 0)) return;
    add_spot(queue, port, in_front, 0);
}

// The line runs straight on and bends where something stands in its way.
void extend_queue(const Simulation& sim, PortQueue& queue, const Port& port) {
    const int turn = port.unload ? 1 : -1;
    for (const int bend : {0, turn, -turn, 2}) {
        const int heading = wrap(queue.heading + bend, 4);
        if (try_spot(sim, queue, port, queue.last_m + HEADINGS[heading] * SPOT_STEP_M, heading)) return;
    }
    const f64 along_m = port.radius + PORT_FIRST_SPOT_M + SPOT_STEP_M * static_cast<f64>(queue.spots.size() + 1);
    add_spot(queue, port, {along_m, SPOT_STEP_M * turn}, 0);
}

} // namespace

DVec2 beyond_hoppers(const Simulation& sim, const Port& port, DVec2 place_m) {
    while (is_under_hopper(sim, port_point(port, place_m.x, place_m.y))) place_m.x += 1;
    return place_m;
}

bool queue_spot_clear(const Simulation& sim, DVec3 point, DVec3 own_centre) {
    const auto blocks = [&](BuildingIndex index) {
        const Building& building = sim.buildings[index];
        return is_operational(building) && !is_within(building.normal, own_centre, 0.2) &&
               is_within(building.normal, point, objects::spec(*sim.specs, building.kind).radius + SPOT_CLEARANCE_M);
    };
    return !sim.building_map.first_near(point, sim.specs->widest_radius + SPOT_CLEARANCE_M, blocks) &&
           !is_under_hopper(sim, point) && is_clear_of_rocks(sim, point);
}

void lay_out_queues(Simulation& sim) {
    for (usize port = 0; port < sim.ports.size(); ++port) {
        if (sim.port_waiting[port] == 0) continue;
        PortQueue& queue = sim.port_queues[port];
        while (queue.spots.size() < sim.port_waiting[port]) {
            if (queue.spots.empty())
                start_queue(sim, queue, sim.ports[port]);
            else
                extend_queue(sim, queue, sim.ports[port]);
        }
    }
}

} // namespace vantrel::simulation
