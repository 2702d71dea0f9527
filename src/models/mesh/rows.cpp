#include "models/mesh/rows.h"

#include "models/mesh/fittings.h"

namespace vantrel::mesh {
namespace {

// Calls the emitter for a row's shape.
struct Emit {
    Mesh& mesh;
    Vec3 place;
    Colour colour;
    f32 glow;

    void operator()(const shape::Box& s) const { push_box(mesh, place, s.half, colour, glow); }
    void operator()(const shape::BevelBox& s) const { push_bevel_box(mesh, place, s.half, s.bevel, colour, {}); }
    void operator()(const shape::Cylinder& s) const { push_cylinder(mesh, place, s.radius, s.height, colour, glow); }
    void operator()(const shape::Tube& s) const { push_tube(mesh, place, s.radius, s.height, colour); }
    void operator()(const shape::Frustum& s) const { push_frustum(mesh, place, s.cone, colour, glow); }
    void operator()(const shape::Band& s) const { push_cone_band(mesh, place.y, s.cone, s.arc, colour); }
    void operator()(const shape::Rod& s) const {
        (s.is_pipe ? push_pipe : push_strut)(mesh, place, s.end, s.radius, colour);
    }
    void operator()(const shape::Ellipsoid& s) const { push_ellipsoid(mesh, place, s.radii, colour); }
    void operator()(const shape::Dish& s) const { push_dish(mesh, place, s.axis, s.radius, s.depth, colour, glow); }
    void operator()(const shape::Portal& s) const { push_door_portal(mesh, s.door, s.marker, colour, s.leaf); }
    void operator()(const shape::Ramp& s) const { add_port_stub(mesh, s.door); }
};

// Values that a row leaves unset stay as the emitter wrote them: portals and ramps bring their own.
void append_row(Mesh& mesh, const Row& row) {
    const u32 first = vertex_count(mesh);
    std::visit(Emit{mesh, row.place, row.colour, row.anim.y}, row.form);
    Anim written = row.anim;
    if (std::holds_alternative<shape::Dish>(row.form)) written.y = 0; // its rim stays dark
    constexpr Anim UNSET;
    for (const auto value : {&Anim::x, &Anim::y, &Anim::z, &Anim::w})
        if (written.*value != UNSET.*value) stamp(mesh, first, value, written.*value);
}

template <class Move>
Rows with_points(Rows rows, Move move) {
    for (Row& row : rows.list) {
        row.place = move(row.place);
        if (auto* rod = std::get_if<shape::Rod>(&row.form)) rod->end = move(rod->end);
    }
    return rows;
}

Rows moved(const Rows& rows, Vec3 offset) {
    return with_points(rows, [&](Vec3 point) { return point + offset; });
}

Rows along(Vec3 axis, std::initializer_list<f32> offsets, const Rows& rows) {
    Rows copies;
    for (const f32 offset : offsets) copies += moved(rows, axis * offset);
    return copies;
}

template <class Shape>
Rows row(const Shape& shape, Vec3 place, Colour colour) {
    return Rows(Row{shape, place, colour, {}});
}

} // namespace

Rows::Rows(const Row& row) : list{row} {}

Rows::Rows(std::initializer_list<Rows> tables) {
    for (const Rows& table : tables) *this += table;
}

Rows& Rows::operator+=(const Rows& more) {
    list.insert(list.end(), more.list.begin(), more.list.end());
    return *this;
}

void append(Mesh& mesh, const Rows& rows) {
    for (const Row& row : rows.list) append_row(mesh, row);
}

Mesh build(const Rows& rows) {
    Mesh mesh;
    append(mesh, rows);
    return mesh;
}

// clang-format off
Rows box(Vec3 centre, Vec3 half, Colour colour) { return row(shape::Box{half}, centre, colour); }
Rows bevel_box(Vec3 centre, Vec3 half, f32 bevel, Colour colour) {
    return row(shape::BevelBox{half, bevel}, centre, colour);
}
Rows cylinder(Vec3 base, f32 radius, f32 height, Colour colour) {
    return row(shape::Cylinder{radius, height}, base, colour);
}
Rows tube(Vec3 base, f32 radius, f32 height, Colour colour) { return row(shape::Tube{radius, height}, base, colour); }
Rows frustum(Vec3 base, Cone cone, Colour colour) { return row(shape::Frustum{cone}, base, colour); }
Rows band(f32 base_y, Cone cone, Arc arc, Colour colour) { return row(shape::Band{cone, arc}, UP * base_y, colour); }
Rows strut(Vec3 start, Vec3 end, f32 radius, Colour colour) {
    return row(shape::Rod{end, radius, false}, start, colour);
}
Rows pipe(Vec3 start, Vec3 end, f32 radius, Colour colour) { return row(shape::Rod{end, radius, true}, start, colour); }
Rows ellipsoid(Vec3 centre, Vec3 radii, Colour colour) { return row(shape::Ellipsoid{radii}, centre, colour); }
Rows ball(Vec3 centre, f32 radius, Colour colour) { return ellipsoid(centre, {radius, radius, radius}, colour); }
Rows dish(Vec3 apex, Vec3 axis, f32 radius, f32 depth, Colour colour) {
    return row(shape::Dish{axis, radius, depth}, apex, colour);
}
Rows portal(const PortStub& door, f32 marker, Colour trim, Colour leaf) {
    return row(shape::Portal{door, marker, leaf}, {}, trim);
}
Rows ramp(const PortStub& door) { return row(shape::Ramp{door}, {}, {}); }

Rows Rows::glow(f32 strength) const { return tagged(&Anim::y, strength, *this); }
Rows phase(f32 progress, Rows rows) { return tagged(&Anim::x, progress, std::move(rows)); }
Rows gate(f32 marker, Rows rows) { return tagged(&Anim::z, marker, std::move(rows)); }
Rows spin(f32 marker, Rows rows) { return tagged(&Anim::w, marker, std::move(rows)); }

Rows at_x(std::initializer_list<f32> offsets, const Rows& rows) { return along({1, 0, 0}, offsets, rows); }
Rows at_y(std::initializer_list<f32> offsets, const Rows& rows) { return along({0, 1, 0}, offsets, rows); }
Rows at_z(std::initializer_list<f32> offsets, const Rows& rows) { return along({0, 0, 1}, offsets, rows); }
// clang-format on

Rows ramps(BuildingKind kind) {
    Rows rows;
    for (const PortStub& door : port_stubs_for_kind(kind)) rows += ramp(door);
    return rows;
}

Rows tagged(f32 Anim::*value, f32 to, Rows rows) {
    for (Row& row : rows.list) row.anim.*value = to;
    return rows;
}

Rows tagged(Anim anim, Rows rows) {
    for (Row& row : rows.list) row.anim = anim;
    return rows;
}

Rows at(std::initializer_list<Vec3> offsets, const Rows& rows) {
    Rows copies;
    for (const Vec3 offset : offsets) copies += moved(rows, offset);
    return copies;
}

Rows at_corners(f32 x, f32 z, const Rows& rows) { return at({{-x, 0, -z}, {x, 0, -z}, {-x, 0, z}, {x, 0, z}}, rows); }

Rows steps(u32 count, Vec3 step, const Rows& rows) {
    return each(count, [&](u32 k) { return moved(rows, step * static_cast<f32>(k)); });
}

Rows around(u32 count, f32 radius, f32 first_angle, const Rows& rows) {
    return each(count, [&](u32 k) { return moved(rows, on_circle(first_angle + turn_step(k, count), radius)); });
}

Rows both_x(const Rows& rows) {
    return {with_points(rows, [](Vec3 p) { return Vec3{-p.x, p.y, p.z}; }), rows};
}

} // namespace vantrel::mesh
