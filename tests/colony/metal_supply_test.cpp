#include "simulation/colony/metal_supply.h"
#include "simulation/colony/power.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <map>

namespace vantrel::test {
namespace {

using enum BuildingKind;
using Kinds = std::vector<BuildingKind>;

constexpr f32 FIRST_METAL = 250;

const SpecTable& specs() { return *objects::built_in_specs(); }

std::string_view refusal(const Kinds& owned, f32 metal, BuildingKind wanted) {
    return simulation::spending_refusal(specs(), owned, metal, wanted).value_or("");
}

// Whoever builds as he likes, as far as he can pay and is not refused.
struct Plans {
    static bool makes_metal(const Kinds& owned) {
        std::vector<objects::PowerEntry> grid;
        for (const BuildingKind kind : owned) {
            const BuildingSpec& spec = objects::spec(specs(), kind);
            grid.push_back({spec.power_produce, spec.power_consume, spec.power_priority});
        }
        const std::vector<bool> served = objects::share_power(grid);
        for (usize i = 0; i < owned.size(); ++i)
            if (owned[i] == Fabricator && served[i]) return true;
        return false;
    }

    // Whether some plan from here on brings metal. Counts those from which none does.
    bool has_future(Kinds owned, f32 metal) {
        std::ranges::sort(owned);
        if (const auto known = seen.find(owned); known != seen.end()) return known->second;
        bool future = makes_metal(owned);
        for (const BuildingKind wanted : BUILDING_KINDS) {
            const f32 price = objects::spec(specs(), wanted).metal;
            if (price > metal || (owned.empty() && wanted != MainBase) || refusal(owned, metal, wanted) != "") continue;
            Kinds then = owned;
            then.push_back(wanted);
            future |= has_future(then, metal - price);
        }
        dead_ends += !future;
        return seen[owned] = future;
    }

    std::map<Kinds, bool> seen;
    usize dead_ends = 0;
};

TEST(MetalSupply, NoPlanForTheFirstMetalIsADeadEnd) {
    Plans plans;
    EXPECT_TRUE(plans.has_future({}, FIRST_METAL));
    EXPECT_EQ(plans.dead_ends, 0u);
    EXPECT_GT(plans.seen.size(), 30u);
}

TEST(MetalSupply, EverySoundPlanGoesThrough) {
    for (const Kinds& plan : {Kinds{MainBase, Reactor, Extractor, Fabricator},
                              {MainBase, Extractor, Reactor, Fabricator},
                              {MainBase, Fabricator, Reactor, Extractor},
                              {MainBase, Warehouse, Reactor, Fabricator},
                              {MainBase, Reactor, Fabricator, Fabricator},
                              {MainBase, MainBase, Fabricator, MainBase},
                              {MainBase, MainBase, Reactor, Fabricator}}) {
        f32 metal = FIRST_METAL;
        Kinds owned;
        for (const BuildingKind kind : plan) {
            EXPECT_EQ(refusal(owned, metal, kind), "") << name_of(kind) << " as number " << owned.size();
            metal -= objects::spec(specs(), kind).metal;
            owned.push_back(kind);
        }
        EXPECT_GE(metal, 0);
        EXPECT_TRUE(Plans::makes_metal(owned));
    }
}

TEST(MetalSupply, ARefusalNamesWhatComesFirst) {
    constexpr std::string_view BOTH = "СНАЧАЛА РЕАКТОР И ЦЕХ - БЕЗ НИХ НЕ БУДЕТ МЕТАЛЛА",
                               WORKSHOP = "СНАЧАЛА ЦЕХ - БЕЗ НЕГО НЕ БУДЕТ МЕТАЛЛА",
                               POWER = "СНАЧАЛА РЕАКТОР - ЦЕХУ НЕ ХВАТИТ ЭНЕРГИИ",
                               SECOND_HQ = "СНАЧАЛА ЕЩЁ ОДИН ШТАБ - ЦЕХУ НЕ ХВАТИТ ЭНЕРГИИ";
    const struct {
        Kinds owned;
        f32 metal;
        BuildingKind wanted;
        std::string_view text;
    } cases[] = {
        {{MainBase}, 190, RoboFactory, BOTH},
        {{MainBase}, 200, RoboFactory, ""}, // a second HQ and a workshop cost 100
        {{MainBase, Reactor}, 110, RoboFactory, WORKSHOP},
        {{MainBase, Reactor}, 110, Reactor, WORKSHOP},
        {{MainBase, MainBase}, 130, RoboFactory, WORKSHOP},
        {{MainBase, MainBase, Fabricator}, 90, Extractor, POWER}, // it would take the workshop's power
        {{MainBase, MainBase, Fabricator}, 100, RoboFactory, ""}, // it takes only what is left
        {{MainBase, Reactor, Fabricator}, 40, Extractor, ""},
        // After a loss there may be too little left. What brings him nearer is still his to build.
        {{MainBase, RoboFactory}, 90, Fabricator, ""},
        {{MainBase, RoboFactory}, 120, Warehouse, BOTH},
        {{MainBase, Fabricator}, 70, Reactor, SECOND_HQ}, // the power that he can pay for
        {{MainBase, Fabricator}, 70, MainBase, ""},
        {{Reactor}, 60, MainBase, ""},
    };
    for (const auto& c : cases)
        EXPECT_EQ(refusal(c.owned, c.metal, c.wanted), c.text) << c.owned.size() << name_of(c.wanted) << c.metal;
}

TEST(MetalSupply, WhoeverLostTooMuchIsToldWhatToDemolish) {
    const auto advice = [](const Kinds& owned, f32 metal) {
        return simulation::worth_demolishing(specs(), owned, metal);
    };
    EXPECT_EQ(advice({MainBase, RoboFactory, Reactor}, 10), RoboFactory) << "a workshop needs the reactor";
    EXPECT_EQ(advice({MainBase, Reactor, Warehouse, RoboFactory}, 40), std::nullopt) << "he can pay for a workshop";
    EXPECT_EQ(advice({MainBase, RoboFactory, Fabricator}, 10), RoboFactory);
    EXPECT_EQ(advice({MainBase}, 10), std::nullopt);
}

} // namespace
} // namespace vantrel::test
