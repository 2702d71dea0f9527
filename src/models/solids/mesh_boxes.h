#pragma once

#include "models/collision_part.h"
#include "models/mesh/mesh.h"

#include <limits>
#include <vector>

// Takes a mesh apart into the bounding boxes of its connected pieces.
namespace vantrel::mesh {

struct Bounds {
    static constexpr f32 LIMIT = std::numeric_limits<f32>::max();
    Vec3 low{LIMIT, LIMIT, LIMIT};
    Vec3 high{-LIMIT, -LIMIT, -LIMIT};

    void grow(Vec3 point);
    bool empty() const { return low.x > high.x; }
    Vec3 centre() const { return (low + high) * 0.5f; }
    Vec3 half() const { return (high - low) * 0.5f; }
};

template <class Wanted>
Bounds bounds_where(const Mesh& model, Wanted wanted) {
    Bounds bounds;
    for (const MeshVertex& vertex : model.vertices) {
        if (wanted(vertex)) bounds.grow(vertex.position);
    }
    return bounds;
}

// For each vertex the number of its piece. Vertices at the same millimetre count as one.
std::vector<u32> connected_pieces(const Mesh& model);

// What orders two boxes that start at the same corner.
enum class BoxTies { ByPiece, ByHighCorner };

// A box around the wanted vertices of each piece, less those that a larger one contains, by lowest corner.
std::vector<Bounds> piece_boxes(const Mesh& model, const std::vector<u32>& pieces, bool (*wanted)(const MeshVertex&),
                                BoxTies ties);

// A solid that does not move.
CollisionPart static_part(PartShape shape, Vec3 dims, const PartPose& pose, PartCategory category,
                          PartSurface surface = PartSurface::Solid);

} // namespace vantrel::mesh
