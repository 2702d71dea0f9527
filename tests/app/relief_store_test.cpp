#include "app/world/relief_store.h"
#include "planet/builtin_relief.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

// Two machines of a match may come to it from different earlier worlds.
TEST(ReliefStore, AWorldGetsTheSameGroundWhateverCameBeforeIt) {
    const WorldParams second{.seed = 9, .focus = normalize(DVec3{-1, 0.3, 0.2})};
    WorldParams steeper = second;
    steeper.shaping.ve *= 2;
    const DVec3 place = normalize(DVec3{-1, 0.31, 0.21});
    const f64 expected = (*terrain::builtin_relief(second))->height_at(place);

    ReliefStore store;
    store.prepare({});
    EXPECT_EQ((*store.ground_for(second))->height_at(place), expected);
    EXPECT_NE((*store.ground_for({}))->height_at(place), expected);
    EXPECT_EQ((*store.ground_for(second))->height_at(place), expected);
    EXPECT_NE((*store.ground_for(steeper))->height_at(place), expected);
}

} // namespace
} // namespace vantrel
