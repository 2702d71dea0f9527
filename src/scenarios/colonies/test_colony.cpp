#include "scenarios/colonies/test_colony.h"

#include "app/app.h"
#include "base/env.h"
#include "base/log.h"
#include "planet/site_relief.h"
#include "runner/start/world_start.h"
#include "scenarios/harness/context.h"
#include "simulation/sites/deposits.h"
#include "simulation/sites/site_rules.h"
#include "simulation/world/buildings.h"

#include <algorithm>

namespace vantrel::scenario {
namespace {

using enum BuildingKind;
using Site = TestColony::Site;

constexpr f64 REGOLITH_RADIUS_M = 22, ICE_RADIUS_M = 20;

// The switches of all scenarios that are on make one colony between them.
struct Variant {
    bool full = false, fuel_chain = false, without_pad = false, for_saving = false;
    bool small = false, steep_warehouse = false;
};

Variant variant_from_env(bool resuming) {
    const auto on = [](auto... names) { return (env::is_set(names) || ...); };
    Variant variant{.small = on("QORV_GATESTAND", "QORV_CEXDEMO", "QORV_WORKSHOPTEST"),
                    .steep_warehouse = on("QORV_GATESTAND")};
    if (resuming) return variant;
    variant.fuel_chain = on("QORV_ISRUTEST", "QORV_PORTWATCH");
    variant.without_pad = on("QORV_BUILDPADTEST");
    variant.for_saving = on("QORV_SAVETEST");
    variant.full =
        variant.fuel_chain || variant.without_pad || variant.for_saving || on("QORV_FUELTEST", "QORV_FACTORYUI");
    return variant;
}

// Finds sites on a spiral around the wanted place. The first that it finds anchors all later ones.
class Surveyor {
public:
    Surveyor(Context& s, const Simulation& sim, DVec3 centre) : s_(s), sim_(sim) {
        constexpr f64 REACH_M = 1600; // of the widest spiral and the colony around its end
        around_.specs = sim.specs.get();
        around_.terrain = sim.terrain.get();
        std::vector<RockDisc> rocks;
        if (sim.rock_field) scatter::placement_rocks(*sim.rock_field, centre, angle_of_metres(REACH_M), rocks);
        around_.add_rocks(rocks);
        for (const Deposit& deposit : simulation::generate_deposits(sim, centre, REACH_M))
            around_.deposits.push_back({deposit.normal, deposit.radius_m});
        // The Extractor is given a deposit wherever it comes to stand.
        around_.rich_deposits.push_back({centre, 2 * REACH_M});
    }

    Site find(BuildingKind kind, DVec3 centre, f64 east_m, f64 north_m, bool steepest = false) {
        constexpr int PER_RING = 24;
        const int candidates = taken_.empty() ? 2400 : 960;
        const f64 step_m = taken_.empty() ? 12 : 5;
        std::optional<DVec3> best;
        SiteRelief relief;
        for (int k = -1; k + 1 < candidates && (steepest || !best); ++k) {
            const f64 out_m = k < 0 ? 0 : step_m * (1 + k / PER_RING);
            const auto [sin, cos] = exact::sin_cos(k * GOLDEN_ANGLE);
            const DVec3 place = point_beside(centre, east_m + out_m * sin, north_m + out_m * cos);
            if (!fits(kind, place)) continue;
            const SiteRelief here = terrain::site_relief(place, radius_m(kind), *sim_.terrain);
            if (best && here.relief_m <= relief.relief_m) continue;
            best = place;
            relief = here;
        }
        if (!best) s_.fail("WORKSHOPTEST: не найдена допустимая площадка для {}", name_of(kind));
        if (steepest)
            log::info("qorv", "GATESTAND: КРУТАЯ площадка {} перепад {:.2f}/{:.2f} м", name_of(kind), relief.relief_m,
                      relief.tolerance_m);
        else
            log::info("qorv", "WORKSHOPTEST: площадка {} выбрана с перепадом {:.2f}/{:.2f} м", name_of(kind),
                      relief.relief_m, relief.tolerance_m);
        return taken_.emplace_back(Site{kind, *best});
    }

private:
    f64 radius_m(BuildingKind kind) const { return objects::spec(*sim_.specs, kind).radius; }

    bool fits(BuildingKind kind, DVec3 place) const {
        constexpr f64 ANCHOR_REACH_M = 240, GAP_M = 18;
        if (!taken_.empty() && !is_within(place, taken_.front().place, ANCHOR_REACH_M)) return false;
        for (const Site& other : taken_)
            if (is_within(place, other.place, radius_m(other.kind) + radius_m(kind) + GAP_M)) return false;
        return simulation::is_level_ground(*sim_.terrain, place, radius_m(kind)) &&
               !simulation::check_site_clearance(around_, kind, place);
    }

    Context& s_;
    const Simulation& sim_;
    simulation::SiteSurroundings around_;
    std::vector<Site> taken_;
};

struct Layout {
    TestColony colony;
    DVec3 ice, view;
};

Layout lay_out(Context& s, const Simulation& sim, DVec3 focus, const Variant& variant) {
    const bool full = variant.full;
    Surveyor land(s, sim, focus);
    std::vector<Site> plan{land.find(MainBase, focus, 0, 0)};
    const DVec3 base = plan.front().place;
    plan.push_back(land.find(Warehouse, base, full ? -35 : -72, 0, variant.steep_warehouse));
    plan.push_back(land.find(Fabricator, base, 0, full ? 35 : 72));
    plan.push_back(land.find(RoboFactory, base, full ? 35 : 72, 0));
    plan.push_back(land.find(Reactor, base, full ? -22 : 0, full ? -32 : -54));
    plan.push_back(land.find(Extractor, base, 0, full ? 72 : 138));
    Site pad{}, plant{};
    if (full) {
        plan.push_back(land.find(Reactor, base, 22, -32));
        pad = land.find(LandingPad, base, -45, 45);
        plant = land.find(FuelPlant, pad.place, -55, 0);
    }
    const DVec3 ice = land.find(Warehouse, base, -70, -120).place;
    if (variant.fuel_chain) {
        plan.push_back(land.find(Compressor, plant.place, 45, 40));
        plan.push_back(land.find(Electrolyzer, plant.place, 45, -40));
        plan.push_back(land.find(Sabatier, plant.place, 0, 60));
        plan.push_back(land.find(Reactor, base, 60, -40));
        plan.push_back(land.find(Reactor, base, -60, -40));
    }
    if (full && !variant.without_pad) plan.push_back(pad);
    if (full) plan.push_back(plant);
    const TestColony colony{std::move(plan), tangent_basis(focus).first};
    return {colony, ice, full ? pad.place : colony.site_of(Fabricator)};
}

void order(BusQueue& bus, const SpecTable& specs, const Layout& layout, const Variant& variant) {
    const auto push = [&](Command command) { bus.push(std::move(command), {CommandOrigin::Replay}); };
    const TestColony& colony = layout.colony;
    if (variant.full)
        push(cmd::GrantResources{0, 5000, 5000, variant.fuel_chain ? 8000.0f : 500.0f});
    else
        push(cmd::GrantResources{0, 1000, variant.steep_warehouse ? 9000.0f : 1000.0f, 0});
    push(cmd::DebugSpawn{colony.site_of(MainBase), variant.full ? 160u : variant.steep_warehouse ? 30u : 11u, 0});
    push(cmd::SetDeposits{
        {{colony.site_of(Extractor), REGOLITH_RADIUS_M, DepositKind::Regolith, 2000, 2000, {9201, 9202}},
         {layout.ice, ICE_RADIUS_M, DepositKind::Ice, 60000, 60000, {9203, 9204}}}});
    for (const Site& site : colony.plan) push(cmd::PlaceBuilding{0, site.kind, site.place, colony.heading});
    push(cmd::SetBuildingCarriers{0, 2, 8}); // the Fabricator

    const Building factory = simulation::make_building(specs, RoboFactory, 0, colony.site_of(RoboFactory),
                                                       colony.heading, BuildingState::Operational);
    const auto [gate, rally] = simulation::door_and_rally(specs, factory);
    for (int robot = 0; robot < 4; ++robot) push(cmd::QueueVantrel{0, gate, rally});

    const f64 altitude_m = variant.full ? 300 : 155;
    push(cmd::CameraFocus{layout.view});
    push(cmd::CameraSetAltitude{altitude_m});
    push(cmd::AiCameraLook{0, layout.view, altitude_m});
}

std::string_view announcement(const Variant& variant) {
    if (variant.for_saving) return "FULL_COLONY_GATE: 9 зданий, 40 вантрел, вода и камера 300 м";
    if (variant.without_pad)
        return "BUILDPAD_GATE: 8 зданий без LandingPad, 40 вантрел, FuelPlant, вода и камера 300 м";
    return "CEXDEMO: тестовая колония и камера";
}

} // namespace

DVec3 TestColony::site_of(BuildingKind kind) const { return std::ranges::find(plan, kind, &Site::kind)->place; }

void test_colony(Context& s, WorldSetup& setup, StartedWorld& world) {
    const Variant variant = variant_from_env(setup.save != nullptr);
    if (s.colony || !(variant.full || variant.small)) return;
    const Layout layout = lay_out(s, world.sim, s.app.view.camera.focus, variant);
    order(s.app.bus, *world.sim.specs, layout, variant);
    s.colony = std::make_shared<const TestColony>(layout.colony);
    if (variant.steep_warehouse)
        log::info("qorv", "GATESTAND: склад запомнен, склон вниз найден по антиградиенту рельефа");
    log::info("qorv", "{} заказаны только через BUS; BUS_ONLY=1", announcement(variant));
}

} // namespace vantrel::scenario
