#include "models/mesh/emitters.h"
#include "models/structures.h"

#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <map>

namespace vantrel::mesh {
namespace {

using Counts = std::map<f32, usize>;

// How many vertices carry each value; a zero is left out unless asked for.
Counts count(const Mesh& mesh, f32 Anim::*value, bool with_zero = false) {
    Counts counts;
    for (const MeshVertex& vertex : mesh.vertices)
        if (with_zero || vertex.anim.*value != 0) ++counts[vertex.anim.*value];
    return counts;
}

void expect_sound(const Mesh& mesh, usize vertices, usize indices) {
    EXPECT_EQ(mesh.vertices.size(), vertices);
    EXPECT_EQ(mesh.indices.size(), indices);
    EXPECT_EQ(std::ranges::max(mesh.indices), vertices - 1);
    for (const MeshVertex& vertex : mesh.vertices) {
        ASSERT_TRUE(is_finite(vertex.position));
        ASSERT_NEAR(length(vertex.normal), 1, 1e-5);
    }
}

struct BuildingCase {
    BuildingKind kind;
    usize vertices, indices;
    Extent extent;
    Counts phases, gates, spins;
};

TEST(Mesh, BuildingsHaveTheirSizesPhasesAndMarkers) {
    using enum BuildingKind;
    const Counts two_portals{{-7, 384}, {2, 192}, {3, 192}};
    // clang-format off
    const BuildingCase cases[] = {
        {MainBase, 5504, 10218, {8.4073f, 12.08f},
         {{-1, 384}, {0, 348}, {0.12f, 960}, {0.28f, 172}, {0.42f, 1230}, {0.54f, 580}, {0.64f, 700},
          {0.75f, 860}, {0.88f, 270}},
         {{-7, 384}, {2, 96}, {3, 96}}, {{2, 260}}},
        {Reactor, 3076, 6990, {4.725f, 14.08f},
         {{0, 736}, {0.18f, 808}, {0.38f, 718}, {0.56f, 282}, {0.72f, 436}, {0.88f, 96}}, {}, {}},
        {Extractor, 4665, 9168, {6.4786f, 9.44f},
         {{-1, 192}, {0, 1126}, {0.16f, 768}, {0.32f, 454}, {0.49f, 404}, {0.65f, 1008}, {0.8f, 215}, {0.9f, 498}},
         {{-7, 192}, {2, 216}}, {{1, 144}}},
        {Fabricator, 5630, 11166, {5.439f, 9.58f},
         {{-1, 384}, {0, 240}, {0.14f, 696}, {0.32f, 908}, {0.49f, 588}, {0.62f, 732}, {0.75f, 1512}, {0.88f, 570}},
         {{-7, 384}, {2, 216}, {3, 216}}, {}},
        {RoboFactory, 3634, 6546, {7.277f, 12},
         {{-1, 384}, {0, 376}, {0.16f, 552}, {0.32f, 408}, {0.46f, 264}, {0.62f, 456}, {0.76f, 816}, {0.88f, 378}},
         {{-7, 384}, {1, 96}, {3, 96}}, {}},
        {Warehouse, 7646, 13080, {8.4446f, 8.79f},
         {{-1, 1536}, {0, 96}, {0.15f, 668}, {0.32f, 3536}, {0.52f, 550}, {0.68f, 868}, {0.86f, 392}},
         {{-7, 1536}, {10, 96}, {11, 96}, {12, 96}, {13, 96}, {14, 96}, {15, 96}, {16, 96}, {17, 96}}, {}},
        {LandingPad, 4760, 8856, {14.5344f, 4.41f}, {{-1, 2064}, {0.55f, 960}, {0.75f, 1736}}, {{-7, 384}}, {}},
        {FuelPlant, 4264, 8538, {8.5326f, 10.21f},
         {{-1, 1844}, {0.35f, 364}, {0.55f, 826}, {0.62f, 504}, {0.8f, 726}}, two_portals, {}},
        {Compressor, 1688, 3252, {4.5379f, 5.87f}, {{-1, 946}, {0.45f, 742}}, {{-7, 192}, {2, 192}}, {}},
        {Electrolyzer, 2076, 3534, {4.5379f, 4.84f}, {{-1, 1546}, {0.45f, 530}}, two_portals, {}},
        {Sabatier, 2262, 3894, {4.9155f, 3.73f}, {{-1, 1546}, {0.5f, 716}}, two_portals, {}},
    };
    // clang-format on
    for (const BuildingCase& expected : cases) {
        SCOPED_TRACE(name_of(expected.kind));
        const Mesh mesh = structures::shipped_building_mesh(expected.kind);
        expect_sound(mesh, expected.vertices, expected.indices);
        EXPECT_NEAR(model_extent(mesh).radius, expected.extent.radius, 1e-4);
        EXPECT_NEAR(model_extent(mesh).height, expected.extent.height, 1e-4);
        EXPECT_EQ(count(mesh, &Anim::x, true), expected.phases);
        EXPECT_EQ(count(mesh, &Anim::z), expected.gates);
        EXPECT_EQ(count(mesh, &Anim::w), expected.spins);
    }
}

TEST(Mesh, AnUnknownKindIsDrawnAsTheMainBase) {
    EXPECT_EQ(structures::build_building_mesh(static_cast<BuildingKind>(11)).indices, mainbase_mesh().indices);
}

TEST(Mesh, OtherModelsHaveTheirSizes) {
    const std::tuple<const char*, Mesh, usize, usize> cases[] = {
        {"robot", robot_mesh(true), 8611, 17688},
        {"robot without cargo", robot_mesh(false), 6629, 14904},
        {"distant robot", robot_lod_mesh(), 144, 480},
        {"hopper", hopper_mesh(), 10250, 23550},
        {"rock", rock_mesh(), 54, 240},
        {"obstacle", obstacle_cylinder(), 46, 126},
        {"ring", progress_ring(), 194, 576},
        {"pillars", building_pillars(), 96, 144},
    };
    for (const auto& [name, mesh, vertices, indices] : cases) {
        SCOPED_TRACE(name);
        expect_sound(mesh, vertices, indices);
    }
}

TEST(Mesh, RobotPartsCarryTheirCodesAndTheCargoComesLast) {
    const Mesh robot = robot_mesh(true);
    for (u32 leg = 0; leg < 4; ++leg) {
        EXPECT_EQ(robot.vertices[2883 + 663 * leg].anim.x, static_cast<f32>(leg));
        EXPECT_EQ(robot.vertices[2883 + 663 * leg + 662].anim.x, static_cast<f32>(leg));
    }
    const Counts parts{{1, 128},  {2, 1920}, {3, 180},  {4, 180},  {5, 180},
                       {11, 720}, {12, 696}, {13, 566}, {20, 547}, {21, 547}};
    EXPECT_EQ(count(robot, &Anim::y), parts);
    const Mesh bare = robot_mesh(false);
    EXPECT_EQ(std::memcmp(bare.vertices.data(), robot.vertices.data(), bare.vertices.size() * sizeof(MeshVertex)), 0);
}

TEST(Mesh, HopperPartsCarryWhatMovesThem) {
    const Mesh hopper = hopper_mesh();
    const Counts classes{{-1, 3262 + 1736}, {1, 58}, {2, 2412}, {3, 224}, {4, 174}, {5, 1404}, {6, 980}};
    EXPECT_EQ(count(hopper, &Anim::x), classes);
    EXPECT_EQ(count(hopper, &Anim::w), (Counts{{1, 1736 + 6 * 18}}));
    for (const MeshVertex& v : hopper.vertices) {
        if (v.anim.x == code(HopperClass::Ramp)) {
            ASSERT_NEAR(v.anim.z, max(0.0f, (v.position.z - 4.35f) / 16), 1e-6);
        } else if (v.anim.x == code(HopperClass::Leg) && v.anim.z == code(LegRole::Strut)) {
            ASSERT_EQ(v.anim.w == 1, v.position.y > 6);
        }
    }
}

TEST(Mesh, RockNormalsPointOutwardAndMeetAtTheSeam) {
    const Mesh rock = rock_mesh();
    for (const MeshVertex& v : rock.vertices) EXPECT_GT(dot(v.normal, v.position - UP * 0.4f), 0);
    for (u32 first = 0; first < 54; first += 9) EXPECT_EQ(rock.vertices[first].normal, rock.vertices[first + 8].normal);
}

TEST(Mesh, RodsWithoutLengthStayFinite) {
    Mesh mesh;
    push_strut(mesh, UP, UP, 1, {});
    push_pipe(mesh, UP, UP, 1, {});
    for (const MeshVertex& vertex : mesh.vertices) EXPECT_EQ(vertex.position, UP);
}

} // namespace
} // namespace vantrel::mesh
