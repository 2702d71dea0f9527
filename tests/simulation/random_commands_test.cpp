#include "base/log.h"
#include "simulation/snapshot/snapshot.h"
#include "simulation/world/fingerprint.h"
#include "support/world.h"
#include "vocabulary/command.h"
#include "vocabulary/for_each_field.h"

#include <gtest/gtest.h>

// Commands come from strangers. Whatever they say, the world stays sound.
namespace vantrel::simulation {
namespace {

using test::at;

// Mostly values that mean something in the world, now and then the worst that validation lets through.
struct Inventor {
    const Simulation& sim;
    Pcg rng;

    u32 below(usize bound) { return next_u32(rng) % static_cast<u32>(bound); }
    bool rarely() { return below(12) == 0; }

    DVec3 place() {
        if (rarely()) return std::array<DVec3, 4>{{{}, {0, 1, 0}, -at(0, 0), at(0, 0) * 1e100}}[below(4)];
        if (rarely() && !sim.buildings.empty()) return sim.buildings[below(sim.buildings.size())].normal;
        const f64 east = below(400) - 200.0;
        return at(east, below(400) - 200.0);
    }

    template <class T>
    void fill(T& value) {
        if constexpr (std::same_as<T, DVec3>) {
            value = place();
        } else if constexpr (std::floating_point<T>) {
            const T sign = below(8) == 0 ? -1 : 1;
            value = sign * static_cast<T>(rarely() ? (rarely() ? 1e12 : 3e6) : below(60));
        } else if constexpr (IS_INDEX<T>) {
            value = rarely() ? next_u32(rng) : below(std::same_as<T, RobotIndex> ? 60 : 14);
        } else if constexpr (std::same_as<T, BuildingKind> || std::same_as<T, DepositKind>) {
            value = static_cast<T>(below(std::same_as<T, BuildingKind> ? BUILDING_KIND_COUNT : 3));
        } else if constexpr (std::integral<T>) {
            value = static_cast<T>(rarely() ? next_u32(rng) : below(2));
        } else if constexpr (IS_OPTIONAL<T>) {
            if (!rarely()) fill(value.emplace());
        } else if constexpr (std::ranges::range<T>) {
            value.resize(below(6));
            for (auto& element : value) fill(element);
        } else if constexpr (HasFields<T>) {
            for_each_field(value, [&](std::string_view, auto& field) { fill(field); });
        }
    }

    WorldCommand command() {
#define VANTREL_BLANK(name) cmd::name{},
        static const WorldCommand BLANKS[] = {VANTREL_WORLD_COMMANDS(VANTREL_BLANK)};
        WorldCommand invented = BLANKS[below(std::size(BLANKS))];
        std::visit([&](auto& alternative) { fill(alternative); }, invented);
        if (auto* spawn = std::get_if<cmd::DebugSpawn>(&invented)) spawn->count %= 8;
        return invented;
    }
};

Simulation two_colonies() {
    Simulation sim = test::empty_world();
    sim.side1_economy = true;
    for (const Side side : BOTH_SIDES) {
        const DVec3 centre = at(side ? 130 : -130, 0);
        const auto spot = [&](BuildingKind kind) { return point_on_ring(centre, 85, index_of(kind) * TAU / 12); };
        test::add_deposit(sim, spot(BuildingKind::Extractor));
        test::add_deposit(sim, at(side ? 130 : -130, 150), DepositKind::Ice);
        for (const BuildingKind kind : BUILDING_KINDS) test::add_building(sim, kind, spot(kind), side);
        test::add_building(sim, BuildingKind::Reactor, point_on_ring(centre, 85, -TAU / 12), side);
        test::add_robots(sim, 25, centre, side);
    }
    return sim;
}

bool is_unit(DVec3 v) { return std::abs(length(v) - 1) < 1e-6; }

testing::AssertionResult is_sound(const Simulation& sim) {
    for (u32 unit = 0; unit < unit_count(sim); ++unit)
        if (!is_unit(sim.unit_pos[unit]) || !is_unit(sim.unit_heading[unit]) || !is_unit(sim.unit_goal[unit]))
            return testing::AssertionFailure() << "robot " << unit << " is nowhere";
    for (const Hopper& hopper : sim.hoppers)
        if (!is_unit(hopper.pos) || !is_unit(hopper.heading) || !is_finite(hopper.velocity))
            return testing::AssertionFailure() << "a hopper is nowhere";
    for (const FactionState& side : sim.sides)
        if (!std::isfinite(side.resources.metal + side.resources.regolith + side.resources.water))
            return testing::AssertionFailure() << "a stock is not a number";
    return testing::AssertionSuccess();
}

class RandomCommands : public testing::TestWithParam<u64> {};

// The twin is copied anew now and then, which empties its caches: they must not show in the result.
TEST_P(RandomCommands, LeaveTheWorldSoundAndTwinsEqual) {
    const log::Capture quiet;
    Simulation sim = two_colonies();
    Simulation twin;
    Inventor inventor{sim, world_rng(GetParam())};
    SimSnapshot view;
    for (int round = 0; round < 300; ++round) {
        if (round % 7 == 0) twin = sim;
        const WorldCommand command = inventor.command();
        SCOPED_TRACE(to_text(command));
        for (Simulation* world : {&sim, &twin}) {
            apply_command(*world, command);
            test::run_ticks(*world, 5);
        }
        write_snapshot(sim, view);
        ASSERT_TRUE(is_sound(sim)) << "at tick " << sim.tick;
        ASSERT_EQ(world_hash(sim), world_hash(twin)) << "at tick " << sim.tick;
    }
}

INSTANTIATE_TEST_SUITE_P(Seed, RandomCommands, testing::Range<u64>(0, 8));

} // namespace
} // namespace vantrel::simulation
