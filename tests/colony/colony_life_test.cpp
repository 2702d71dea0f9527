#include "base/random.h"
#include "colony/base.h"
#include "models/objects.h"
#include "simulation/colony/registry.h"

#include <algorithm>

namespace vantrel::test {
namespace {

using namespace simulation;

class ColonyLife : public ColonyTest {
protected:
    [[nodiscard]] bool build(BuildingKind kind, DVec3 site) {
        const BuildingSpec& price = objects::spec(*sim.specs, kind);
        const auto affordable = [&] {
            return player.resources.metal >= price.metal && player.resources.regolith >= price.regolith;
        };
        const usize index = sim.buildings.size();
        if (!run_until(sim, 12'000, affordable)) return false;
        place(kind, site);
        return sim.buildings.size() > index &&
               run_until(sim, 1500, [&] { return is_operational(sim.buildings[index]); });
    }

    // Two of nearly everything, so that every list has something to shift, and every kind of job at work.
    void found_town() {
        add_deposit(sim, at(-170, 0), DepositKind::Regolith, 5000);
        add_deposit(sim, at(-170, 70), DepositKind::Ore, 5000);
        add_deposit(sim, at(-170, -70), DepositKind::Ice, 5000);
        add_colony(0, 0);
        int lot = 0;
        for (const BuildingKind kind :
             {Warehouse, Fabricator, RoboFactory, FuelPlant, LandingPad, Compressor, Electrolyzer, Sabatier}) {
            for (const f64 north_m : {60.0, -60.0}) add(kind, -110 + 45 * lot, north_m);
            ++lot;
        }
        add(Extractor, -170, 0);
        for (int reactor = 0; reactor < 6; ++reactor) add(Reactor, 40 * reactor, 130);
        for (Building& building : sim.buildings) {
            if (building.kind == Fabricator) building.carriers = 3;
            if (building.kind == FuelPlant) building.stores[MAIN_OUTPUT] = 5000;
            if (building.kind == RoboFactory) building.queued = 5;
        }
        rebuild_buildings(sim);
        player.resources = {.metal = 300, .regolith = 400, .water = 500};
        add_robots(sim, 60, at(70, 0));
    }

    // Where the buildings stand that the robot's indices name; a zero vector for each that it lacks.
    std::vector<DVec3> places_served(u32 unit) const {
        const SideDerived& lists = player.derived;
        const auto building = [&](BuildingIndex index) { return index ? sim.buildings.at(index).normal : DVec3{}; };
        const auto listed = [&](const std::vector<BuildingIndex>& list, i32 entry) {
            return entry >= 0 ? building(list.at(entry)) : DVec3{};
        };
        const auto errand = [&](i32 target) {
            switch (sim.unit_dest_kind[unit]) {
            case Job::None: return DVec3{};
            case Job::DeliverRegolith:
            case Job::FetchWorkshopMetal: return listed(player.workshop_buildings, target);
            case Job::DeliverFactoryMetal: return listed(lists.factory_buildings, target);
            case Job::FetchFuel: return listed(lists.fuel_plant_buildings, target);
            case Job::DeliverFuel: return listed(lists.pad_buildings, target);
            case Job::FetchSubstance:
            case Job::DeliverSubstance: return building(target);
            default: return listed(lists.warehouse_buildings, target);
            }
        };
        const PortIndex port = sim.endpoint[unit];
        return {building(sim.unit_attack_building[unit]),
                building(sim.unit_isru_job[unit]),
                building(sim.isru_target[unit]),
                listed(player.workshop_buildings, sim.unit_workshop_slot[unit].value),
                listed(lists.fuel_plant_buildings, sim.unit_haul_job[unit].value),
                errand(sim.unit_dest_index[unit]),
                building(port ? sim.ports.at(port).building : BuildingIndex{})};
    }

    void expect_one_job_at_most() const {
        for (u32 unit = 0; unit < unit_count(sim); ++unit) {
            int jobs = held_by(sim, unit, hold::Aboard | hold::Driven);
            for (const Holds job :
                 {hold::Deposit, hold::Workshop, hold::FuelJob, hold::SubstanceJob, hold::Site, hold::Tow})
                jobs += held_by(sim, unit, job);
            ASSERT_LE(jobs, 1) << "robot " << unit << " at tick " << sim.tick;
        }
    }
};

TEST_F(ColonyLife, OneRobotBuildsABaseSmeltsMetalAndMakesASecondRobot) {
    add_robot(sim, at(0, 20));
    add_deposit(sim, at(-60, 0));
    ASSERT_TRUE(build(MainBase, at(0, 0)));
    ASSERT_TRUE(build(Reactor, at(0, 40)));
    ASSERT_TRUE(build(Fabricator, at(45, 0)));
    ASSERT_LT(player.resources.metal, 100); // the factory must be earned
    ASSERT_TRUE(build(RoboFactory, at(0, -45)));
    EXPECT_TRUE(std::ranges::all_of(sim.buildings, &Building::powered));

    apply(cmd::QueueVantrel{0, {}, {}});
    ASSERT_TRUE(run_until(sim, 9000, [&] { return unit_count(sim) == 2; }));
    EXPECT_TRUE(run_until(sim, 3000, [&] { return held_by(sim, 1, hold::Work); }));
    EXPECT_EQ(sim.gave_up_count[0], 0u);
}

TEST_F(ColonyLife, RemovingAnyBuildingInMidWorkLeavesEveryIndexOnItsBuildingOrOnNone) {
    found_town();
    const BuildingIndex enemy = add(MainBase, 3000, 0, 1);
    run_ticks(sim, 2500);
    apply(cmd::MatchAttackBuilding{0, {59}, enemy});
    for (const Holds job : {hold::Deposit, hold::Workshop, hold::FuelJob, hold::SubstanceJob})
        ASSERT_GT(count_held(job), 0u);

    const Simulation town = sim;
    for (BuildingIndex removed = 0; removed <= enemy; ++removed.value) {
        sim = town;
        const DVec3 gone = sim.buildings[removed].normal;
        std::vector<std::vector<DVec3>> before;
        for (u32 unit = 0; unit < unit_count(sim); ++unit) before.push_back(places_served(unit));

        apply(cmd::RemoveBuilding{sim.buildings[removed].faction, removed});
        for (u32 unit = 0; unit < unit_count(sim); ++unit) {
            const std::vector<DVec3> after = places_served(unit);
            const bool affected = std::ranges::count(before[unit], gone) > 0;
            for (usize field = 0; field < after.size(); ++field)
                EXPECT_TRUE(after[field] != gone &&
                            (after[field] == before[unit][field] || (affected && after[field] == DVec3{})))
                    << "building " << removed.value << ", robot " << unit << ", field " << field;
        }
        run_ticks(sim, 150);
        expect_one_job_at_most();
    }
}

TEST_F(ColonyLife, NoRobotHoldsTwoJobsHoweverItIsOrderedAbout) {
    found_town();
    Pcg random{7};
    const auto below = [&](usize count) { return u32(next_u32(random) % count); };
    while (sim.tick < 9000 && !HasFailure()) {
        const RobotIndex unit = below(unit_count(sim));
        const DVec3 somewhere = point_on_ring(at(0, 0), below(240), f64(sim.tick));
        switch (sim.tick % 20 == 0 ? below(12) : ~0u) {
        case 0:
        case 1: apply(cmd::Gather{0, {unit}, below(3)}); break;
        case 2: apply(cmd::MatchOrder{0, {unit}, somewhere}); break;
        case 3: apply(cmd::AvatarCtl{unit.value % 6}); break;
        case 4: apply(cmd::AvatarRelease{unit.value % 6}); break;
        case 5: apply(cmd::HopperBoard{0, 0, {unit}}); break;
        case 6: apply(cmd::HopperUnload{0}); break;
        case 7: place(Reactor, somewhere); break;
        case 8: apply(cmd::SetBuildingCarriers{0, below(sim.buildings.size()), unit.value % 6u}); break;
        default: break;
        }
        run_ticks(sim, 1);
        expect_one_job_at_most();
    }
    EXPECT_TRUE(lines.contains("назначена строителем"));
}

} // namespace
} // namespace vantrel::test
