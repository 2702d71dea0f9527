#include "simulation/sites/placement.h"

#include "simulation/sites/deposits.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

constexpr f64 ROCK_SEARCH_BEYOND_WALL_M = 21;
constexpr f64 DEPOSIT_SEARCH_M = 260;

f64 largest_radius_m(const SpecTable& specs) { return std::ranges::max(specs.specs, {}, &BuildingSpec::radius).radius; }

std::vector<RockDisc> rocks_within(const Simulation& sim, DVec3 centre, f64 reach_m) {
    std::vector<RockDisc> rocks;
    if (sim.rock_field) scatter::placement_rocks(*sim.rock_field, centre, angle_of_metres(reach_m), rocks);
    return rocks;
}

SiteSurroundings surroundings_of(const Simulation& sim, DVec3 centre, f64 reach_m) {
    SiteSurroundings around;
    around.specs = sim.specs.get();
    around.terrain = sim.terrain.get();
    for (const Building& building : sim.buildings)
        around.buildings.push_back({building.normal, building.kind, building.faction, building.state, building.health});
    around.add_rocks(rocks_within(sim, centre, reach_m + largest_radius_m(*sim.specs) + ROCK_SEARCH_BEYOND_WALL_M));
    for (const Hopper& hopper : sim.hoppers)
        around.add_hopper_at(hopper.state == HopperState::Flying ? hopper.launch_to : hopper.pos);
    for (const Deposit& deposit : generate_deposits(sim, centre, reach_m + DEPOSIT_SEARCH_M))
        around.deposits.push_back({deposit.normal, deposit.radius_m});
    for (const Deposit& deposit : sim.deposits)
        if (deposit.amount > 0 && is_within(centre, deposit.normal, reach_m + deposit.radius_m))
            around.rich_deposits.push_back({deposit.normal, deposit.radius_m});
    return around;
}

bool could_stand(const Simulation& sim, BuildingKind kind, DVec3 site) {
    constexpr f64 SEARCH_BEYOND_WALL_M = 15;
    const f64 radius_m = objects::spec(*sim.specs, kind).radius;
    const auto overlaps = [&](const RockDisc& rock) {
        return chord(site, rock.centre) < rock.radius + angle_of_metres(radius_m);
    };
    return is_level_ground(*sim.terrain, site, radius_m) &&
           std::ranges::none_of(rocks_within(sim, site, radius_m + SEARCH_BEYOND_WALL_M), overlaps);
}

f32 measure_site(const Simulation& sim, DVec3 point) {
    struct Ring {
        f64 radius_m, first_angle;
    };
    constexpr Ring RINGS[] = {{40, 0.4}, {70, 0.7}};
    constexpr int POINTS_PER_RING = 8;

    if (!could_stand(sim, BuildingKind::Extractor, point)) return 0;
    int good = 0;
    for (const Ring ring : RINGS)
        for (int k = 0; k < POINTS_PER_RING; ++k)
            good += could_stand(sim, BuildingKind::MainBase,
                                point_on_ring(point, ring.radius_m, ring.first_angle + k * TAU / POINTS_PER_RING));
    return f32(good) / (std::size(RINGS) * POINTS_PER_RING);
}

// A score is reused only for the same point and terrain, so a world that has just been
// loaded, and remembers nothing, gives the same answers.
struct SiteScores {
    struct Question {
        DVec3 point;
        std::shared_ptr<const Terrain> terrain;
        SpecTablePtr specs;
        std::optional<u64> rock_field;

        bool operator==(const Question&) const = default;
    };
    std::map<DepositCell, std::pair<Question, f32>> by_cell;
};

} // namespace

PlacementSurvey::PlacementSurvey(const Simulation& sim, Side side, DVec3 centre, f64 reach_m)
    : side_(side), around_(surroundings_of(sim, centre, reach_m)) {
    around_.add_robots(sim, side, centre, reach_m);
}

PlacementRefusal PlacementSurvey::refusal(BuildingKind kind, DVec3 site) const {
    if (const PlacementRefusal reach = reach_refusal(around_, side_, site)) return reach;
    const PlacementRefusal zone =
        kind == BuildingKind::MainBase ? territory_refusal(around_, side_, site) : zone_refusal(around_, side_, site);
    return zone ? zone : check_site_clearance(around_, kind, site);
}

PlacementRefusal placement_refusal(const Simulation& sim, Side side, BuildingKind kind, DVec3 site) {
    return PlacementSurvey(sim, side, site, 0).refusal(kind, site);
}

bool boulder_within(const Simulation& sim, DVec3 place, f64 reach_m) {
    constexpr f64 LARGEST_BOULDER_M = 11;
    std::vector<RockDisc> rocks;
    if (sim.rock_field)
        scatter::obstacle_rocks(*sim.rock_field, place, angle_of_metres(reach_m + LARGEST_BOULDER_M), rocks);
    return std::ranges::any_of(rocks, [&](const RockDisc& rock) {
        return chord(place, rock.centre) < rock.radius + angle_of_metres(reach_m);
    });
}

f32 site_score(const Simulation& sim, DepositCell cell, DVec3 point) {
    const SiteScores::Question question{point, sim.terrain, sim.specs, sim.rock_field};
    auto& known = sim.scratch.get<SiteScores>().by_cell[cell];
    if (known.first != question) known = {question, measure_site(sim, point)};
    return known.second;
}

} // namespace vantrel::simulation
