#include "models/solids/hopper_parts.h"

#include "base/exact_math.h"
#include "models/collision.h"
#include "models/solids/mesh_boxes.h"

#include <cmath>

namespace vantrel::mesh {
namespace {

// The built leg runs this far outward and down for each metre of its length.
constexpr f32 LEG_OUTWARD = 0.8604273f;
constexpr f32 LEG_DOWN = 0.5095734f;

bool in_class(const MeshVertex& vertex, HopperClass part_class) {
    return std::round(vertex.anim.x) == code(part_class);
}

bool is_hull(const MeshVertex& vertex) { return vertex.anim.x < 0.5f && vertex.anim.w <= 0.5f; }
bool is_rack(const MeshVertex& vertex) { return vertex.anim.x < 0.5f && vertex.anim.w > 0.5f; }
bool is_deck(const MeshVertex& vertex) { return in_class(vertex, HopperClass::Deck); }
bool is_leg(const MeshVertex& vertex) { return in_class(vertex, HopperClass::Leg); }
bool is_fin(const MeshVertex& vertex) { return in_class(vertex, HopperClass::Fin); }
bool is_ramp(const MeshVertex& vertex) { return in_class(vertex, HopperClass::Ramp); }

// The axes of a leg as built: along it from the hip, across it in its vertical plane, and sideways.
struct LegFrame {
    f32 cos = 1;
    f32 sin = 0;

    Vec3 from_model(Vec3 p) const {
        const f32 outward = p.x * cos + p.z * sin - HOPPER_JOINTS.leg.hip_radius;
        const f32 up = p.y - HOPPER_JOINTS.leg.hip_height;
        return {outward * LEG_OUTWARD - up * LEG_DOWN, up * LEG_OUTWARD + outward * LEG_DOWN, p.z * cos - p.x * sin};
    }

    Vec3 to_model(Vec3 p) const {
        const f32 radial = HOPPER_JOINTS.leg.hip_radius + p.x * LEG_OUTWARD + p.y * LEG_DOWN;
        const f32 y = HOPPER_JOINTS.leg.hip_height - p.x * LEG_DOWN + p.y * LEG_OUTWARD;
        return {radial * cos - p.z * sin, y, radial * sin + p.z * cos};
    }
};

void add_leg_part(std::vector<CollisionPart>& parts, const Mesh& model, u8 leg, LegMode mode) {
    const LegFrame frame{exact::cos(leg_angle(leg)), exact::sin(leg_angle(leg))};
    const bool level = mode == LegMode::Pad;
    Bounds bounds;
    for (const MeshVertex& vertex : model.vertices) {
        if (is_leg(vertex) && std::abs(vertex.anim.y - leg) < 0.5f &&
            std::abs(vertex.anim.z - static_cast<u8>(mode)) < 0.5f) {
            bounds.grow(level ? vertex.position : frame.from_model(vertex.position));
        }
    }
    if (bounds.empty()) return;
    const Vec3 centre = level ? bounds.centre() : frame.to_model(bounds.centre());
    CollisionPart& part = parts.emplace_back(static_part(PartShape::Box, bounds.half(), {centre}, PartCategory::Leg));
    part.category_index = leg;
    part.phase = PartPhase::HexLeg;
    part.phase_index = leg;
    part.leg_mode = mode;
    part.params = &HOPPER_JOINTS;
}

void add_boxes(std::vector<CollisionPart>& parts, const std::vector<Bounds>& boxes, PartCategory category) {
    for (const Bounds& box : boxes) parts.push_back(static_part(PartShape::Box, box.half(), {box.centre()}, category));
}

void add_decks(std::vector<CollisionPart>& parts, const std::vector<Bounds>& boxes, PartPhase phase) {
    for (const Bounds& box : boxes) {
        const Vec3 dims{box.half().x, box.half().z, box.high.y - box.low.y};
        CollisionPart& slab = parts.emplace_back(
            static_part(PartShape::Slab, dims, {box.centre()}, PartCategory::Ramp, PartSurface::Deck));
        slab.phase = phase;
        slab.params = &HOPPER_JOINTS;
    }
}

PartList make_hopper_parts() {
    const Mesh model = hopper_mesh();
    const std::vector<u32> pieces = connected_pieces(model);
    const auto boxes = [&](auto wanted) { return piece_boxes(model, pieces, wanted, BoxTies::ByHighCorner); };

    std::vector<CollisionPart> parts;
    add_boxes(parts, boxes(is_hull), PartCategory::Hull);
    add_boxes(parts, boxes(is_rack), PartCategory::Hull);
    add_boxes(parts, boxes(is_fin), PartCategory::Mast);
    for (u8 leg = 0; leg < HOPPER_LEG_COUNT; ++leg) {
        for (const LegMode mode : {LegMode::Bracket, LegMode::Rod, LegMode::Pad}) add_leg_part(parts, model, leg, mode);
    }
    add_decks(parts, boxes(is_ramp), PartPhase::HingedRamp);
    add_decks(parts, boxes(is_deck), PartPhase::Static);
    const Vec3 half_extent = collision::shapes_extent(parts, {.ramp = 1, .all_legs = 1});
    return {half_extent, std::move(parts)};
}

} // namespace

const std::shared_ptr<const PartList>& hopper_parts() {
    static const auto parts = std::make_shared<const PartList>(make_hopper_parts());
    return parts;
}

} // namespace vantrel::mesh
