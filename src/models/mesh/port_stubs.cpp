#include "models/mesh/port_stubs.h"

#include "models/mesh/emitters.h"
#include "models/mesh/fittings.h"

namespace vantrel::mesh {

std::span<const PortStub> port_stubs_for_kind(BuildingKind kind) {
    const std::span<const PortStub> all = PORT_STUBS;
    switch (kind) {
    case BuildingKind::Reactor: return {};
    case BuildingKind::Extractor: return all.subspan(2, 1);
    case BuildingKind::Fabricator: return all.subspan(3, 2);
    case BuildingKind::RoboFactory: return all.subspan(5, 2);
    case BuildingKind::Warehouse: return all.subspan(7, 8);
    case BuildingKind::LandingPad: return all.subspan(15, 2);
    case BuildingKind::FuelPlant: return all.subspan(17, 2);
    case BuildingKind::Compressor: return all.subspan(19, 1);
    case BuildingKind::Electrolyzer:
    case BuildingKind::Sabatier: return all.subspan(20, 2);
    default: return all.subspan(0, 2);
    }
}

void add_port_stub(Mesh& mesh, const PortStub& door) {
    constexpr Colour DECK{0.16f, 0.19f, 0.21f};
    constexpr Colour AMBER{0.96f, 0.72f, 0.18f};
    const u32 first = vertex_count(mesh);
    const f32 s = facing(door);
    const f32 inner = door.z - RAMP_INSET * s;
    const f32 outer = door.z + RAMP_REACH * s;

    const auto along = [&](f32 x, f32 half_width, f32 lift, f32 thickness, Colour colour, f32 glow) {
        const f32 top = door.sill + lift;
        push_ramp_slab(mesh, {x, half_width, inner, outer, top, top - RAMP_DROP, thickness}, colour, glow);
    };
    along(door.x, door.half_width, 0, 0.4f, DECK, 0);
    along(door.x, door.half_width, -0.38f, 5, DECK, 0);
    for (const f32 side : SIDES) along(door.x + side * (door.half_width - 0.09f), 0.09f, 0.1f, 0.14f, AMBER, 0.18f);

    const auto paint_at = [&](f32 z) { return door.sill + (z - inner) * (-RAMP_DROP / (outer - inner)) + 0.03f; };
    const auto stripe = [&](f32 fraction, f32 half_length, f32 width_share, f32 glow) {
        const f32 middle = inner + fraction * (outer - inner);
        const f32 z0 = middle - half_length * s;
        const f32 z1 = middle + half_length * s;
        push_ramp_slab(mesh, {door.x, width_share * door.half_width, z0, z1, paint_at(z0), paint_at(z1), 0.05f}, AMBER,
                       glow);
    };
    for (const f32 fraction : {0.25f, 0.5f, 0.75f}) stripe(fraction, 0.1f, 0.55f, 0.12f);
    stripe(0.92f, 0.07f, 0.72f, 0.26f);

    stamp(mesh, first, &Anim::z, PORT_STUB_MARKER);
}

} // namespace vantrel::mesh
