#include "models/solids/mesh_boxes.h"

#include "base/scalar.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <tuple>

namespace vantrel::mesh {
namespace {

constexpr f32 CONTAINMENT_SLACK = 0.02f;
constexpr f32 MIN_EXTENT = 0.001f;

i64 millimetres(f32 value) { return saturate_cast<i64>(std::round(value * 1000)); }

// Places are numbered in order of first appearance.
std::vector<u32> weld(const Mesh& model) {
    std::map<std::array<i64, 3>, u32> places;
    std::vector<u32> welded;
    welded.reserve(model.vertices.size());
    for (const MeshVertex& vertex : model.vertices) {
        const Vec3 p = vertex.position;
        const auto next = static_cast<u32>(places.size());
        welded.push_back(
            places.try_emplace({millimetres(p.x), millimetres(p.y), millimetres(p.z)}, next).first->second);
    }
    return welded;
}

u32 find_root(std::vector<u32>& parent, u32 node) {
    while (parent[node] != node) {
        parent[node] = parent[parent[node]];
        node = parent[node];
    }
    return node;
}

std::tuple<f32, f32, f32> corner_key(Vec3 corner) { return {corner.x, corner.y, corner.z}; }

void sort_by_corner(std::vector<Bounds>& boxes, Vec3 Bounds::*corner) {
    std::ranges::stable_sort(boxes, {}, [corner](const Bounds& box) { return corner_key(box.*corner); });
}

f32 volume(const Bounds& box) {
    const Vec3 size = box.high - box.low;
    return max(size.x, MIN_EXTENT) * max(size.y, MIN_EXTENT) * max(size.z, MIN_EXTENT);
}

bool nowhere_above(Vec3 a, Vec3 b) { return a.x <= b.x && a.y <= b.y && a.z <= b.z; }

bool contains(const Bounds& outer, const Bounds& inner) {
    constexpr Vec3 slack{CONTAINMENT_SLACK, CONTAINMENT_SLACK, CONTAINMENT_SLACK};
    return nowhere_above(outer.low - slack, inner.low) && nowhere_above(inner.high, outer.high + slack);
}

std::vector<Bounds> outermost(std::vector<Bounds> boxes) {
    std::ranges::stable_sort(boxes, std::greater{}, volume);
    std::vector<Bounds> kept;
    for (const Bounds& box : boxes) {
        if (std::ranges::none_of(kept, [&](const Bounds& outer) { return contains(outer, box); })) kept.push_back(box);
    }
    return kept;
}

} // namespace

void Bounds::grow(Vec3 point) {
    low = {min(low.x, point.x), min(low.y, point.y), min(low.z, point.z)};
    high = {max(high.x, point.x), max(high.y, point.y), max(high.z, point.z)};
}

std::vector<u32> connected_pieces(const Mesh& model) {
    std::vector<u32> pieces = weld(model);
    std::vector<u32> parent(pieces.size());
    std::iota(parent.begin(), parent.end(), 0u);
    for (std::size_t i = 0; i + 2 < model.indices.size(); i += 3) {
        const u32 a = find_root(parent, pieces[model.indices[i]]);
        const u32 b = find_root(parent, pieces[model.indices[i + 1]]);
        const u32 c = find_root(parent, pieces[model.indices[i + 2]]);
        parent[b] = a;
        parent[c] = a;
    }
    for (u32& piece : pieces) piece = find_root(parent, piece);
    return pieces;
}

std::vector<Bounds> piece_boxes(const Mesh& model, const std::vector<u32>& pieces, bool (*wanted)(const MeshVertex&),
                                BoxTies ties) {
    std::vector<Bounds> boxes(pieces.size());
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        if (wanted(model.vertices[i])) boxes[pieces[i]].grow(model.vertices[i].position);
    }
    std::erase_if(boxes, [](const Bounds& box) { return box.empty(); });
    if (ties == BoxTies::ByHighCorner) sort_by_corner(boxes, &Bounds::high);
    sort_by_corner(boxes, &Bounds::low);
    boxes = outermost(std::move(boxes));
    sort_by_corner(boxes, &Bounds::low);
    return boxes;
}

CollisionPart static_part(PartShape shape, Vec3 dims, const PartPose& pose, PartCategory category,
                          PartSurface surface) {
    return {.shape = shape, .dims = dims, .pose0 = pose, .pose1 = pose, .category = category, .surface = surface};
}

} // namespace vantrel::mesh
