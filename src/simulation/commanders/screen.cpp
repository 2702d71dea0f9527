#include "simulation/commanders/screen.h"

#include "ai_commander/camera.h"
#include "ai_commander/geometry.h"
#include "models/objects.h"
#include "simulation/logistics/port_activity.h"
#include "simulation/logistics/stores.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/placement.h"
#include "simulation/world/holds.h"
#include "simulation/world/hopper_stance.h"
#include "simulation/world/simulation.h"

#include <algorithm>

namespace vantrel::simulation {
namespace {

using ai_commander::closer_than;
using ai_commander::no_farther_than;

constexpr f64 ROBOT_SIGHT_M = 8'000;
constexpr f64 DEPOSIT_SIGHT_M = 12'000;
constexpr f64 BUILDING_SIGHT_M = 60'000;
constexpr usize MOST_FAR_ROBOTS = 512;
constexpr usize SCORES_PER_VIEW = 12;
constexpr f32 BUILDABLE_SCORE = 0.5f;
constexpr f64 PAD_SIGHT_M = 100;
constexpr f64 HIGHEST_GRID_ALTITUDE_M = 4'000;
constexpr int GRID_HALF_WIDTH = 6; // cells

// A passenger can do nothing, so it never counts as free.
UnitRole role_from_afar(const Simulation& sim, u32 unit) {
    if (held_by(sim, unit, hold::Site)) return UnitRole::Building;
    if (held_by(sim, unit, hold::Deposit)) return UnitRole::Gathering;
    if (held_by(sim, unit, hold::Carrier)) return UnitRole::Carrier;
    return held_by(sim, unit, hold::Walking | hold::Aboard) ? UnitRole::Moving : UnitRole::Free;
}

UnitRole role_in_sight(const Simulation& sim, u32 unit) {
    const UnitState state = sim.unit_state[unit];
    if (held_by(sim, unit, hold::Driven)) return UnitRole::Avatar;
    if (held_by(sim, unit, hold::Attack) || state == UnitState::Fighting) return UnitRole::Fighting;
    const UnitRole role = role_from_afar(sim, unit);
    return role == UnitRole::Free && state == UnitState::Walking ? UnitRole::Moving : role;
}

void show_robots(const Simulation& sim, AiWorldView& view) {
    const f64 sight_m = min(view.camera.radius_m, ROBOT_SIGHT_M);
    const auto record = [&](u32 unit, UnitRole role) {
        return AiVisibleUnit{unit,
                             sim.unit_side[unit],
                             sim.unit_pos[unit],
                             sim.unit_heading[unit],
                             sim.unit_state[unit],
                             sim.unit_health[unit],
                             role};
    };
    view.own_far.reserve(min<usize>(unit_count(sim), MOST_FAR_ROBOTS));
    for (u32 unit = 0; unit < unit_count(sim); ++unit) {
        if (!is_alive(sim, unit)) continue;
        const bool own = sim.unit_side[unit] == view.faction;
        view.vantrel_alive += own;
        if (no_farther_than(sim.unit_pos[unit], view.camera.focus, sight_m))
            view.units.push_back(record(unit, role_in_sight(sim, unit)));
        else if (own && view.own_far.size() < MOST_FAR_ROBOTS)
            view.own_far.push_back(record(unit, role_from_afar(sim, unit)));
    }
}

void show_workshop(const FactionState& faction, AiVisibleBuilding& shown) {
    const auto workshop = std::ranges::find(faction.workshop_buildings, BuildingIndex(shown.index));
    if (workshop == faction.workshop_buildings.end()) return;
    const auto slot = workshop - faction.workshop_buildings.begin();
    shown.ws_regolith = faction.workshop_regolith[slot];
    shown.ws_metal = faction.workshop_metal[slot];
}

AiVisibleBuilding visible_building(const Simulation& sim, u32 index, const BuildingPortFlags& ports) {
    const Building& building = sim.buildings[index];
    AiVisibleBuilding shown{.index = index,
                            .kind = building.kind,
                            .faction = building.faction,
                            .normal = building.normal,
                            .health = building.health,
                            .max_health = objects::spec(*sim.specs, building.kind).health,
                            .powered = building.powered,
                            .enabled = building.enabled,
                            .carriers = building.carriers,
                            .port_load_active = ports.port_load_active,
                            .port_unload_active = ports.port_unload_active,
                            .port_load_transfer_active = ports.port_load_transfer_active,
                            .port_unload_transfer_active = ports.port_unload_transfer_active};
    if (!is_operational(building)) shown.construction = building.progress;
    if (is_store(building.kind))
        shown.store_frac =
            clamp(content_of(building, Good::Regolith) / store_capacity(building.kind, Good::Regolith), 0.0f, 1.0f);
    if (building.kind == BuildingKind::Fabricator) show_workshop(sim.sides[building.faction], shown);
    return shown;
}

void show_buildings(const Simulation& sim, AiWorldView& view) {
    struct Buffers {
        std::vector<BuildingPortFlags> ports;
    };
    auto& ports = sim.scratch.get<Buffers>().ports;
    port_activity(sim, ports);
    const f64 sight_m = min(view.camera.radius_m, BUILDING_SIGHT_M);
    for (u32 index = 0; index < sim.buildings.size(); ++index) {
        const Building& building = sim.buildings[index];
        if (building.faction == view.faction) view.spawn_queue = saturating_add(view.spawn_queue, building.queued);
        if (no_farther_than(building.normal, view.camera.focus, sight_m))
            view.buildings.push_back(visible_building(sim, index, ports[index]));
    }
}

// Judging a site takes long, so each view judges only a few, those nearest to its focus.
void score_some_sites(Simulation& sim, std::vector<Deposit> deposits, DVec3 focus) {
    std::erase_if(deposits, [&](const Deposit& deposit) { return sim.site_scores.contains(deposit.cell); });
    std::ranges::stable_sort(deposits, {},
                             [&](const Deposit& deposit) { return chord_squared(deposit.normal, focus); });
    deposits.resize(min(deposits.size(), SCORES_PER_VIEW));
    for (const Deposit& deposit : deposits)
        sim.site_scores[deposit.cell] = site_score(sim, deposit.cell, deposit.normal);
}

// Generated anew for each view: that costs too little to be worth a cache.
void show_deposits(Simulation& sim, AiWorldView& view) {
    const std::vector<Deposit> deposits =
        generate_deposits(sim, view.camera.focus, min(view.camera.radius_m, DEPOSIT_SIGHT_M));
    score_some_sites(sim, deposits, view.camera.focus);
    for (const Deposit& deposit : deposits) {
        const auto score = sim.site_scores.find(deposit.cell);
        view.deposits.push_back({deposit.cell, deposit.normal, deposit.radius_m, deposit.kind, amount_now(sim, deposit),
                                 deposit.max, score != sim.site_scores.end() && score->second >= BUILDABLE_SCORE});
    }
}

std::optional<u32> pad_of(const Simulation& sim, const Hopper& hopper) {
    for (u32 index = 0; index < sim.buildings.size(); ++index) {
        const Building& pad = sim.buildings[index];
        if (pad.kind == BuildingKind::LandingPad && pad.faction == hopper.side && is_operational(pad) &&
            no_farther_than(pad.normal, hopper.pos, PAD_SIGHT_M))
            return index;
    }
    return {};
}

void show_hoppers(const Simulation& sim, AiWorldView& view) {
    for (const Hopper& hopper : sim.hoppers) {
        if (hopper.side != view.faction && !no_farther_than(hopper.pos, view.camera.focus, view.camera.radius_m))
            continue;
        const auto eta_s = static_cast<f32>(max(hopper.flight_duration - hopper.flight_time, 0.0));
        view.hoppers.push_back({hopper.side, hopper.pos, hopper.altitude_m, hopper.state, hopper.fuel_kg,
                                hopper.refuel_kg_s, static_cast<u32>(hopper.passengers.size()), eta_s,
                                pad_of(sim, hopper), ramp_is_open(hopper)});
    }
}

AiSiteGrid survey_sites(const Simulation& sim, Side side, DVec3 focus, f64 spacing_m) {
    const DVec3 centre = normalize(focus);
    const auto [first, second] = tangent_basis(centre);
    const PlacementSurvey survey(sim, side, centre, 1.5 * GRID_HALF_WIDTH * spacing_m);
    AiSiteGrid grid{focus, spacing_m};
    for (int row = -GRID_HALF_WIDTH; row <= GRID_HALF_WIDTH; ++row)
        for (int column = -GRID_HALF_WIDTH; column <= GRID_HALF_WIDTH; ++column) {
            const DVec3 cell = offset_on_sphere(centre, first, second, angle_of_metres(column * spacing_m),
                                                angle_of_metres(row * spacing_m));
            grid.cells.push_back({cell, !survey.refusal(BuildingKind::Warehouse, cell)});
        }
    return grid;
}

void show_site_grid(Simulation& sim, AiWorldView& view) {
    if (view.camera.altitude_m > HIGHEST_GRID_ALTITUDE_M) return;
    const f64 spacing_m = clamp(0.06 * view.camera.altitude_m, 18.0, 60.0);
    AiSiteGrid& grid = sim.ai_site_grids[view.faction];
    if (!closer_than(grid.centre, view.camera.focus, spacing_m / 2) || std::abs(grid.spacing_m - spacing_m) >= 1)
        grid = survey_sites(sim, view.faction, view.camera.focus, spacing_m);
    view.site_grid = grid.cells;
}

} // namespace

AiWorldView ai_screen(Simulation& sim, Side side) {
    const AiCamera& camera = sim.ai_cameras[side];
    const FactionState& faction = sim.sides[side];
    AiWorldView view{.tick = sim.tick,
                     .faction = side,
                     .camera = ai_commander::camera_view(camera),
                     .resources = faction.resources,
                     .regolith_capacity = side_capacity(faction, Good::Regolith),
                     .power_balance = faction.derived.e_produce - faction.derived.e_consume,
                     .vantrel_built = faction.vantrel_built,
                     .spawn_queue = faction.queue_count,
                     .war_mode = sim.at_war};
    if (!sim.last_refusal[side].reason.empty()) view.build_deny = sim.last_refusal[side];
    show_robots(sim, view);
    show_buildings(sim, view);
    show_deposits(sim, view);
    show_hoppers(sim, view);
    show_site_grid(sim, view);
    return view;
}

} // namespace vantrel::simulation
