#include "base/exact_math.h"
#include "models/collision.h"
#include "models/collision_json.h"
#include "models/mesh/emitters.h"
#include "models/solids/building_parts.h"
#include "models/solids/hopper_parts.h"
#include "models/solids/mesh_boxes.h"
#include "models/solids/robot_parts.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <nlohmann/json.hpp>

namespace vantrel {
namespace {

using Parts = std::vector<CollisionPart>;

#define EXPECT_CLOSE(actual, ...)                                                                                      \
    EXPECT_LT(length((actual)-Vec3{__VA_ARGS__}), 1e-3f) << (actual).x << ' ' << (actual).y << ' ' << (actual).z

const CollisionPart& first(const Parts& parts, PartCategory category) {
    return *std::ranges::find(parts, category, &CollisionPart::category);
}

const Parts& hopper() { return mesh::hopper_parts()->parts; }

const CollisionPart& leg_part(u8 leg, LegMode mode) {
    return *(&first(hopper(), PartCategory::Leg) + 3 * leg + static_cast<u8>(mode));
}

const CollisionPart& gate_deck() {
    return *std::ranges::find_if(hopper(), [](const CollisionPart& part) {
        return part.phase == PartPhase::HingedRamp && part.dims.x > 2 && part.dims.y > 7;
    });
}

Parts unscaled_fabricator() { return mesh::make_building_parts(BuildingKind::Fabricator, {}, {}); }

TEST(SignedDistance, IsPositiveInsideEveryShape) {
    using enum PartShape;
    const struct {
        PartShape shape;
        PartPose pose;
        Vec3 point;
        f32 distance;
    } cases[] = {
        {Box, {}, {0.5f, 0, 0}, 0.5f},
        {Box, {}, {4, 6, 0}, -5},
        {Box, {.yaw = PI_F / 2}, {2.5f, 0, 0}, 0.5f},
        {Box, {.pitch = PI_F / 4}, {0, -2, 2}, 3 - std::sqrt(8.0f)},
        {Box, {.roll = PI_F / 4}, {-1, 1, 0}, 2 - std::sqrt(2.0f)},
        {Cylinder, {}, {0, 1.75f, 0.5f}, 0.25f},
        {Cylinder, {{0, 1, 0}}, {4, 7, 0}, -5},
        {Capsule, {}, {0, 2.5f, 0}, 0.5f},
        {Slab, {}, {0, 2, 1.5f}, -0.5f},
    };
    for (const auto& c : cases) {
        const CollisionPart part = mesh::static_part(c.shape, {1, 2, 3}, c.pose, PartCategory::Hull);
        EXPECT_NEAR(part.signed_distance(c.point, {}), c.distance, 1e-5) << &c - cases;
    }
}

TEST(PieceBoxes, DropWhatALargerPieceContains) {
    Mesh model;
    mesh::push_box(model, {5, 0, 0}, {1, 1, 1}, {}, 0);
    mesh::push_box(model, {0, 0, 0}, {2, 2, 2}, {}, 0);
    mesh::push_box(model, {1.51f, 0, 0}, {0.5f, 0.5f, 0.5f}, {}, 0);
    mesh::push_box(model, {7, 0, 0}, {1, 1, 1}, {}, 0); // shares a face with the first
    const auto boxes = mesh::piece_boxes(
        model, mesh::connected_pieces(model), [](const MeshVertex&) { return true; }, mesh::BoxTies::ByPiece);
    ASSERT_EQ(boxes.size(), 2u);
    EXPECT_CLOSE(boxes[0].half(), 2, 2, 2);
    EXPECT_CLOSE(boxes[1].half(), 2, 1, 1);
}

TEST(RobotParts, AreABodyAndFourLegs) {
    EXPECT_EQ(mesh::robot_parts().size(), 5u);
    EXPECT_NEAR(mesh::robot_scale_and_reach().scale, 0.3438396, 1e-6);
    EXPECT_NEAR(mesh::robot_scale_and_reach().reach, 0.4160691, 1e-6);
    EXPECT_NEAR(mesh::robot_height(), 1.1671443, 1e-6);
}

TEST(HopperParts, ComeInTheirGroups) {
    // Each group of boxes is sorted by its lowest x, so a step back marks the end of the hull's.
    const auto low_x = [](const CollisionPart& part) { return part.pose0.centre.x - part.dims.x; };
    std::vector<usize> groups{1};
    for (usize i = 1; i < hopper().size(); ++i) {
        const CollisionPart& part = hopper()[i];
        const CollisionPart& before = hopper()[i - 1];
        const bool racks_begin = part.category == PartCategory::Hull && low_x(part) < low_x(before) - 1;
        if (racks_begin || part.category != before.category || part.phase != before.phase) groups.push_back(0);
        ++groups.back();
    }
    EXPECT_EQ(groups, (std::vector<usize>{37, 61, 8, 18, 38, 1}));
    EXPECT_CLOSE(leg_part(0, LegMode::Pad).pose0.centre, 9.5f, 0.36f, 0);
    EXPECT_CLOSE(leg_part(0, LegMode::Pad).dims, 1.62f, 0.3f, 1.595f);
    EXPECT_CLOSE(leg_part(0, LegMode::Rod).pose0.centre, 8.058f, 0.854f, 0);
    EXPECT_CLOSE(leg_part(0, LegMode::Rod).dims, 1.616f, 0.34f, 0.34f);
}

TEST(HopperParts, TheRampStandsShutAndTipsToTheGround) {
    const PartPose shut = gate_deck().animated_pose({.hinge = 7});
    EXPECT_FLOAT_EQ(shut.pitch, -PI_F / 2);
    EXPECT_CLOSE(shut.centre, 0, 4.25f + 2.6f, 4.35f + 0.12f);
    EXPECT_CLOSE(gate_deck().animated_pose({.ramp = 1}).centre, 0, 4.13f, 12.35f);
    EXPECT_NEAR(gate_deck().animated_pose({.ramp = 1, .hinge = 8}).pitch, PI / 6, 1e-6);
    EXPECT_NEAR(gate_deck().animated_pose({.ramp = 1, .hinge = 40}).pitch, exact::asin(0.94), 1e-6);
}

TEST(HopperParts, LegsFoldUpAndTelescopeDown) {
    BodyPhases phases{.legs = {5, 8, 5, 5, 5, 5}};
    EXPECT_CLOSE(leg_part(0, LegMode::Pad).animated_pose(phases).centre, 4.35f + 0.5985f, 3.05f + 5.9554f + 0.36f, 0);
    EXPECT_FLOAT_EQ(leg_part(1, LegMode::Rod).half_extents(phases).x, leg_part(1, LegMode::Rod).dims.x);

    phases.all_legs = 1;
    const f32 out = 4.35f + 0.85f * 8;
    EXPECT_CLOSE(leg_part(1, LegMode::Pad).animated_pose(phases).centre, out / 2, 3.05f - 8 + 0.36f, out * 0.8660254f);
    // The stretched rod fills the way from the bracket to the foot.
    for (f32 down = 3; down < 7.8f; down += 0.4f) {
        const f32 radial = 4.35f + 0.85f * down;
        EXPECT_GT(leg_part(1, LegMode::Rod).signed_distance({radial / 2, 3.05f - down, radial * 0.8660254f}, phases), 0)
            << down;
    }
}

TEST(BuildingParts, OfAFabricatorDoor) {
    const Parts parts = unscaled_fabricator();
    const CollisionPart* const gateway = &first(parts, PartCategory::Gateway);
    EXPECT_CLOSE(gateway->dims, 1.2f, 0.7336f, 1.775f);
    EXPECT_CLOSE(gateway->pose0.centre, 0, 1.3336f, 2.275f);
    EXPECT_CLOSE(gateway[1].dims, 1.2f, 1.4f, 0.2f);

    const CollisionPart* const ramp = gateway + 3;
    EXPECT_CLOSE(ramp[0].pose0.centre, 0, -1.1f, 7.525f);
    EXPECT_CLOSE(ramp[0].dims, 1.2f, 4.5503f, 0.377f);
    EXPECT_NEAR(ramp[0].pose0.pitch, 0.34115, 1e-5);
    EXPECT_CLOSE(ramp[1].pose0.centre, -1.11f, -0.87f, 7.525f);
    EXPECT_CLOSE(ramp[3].dims, 1.2f, 2.3559f, 5.3198f);
    EXPECT_CLOSE(parts.back().pose0.centre, 0, -3.78f, -7.525f);
    EXPECT_FLOAT_EQ(parts.back().pose0.yaw, PI_F);
}

TEST(BuildingParts, OnlyAShutDoorBlocksItsGateway) {
    const SpecTable& table = *objects::built_in_specs();
    const BodyFrame frame{{0, 1000, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    for (const BuildingKind kind : BUILDING_KINDS) {
        const PartList& solids = mesh::building_parts(table, kind);
        const auto rows = mesh::port_stubs_for_kind(kind);
        const auto doors = std::ranges::count(solids.parts, PartCategory::Door, &CollisionPart::category);
        EXPECT_EQ(static_cast<usize>(doors), mesh::interior_box(table, kind) ? rows.size() : 0) << name_of(kind);

        for (const CollisionPart& door : solids.parts) {
            if (door.category != PartCategory::Door) continue;
            const PortStub& row = rows[door.category_index];
            const ModelScale scale = objects::model_scale(table, kind);
            const DVec3 point =
                frame.origin + DVec3{row.x * scale.radial, row.sill * scale.vertical + 0.8, door.pose0.centre.z};
            BodyPhases phases;
            EXPECT_TRUE(collision::deck_height_at(solids.parts, frame, point, phases, solids.half_extent).inside)
                << name_of(kind);
            phases.doors[door.category_index] = 1;
            EXPECT_FALSE(collision::deck_height_at(solids.parts, frame, point, phases, solids.half_extent).inside)
                << name_of(kind);
        }
    }
}

TEST(ShapesJson, ReportsPosedParts) {
    const Parts parts = unscaled_fabricator();
    const nlohmann::json report = collision::shapes_json(parts, {.doors = {0, 0.5f}, .ramp = INF_F});
    ASSERT_EQ(report["shapes"].size(), parts.size());
    EXPECT_TRUE(report["phases"]["ramp"].is_null());
    const auto door =
        std::ranges::find_if(report["shapes"], [](const auto& shape) { return shape["part"] == "door1"; });
    ASSERT_NE(door, report["shapes"].end());
    EXPECT_EQ((*door)["phase"], "door");
    EXPECT_NEAR((*door)["center"][1].get<f64>(), 1.88 + 3.15 / 2, 1e-5);
}

} // namespace
} // namespace vantrel
