#include "models/solids/building_parts.h"

#include <cmath>

#include "models/solids/building_layout.h"
#include "models/solids/mesh_boxes.h"

namespace vantrel::mesh {
namespace {

bool is_hull(const MeshVertex& vertex) { return !is_port_stub(vertex) && !(vertex.anim.z > 0.5f); }

void lay_door_panel(BuildingLayout& layout, const Mesh& model, u8 door) {
    const f32 marker = door == 0 ? FIRST_DOOR : SECOND_DOOR;
    const Bounds leaf =
        bounds_where(model, [&](const MeshVertex& vertex) { return std::round(vertex.anim.z) == marker; });
    if (!leaf.empty()) layout.door_panel(door, leaf.half(), leaf.centre());
}

void lay_from_mesh(BuildingLayout& layout, const Mesh& model) {
    for (const Bounds& hull : piece_boxes(model, connected_pieces(model), is_hull, BoxTies::ByPiece)) {
        layout.box(hull.half(), hull.centre());
    }
    layout.interior_floor();

    const auto rows = port_stubs_for_kind(layout.kind);
    const bool has_doors = layout.kind != BuildingKind::LandingPad;
    for (u8 door = 0; has_doors && door < rows.size(); ++door) lay_door_panel(layout, model, door);
    for (const PortStub& row : rows) {
        if (has_doors) layout.passage(row);
        layout.ramp(row);
    }
}

} // namespace

std::vector<CollisionPart> make_building_parts(BuildingKind kind, const Mesh& model, ModelScale scale) {
    BuildingLayout layout{kind, static_cast<f32>(scale.radial), static_cast<f32>(scale.vertical)};
    switch (kind) {
    case BuildingKind::Fabricator: lay_fabricator(layout); break;
    case BuildingKind::RoboFactory: lay_robofactory(layout); break;
    case BuildingKind::Warehouse: lay_warehouse(layout); break;
    default: lay_from_mesh(layout, model);
    }
    return std::move(layout.parts);
}

} // namespace vantrel::mesh
