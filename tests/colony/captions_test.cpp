#include "colony/base.h"
#include "simulation/world/captions.h"

#include <set>

namespace vantrel::test {
namespace {

constexpr u64 READABLE_TICKS = 3;

class Captions : public ColonyTest {
protected:
    struct Shown {
        Activity now{}, before{};
        u64 since = 0;
    };

    void watch(u64 ticks) {
        shown.resize(sim.unit_activity.size());
        for (u64 k = 0; k < ticks; ++k) {
            run_ticks(sim, 1);
            for (usize unit = 0; unit < shown.size(); ++unit) note(shown[unit], sim.unit_activity[unit]);
        }
    }

    void note(Shown& robot, Activity caption) {
        if (caption == robot.now) return;
        if (caption == robot.before && sim.tick - robot.since < READABLE_TICKS)
            flashes.insert(fmt::format("{} amid {}", caption_of(robot.now).english, caption_of(caption).english));
        robot = {caption, robot.now, sim.tick};
    }

    std::vector<Shown> shown; // for each robot
    std::set<std::string> flashes;
};

TEST_F(Captions, DoNotFlashInAColonyThatParksMarchesBuildsAndMakesFuel) {
    add_colony(0, 0);
    for (int k = 0; k < 5; ++k) add(Reactor, -100, 40 * k);
    for (int k = 1; k < 4; ++k) add(Sabatier, 60 * k, -60);
    sim.buildings[add(Compressor, 0, -60)].stores[MAIN_OUTPUT] = 400;
    player.resources = {.metal = 250, .regolith = 230};
    add_robots(sim, 3, at(40, 0));
    apply(cmd::Select{add_robots(sim, 12, at(-100, -130))});
    apply(cmd::Move{at(1000, -130)});
    apply(cmd::ClearSelection{});
    place(Warehouse, at(0, 80));
    watch(3600);
    EXPECT_TRUE(is_operational(sim.buildings.back()));
    EXPECT_EQ(flashes, std::set<std::string>{});
}

} // namespace
} // namespace vantrel::test
