#include "base/sphere.h"
#include "models/mesh/port_stubs.h"
#include "models/solids/placed_body.h"
#include "planet/terrain.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

const DVec3 SITE = from_lon_lat(0.7, 0.3);
const DVec3 HEADING = turned_about(SITE, tangent_basis(SITE).first, 1);
const SpecTable& table() { return *objects::built_in_specs(); }

DVec3 place(f64 right_m, f64 ahead_m) {
    return offset_on_sphere(SITE, cross(SITE, HEADING), HEADING, angle_of_metres(right_m), angle_of_metres(ahead_m));
}

// The largest step of a walk over flat ground and decks, along the heading.
f64 largest_step(const PlacedBody& body, f64 right_m, f64 from_m, f64 to_m) {
    const auto floor = [&](f64 ahead_m) {
        return max(mesh::deck_height_all({&body, 1}, place(right_m, ahead_m)).value_or(0), 0.0);
    };
    constexpr int steps = 1000;
    f64 largest = floor(from_m);
    for (int i = 0; i < steps; ++i)
        largest = max(
            largest, std::abs(floor(mix(from_m, to_m, f64(i + 1) / steps)) - floor(mix(from_m, to_m, f64(i) / steps))));
    return largest;
}

TEST(Decks, AHopperRampLeadsFromTheGroundToTheCabin) {
    HopperStance stance{SITE, SITE, HEADING, 2.6f, 7.1f, 0.99f, {5.35f, 5.35f, 5.35f, 5.35f, 5.35f, 5.35f}};
    EXPECT_FALSE(mesh::hopper_body(stance, 0));
    stance.ramp = 1;
    const PlacedBody body = mesh::hopper_body(stance, 0).value();

    EXPECT_LT(largest_step(body, 0.5, 25, 0), 0.12); // no higher than a slat
    EXPECT_NEAR(mesh::deck_height_all({&body, 1}, SITE).value(), 2.6 + 4.25, 1e-3);
    EXPECT_FALSE(mesh::deck_height_all({&body, 1}, place(2.5, 10)));
    EXPECT_FALSE(mesh::deck_height_inner({&body, 1}, SITE));
    EXPECT_FALSE(mesh::deck_height_all({&body, 1}, -SITE));
}

TEST(Decks, EveryDoorRampLeadsFromTheGroundToTheHallFloor) {
    for (const BuildingKind kind : BUILDING_KINDS) {
        const auto& hall = mesh::interior_box(table(), kind);
        if (!hall) continue;
        const PlacedBody body = mesh::building_body(table(), {kind, SITE, HEADING}, Terrain{});
        EXPECT_NEAR(mesh::deck_height_inner({&body, 1}, SITE).value(), 0.05 + hall->floor * hall->vertical_scale, 1e-3);

        const auto rows = mesh::port_stubs_for_kind(kind);
        for (u32 door = 0; door < rows.size(); ++door) {
            SCOPED_TRACE(testing::Message() << name_of(kind) << " door " << door);
            const f64 x = rows[door].x * hall->radial_scale;
            const f64 z = rows[door].z * hall->radial_scale;
            EXPECT_LT(largest_step(body, x, 3 * z, 0), 0.2);
            EXPECT_EQ(mesh::port_at_point(table(), kind, body.frame, place(x, 1.2 * z)), door);
        }
        EXPECT_FALSE(mesh::port_at_point(table(), kind, body.frame, SITE));
    }
}

TEST(Decks, AreLeftOutWhereTheCameraCannotSeeThem) {
    EXPECT_TRUE(mesh::decks_show(SITE, SITE, 800));
    EXPECT_FALSE(mesh::decks_show(place(0, 9000), SITE, 800));
    EXPECT_FALSE(mesh::decks_show(SITE, SITE, 801));
}

TEST(BuildingPose, FollowsTheGroundUpToThirtyDegrees) {
    Terrain hills;
    hills.flat = false;
    for (const f32 pole_height : {0.0f, 3e7f}) {
        hills.levels = one_level({{pole_height, 0, -pole_height}, 1, 3});
        const DVec3 site = from_lon_lat(0.7, 0);
        const DVec3 north = tangent_basis(site).second;
        const BodyFrame pose =
            mesh::building_pose(table(), BuildingKind::MainBase, site, north, hills, Tilt::WithGround);
        const f64 rise =
            hills.height_at(point_on_ring(site, 9, PI / 2)) - hills.height_at(point_on_ring(site, 9, -PI / 2));

        EXPECT_NEAR(length(pose.origin), PLANET_RADIUS_M + hills.height_at(site) + 0.05, 1e-6);
        EXPECT_NEAR(dot(pose.forward, site), exact::sin(min(exact::atan(rise / 18), PI / 6)), 0.01);
        EXPECT_NEAR(dot(cross(pose.right, pose.up), pose.forward), 1, 1e-9);
    }
}

} // namespace
} // namespace vantrel
