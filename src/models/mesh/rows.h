#pragma once

#include "models/mesh/emitters.h"
#include "models/mesh/port_stubs.h"

#include <variant>

// Models are written as tables of rows, one row for each primitive, and `build` turns a table into
// a mesh. The order of the rows is the order of the vertices, which collision parts depend on.
namespace vantrel::mesh {

// clang-format off
namespace shape {
struct Box { Vec3 half; };
struct BevelBox { Vec3 half; f32 bevel = 0; };
struct Cylinder { f32 radius = 0, height = 0; };
struct Tube { f32 radius = 0, height = 0; };
struct Frustum { Cone cone; };
struct Band { Cone cone; Arc arc; };
struct Rod { Vec3 end; f32 radius = 0; bool is_pipe = false; };
struct Ellipsoid { Vec3 radii; };
struct Dish { Vec3 axis; f32 radius = 0, depth = 0; };
struct Portal { PortStub door; f32 marker = 0; Colour leaf; };
struct Ramp { PortStub door; };
} // namespace shape
// clang-format on

struct Row {
    std::variant<shape::Box, shape::BevelBox, shape::Cylinder, shape::Tube, shape::Frustum, shape::Band, shape::Rod,
                 shape::Ellipsoid, shape::Dish, shape::Portal, shape::Ramp>
        form;
    Vec3 place; // the centre, the centre of the base, a rod's start or a dish's apex
    Colour colour;
    Anim anim;
};

// Tables written inside a table are spliced into it.
struct Rows {
    std::vector<Row> list;

    Rows() = default;
    explicit Rows(const Row& row);
    Rows(std::initializer_list<Rows> tables);

    Rows& operator+=(const Rows& more);
    Rows glow(f32 strength) const;
};

void append(Mesh& mesh, const Rows& rows);
Mesh build(const Rows& rows);

// Single rows.
Rows box(Vec3 centre, Vec3 half, Colour colour);
Rows bevel_box(Vec3 centre, Vec3 half, f32 bevel, Colour colour);
Rows cylinder(Vec3 base, f32 radius, f32 height, Colour colour);
Rows tube(Vec3 base, f32 radius, f32 height, Colour colour);
Rows frustum(Vec3 base, Cone cone, Colour colour);
Rows band(f32 base_y, Cone cone, Arc arc, Colour colour);
Rows strut(Vec3 start, Vec3 end, f32 radius, Colour colour);
Rows pipe(Vec3 start, Vec3 end, f32 radius, Colour colour);
Rows ellipsoid(Vec3 centre, Vec3 radii, Colour colour);
Rows ball(Vec3 centre, f32 radius, Colour colour);
Rows dish(Vec3 apex, Vec3 axis, f32 radius, f32 depth, Colour colour);
Rows portal(const PortStub& door, f32 marker, Colour trim, Colour leaf);
Rows ramp(const PortStub& door);
Rows ramps(BuildingKind kind);

// The same rows with animation values set.
Rows phase(f32 progress, Rows rows);
Rows gate(f32 marker, Rows rows);
Rows spin(f32 marker, Rows rows);
Rows tagged(f32 Anim::*value, f32 to, Rows rows);
Rows tagged(Anim anim, Rows rows);

// Copies of the rows, moved by each offset in turn.
Rows at(std::initializer_list<Vec3> offsets, const Rows& rows);
Rows at_x(std::initializer_list<f32> offsets, const Rows& rows);
Rows at_y(std::initializer_list<f32> offsets, const Rows& rows);
Rows at_z(std::initializer_list<f32> offsets, const Rows& rows);
// (-x, -z), (x, -z), (-x, z), (x, z).
Rows at_corners(f32 x, f32 z, const Rows& rows);
Rows steps(u32 count, Vec3 step, const Rows& rows);
Rows around(u32 count, f32 radius, f32 first_angle, const Rows& rows);
// At the three engines of a hopper that are near its axis, and at the three further out.
Rows at_engines(const Rows& inner, const Rows& outer);
// The rows placed on the other side of x = 0, then as written.
Rows both_x(const Rows& rows);

// The tables that `make` gives for 0, 1, ... count - 1.
template <class Make>
Rows each(u32 count, Make make) {
    Rows rows;
    for (u32 k = 0; k < count; ++k) rows += make(k);
    return rows;
}

} // namespace vantrel::mesh
