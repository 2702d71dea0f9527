#include "models/objects.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

using enum BuildingKind;

TEST(BuildingKinds, AreFoundByTheirWords) {
    const std::pair<const char*, std::optional<BuildingKind>> cases[] = {{" Pad ", LandingPad},
                                                                         {"CO2", Compressor},
                                                                         {"cex", Fabricator},
                                                                         {"mainbase", MainBase},
                                                                         {"fabricator", {}},
                                                                         {"main base", {}},
                                                                         {"", {}}};
    for (const auto& [word, kind] : cases) EXPECT_EQ(building_kind_from_name(word), kind) << word;
}

class SpecOverrides : public testing::Test {
    void TearDown() override { objects::clear_spec_overrides(); }
};

TEST_F(SpecOverrides, MakeANewTableAndLeaveOldOnesAlone) {
    const SpecTablePtr before = objects::current_specs();
    ASSERT_TRUE(objects::set_spec_field(Reactor, "power_produce", 600));

    const SpecTablePtr after = objects::current_specs();
    EXPECT_EQ(objects::spec(*after, Reactor).field("power_produce"), 600);
    EXPECT_EQ(objects::spec(*after, Reactor).title, "Ядерный реактор");
    EXPECT_EQ(after->generation, before->generation + 1);
    EXPECT_EQ(objects::spec_generation(), after->generation);
    EXPECT_EQ(objects::spec(*before, Reactor).power_produce, 500);
    EXPECT_EQ(objects::spec(*objects::built_in_specs(), Reactor).power_produce, 500);

    objects::clear_spec_overrides();
    EXPECT_EQ(objects::spec(*objects::current_specs(), Reactor).power_produce, 500);
    EXPECT_EQ(objects::spec_generation(), after->generation + 1);
}

TEST_F(SpecOverrides, RefuseUnknownNamesAndBrokenValues) {
    const u64 generation = objects::spec_generation();
    EXPECT_FALSE(objects::set_spec_field(Reactor, "title", 1));
    EXPECT_FALSE(objects::set_spec_field(Reactor, "Radius", 1));
    for (const f32 radius : {std::numeric_limits<f32>::quiet_NaN(), 0.0f, -8.0f, 1e9f})
        EXPECT_FALSE(objects::set_spec_field(Reactor, "radius", radius)) << radius;
    EXPECT_FALSE(objects::set_spec_field(Reactor, "metal", -10));
    EXPECT_EQ(objects::spec_generation(), generation);
}

TEST_F(SpecOverrides, AreMeasuredIntoTheirOwnTable) {
    const SpecTable& built_in = *objects::built_in_specs();
    ASSERT_TRUE(objects::set_spec_field(Warehouse, "radius", 22));
    const SpecTablePtr edited = objects::current_specs();

    EXPECT_DOUBLE_EQ(objects::model_scale(*edited, Warehouse).radial,
                     2 * objects::model_scale(built_in, Warehouse).radial);
    EXPECT_DOUBLE_EQ(mesh::door_clearance(*edited, Warehouse), 2 * mesh::door_clearance(built_in, Warehouse));
    EXPECT_FLOAT_EQ(mesh::interior_box(*edited, Warehouse)->radial_scale,
                    2 * mesh::interior_box(built_in, Warehouse)->radial_scale);
    EXPECT_GT(mesh::part_footprint(*edited, Warehouse)->half_z,
              1.5 * mesh::part_footprint(built_in, Warehouse)->half_z);
}

} // namespace
} // namespace vantrel
