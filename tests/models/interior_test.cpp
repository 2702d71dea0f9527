#include "models/interior.h"
#include "models/mesh/port_stubs.h"

#include <gtest/gtest.h>

namespace vantrel::interior {
namespace {

// Whether the line through `point` along z meets a triangle on the given side of the hall's middle.
bool blocked(const Mesh& mesh, Vec2 point, f32 side) {
    for (usize i = 0; i < mesh.indices.size(); i += 3) {
        f32 least = INFINITY, most = -INFINITY;
        for (usize k = 0; k < 3; ++k) {
            const Vec3 a = mesh.vertices[mesh.indices[i + k]].position;
            const Vec3 b = mesh.vertices[mesh.indices[i + (k + 1) % 3]].position;
            const f32 turn = (b.x - a.x) * (point.y - a.y) - (b.y - a.y) * (point.x - a.x);
            least = min(least, turn);
            most = max(most, turn);
        }
        const bool covers = (least >= 0) != (most <= 0);
        if (covers && mesh.vertices[mesh.indices[i]].position.z * side > 0) return true;
    }
    return false;
}

TEST(Interior, EveryDoorLeadsIntoItsHall) {
    for (const BuildingKind kind : BUILDING_KINDS) {
        SCOPED_TRACE(name_of(kind));
        const Interior inside = interior_mesh(kind);
        const std::optional<Hall> room = hall(kind);
        ASSERT_EQ(room.has_value(), !inside.mesh.vertices.empty());
        if (!room) continue;
        for (const PortStub& door : mesh::port_stubs_for_kind(kind)) {
            EXPECT_LE(std::abs(door.x) + door.half_width, room->half_width + 0.03f);
            EXPECT_LT(room->half_depth, std::abs(door.z));
            EXPECT_NEAR(room->floor, door.sill, 0.17f);
            for (const f32 across : {-0.6f, 0.0f, 0.6f})
                EXPECT_FALSE(
                    blocked(inside.mesh, {door.x + across * door.half_width, room->floor + 0.8f}, mesh::facing(door)));
        }
    }
}

TEST(Interior, AnEndWithoutADoorIsWalled) {
    EXPECT_TRUE(blocked(interior_mesh(BuildingKind::Extractor).mesh, {0.1f, 1.5f}, -1));
}

} // namespace
} // namespace vantrel::interior
