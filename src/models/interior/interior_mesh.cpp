#include "models/interior.h"
#include "models/interior/equipment.h"
#include "models/structures.h"

namespace vantrel::interior {
namespace {

using namespace mesh;

constexpr Colour FLOOR_GAP{0.06f, 0.07f, 0.08f};
constexpr Colour FLOOR_PLATE{0.24f, 0.26f, 0.28f};
constexpr Colour WALL{0.5f, 0.54f, 0.57f};
constexpr Colour CEILING{0.36f, 0.39f, 0.42f};
constexpr Colour LAMP{1, 0.96f, 0.86f};

constexpr f32 BUILD_PHASE = 0.75f;
constexpr f32 SKIN = 0.01f; // half the thickness of a lining
constexpr f32 BAY_LENGTH = 1.6f;
constexpr f32 DADO_HEIGHT = 0.45f;

// A hall as it is drawn, with heights counted from its floor.
struct Room {
    f32 half_width = 0;
    f32 half_depth = 0;
    f32 height = 0;
    Colour accent;
};

struct Doorway {
    f32 left = 0;
    f32 right = 0;
    f32 top = 0;
};

Rows between(Vec3 low, Vec3 high, Colour colour) { return box((low + high) / 2, (high - low) / 2, colour); }

u32 bay_count(f32 half_length) { return max(1u, saturate_cast<u32>(std::round(2 * half_length / BAY_LENGTH))); }

// Copies in the middle of each of `count` equal stretches from -reach to +reach.
Rows spread(u32 count, Vec3 reach, const Rows& rows) {
    const Vec3 step = reach * 2 / static_cast<f32>(count);
    return at({step / 2 - reach}, steps(count, step, rows));
}

// Copies at the ends of those stretches.
Rows at_bay_ends(const Room& room, const Rows& rows) {
    const u32 bays = bay_count(room.half_depth);
    const f32 reach = room.half_depth - 0.05f;
    return at_z({-reach}, steps(bays + 1, {0, 0, 2 * reach / static_cast<f32>(bays)}, rows));
}

Rows floor_plates(const Room& room) {
    constexpr f32 GAP = 0.012f;
    const u32 across = 2 * bay_count(room.half_width);
    const u32 along = 2 * bay_count(room.half_depth);
    const Vec3 half{room.half_width / static_cast<f32>(across) - GAP, SKIN / 2,
                    room.half_depth / static_cast<f32>(along) - GAP};
    return {
        between({-room.half_width, -0.14f, -room.half_depth}, {room.half_width, SKIN, room.half_depth}, FLOOR_GAP),
        spread(across, {room.half_width, 0, 0},
               spread(along, {0, 0, room.half_depth}, box(UP * 1.5f * SKIN, half, FLOOR_PLATE))),
    };
}

// Painted lines from each door to the middle of the hall.
Rows lanes(const Room& room, std::span<const PortStub> doors) {
    Rows rows;
    for (const PortStub& door : doors) {
        const Vec3 half{0.03f, SKIN / 2, room.half_depth / 2};
        const Vec3 centre{0.8f * door.half_width, 2.5f * SKIN, facing(door) * half.z};
        rows += at_x({door.x}, both_x(box(centre, half, HAZARD).glow(0.15f)));
    }
    return rows;
}

Rows lamp(f32 height) {
    return {box(UP * (height - 0.04f), {0.36f, 0.03f, 0.13f}, FRAME),
            box(UP * (height - 0.07f), {0.32f, 0.015f, 0.09f}, LAMP).glow(0.95f)};
}

Rows ceiling(const Room& room) {
    const u32 lamps_across = max(1u, bay_count(room.half_width) / 2);
    return {
        box(UP * (room.height - 2 * SKIN), {room.half_width, SKIN, room.half_depth}, CEILING),
        at_bay_ends(room, box(UP * (room.height - 0.07f), {room.half_width, 0.05f, 0.05f}, FRAME)),
        spread(lamps_across, {room.half_width, 0, 0},
               spread(bay_count(room.half_depth), {0, 0, room.half_depth}, lamp(room.height))),
    };
}

// A stretch of wall over a rectangle of the floor: dark below, a lit line, light above.
Rows wall(const Room& room, Vec3 from, Vec3 to) {
    constexpr f32 LINE = 0.025f;
    return {
        between(from, to + UP * DADO_HEIGHT, FRAME),
        between(from + UP * DADO_HEIGHT, to + UP * (DADO_HEIGHT + LINE), room.accent).glow(0.45f),
        between(from + UP * (DADO_HEIGHT + LINE), to + UP * room.height, WALL),
    };
}

Rows side_walls(const Room& room) {
    const f32 x = room.half_width;
    return both_x({
        wall(room, {x - 2 * SKIN, 0, -room.half_depth}, {x, 0, room.half_depth}),
        at_bay_ends(room, box({x - 0.035f, room.height / 2, 0}, {0.03f, room.height / 2, 0.05f}, FRAME)),
    });
}

Rows door_frame(const Room& room, const Doorway& door) {
    const Vec3 jamb{0.05f, door.top / 2, 0.06f};
    const f32 middle = (door.left + door.right) / 2;
    const f32 half_width = (door.right - door.left) / 2;
    return {
        between({door.left, door.top, -SKIN}, {door.right, room.height, SKIN}, WALL),
        at_x({door.left, door.right},
             {box(UP * jamb.y, jamb, FRAME), box(UP * jamb.y, {0.015f, 0.8f * jamb.y, 0.07f}, room.accent).glow(0.7f)}),
        box({middle, door.top, 0}, {half_width + jamb.x, 0.05f, 0.075f}, HAZARD).glow(0.2f),
    };
}

// A wall across the hall at z = 0, with openings that are ordered from left to right.
Rows end_wall(const Room& room, const std::vector<Doorway>& doorways) {
    Rows rows;
    f32 x = -room.half_width;
    const auto wall_up_to = [&](f32 end) {
        if (end > x) rows += wall(room, {x, 0, -SKIN}, {end, 0, SKIN});
    };
    for (const Doorway& door : doorways) {
        wall_up_to(door.left);
        rows += door_frame(room, door);
        x = door.right;
    }
    wall_up_to(room.half_width);
    return rows;
}

// Each opening is as high as the leaf that closes it from outside.
std::vector<Doorway> doorways(BuildingKind kind, const Mesh& building, const Hall& hall, f32 side) {
    std::vector<Doorway> found;
    for (const PortStub& door : port_stubs_for_kind(kind)) {
        if (facing(door) != side) continue;
        f32 top = 0;
        for (const MeshVertex& v : building.vertices)
            if (v.anim.z >= FACTORY_GATE && v.position.z * side > 0) top = max(top, v.position.y);
        if (top <= hall.floor || top > hall.ceiling) top = hall.ceiling;
        found.push_back({door.x - door.half_width, door.x + door.half_width, top - hall.floor});
    }
    return found;
}

Rows closed_hall(BuildingKind kind, const Hall& hall, const Room& room) {
    const Mesh building = structures::shipped_building_mesh(kind);
    Rows rows{ceiling(room), side_walls(room)};
    for (const f32 side : SIDES)
        rows += at_z({side * room.half_depth}, end_wall(room, doorways(kind, building, hall, side)));
    return rows;
}

// The plants of the fuel chain stand in the open: their hall is a railed walk under lamp frames.
Rows open_gallery(const Room& room, bool has_back_door) {
    const f32 x = room.half_width - 0.04f;
    const f32 z = room.half_depth - 0.05f;
    const auto rails = [](Vec3 from, Vec3 to) { return at_y({0.4f, 0.8f}, pipe(from, to, 0.025f, HAZARD)); };
    Rows rows{
        both_x({rails({x, 0, -z}, {x, 0, z}), box({x, room.height, 0}, {0.03f, 0.03f, z}, STEEL)}),
        at_bay_ends(room, {both_x(box({x, room.height / 2, 0}, {0.04f, room.height / 2, 0.04f}, STEEL)),
                           box(UP * room.height, {room.half_width, 0.04f, 0.05f}, STEEL), lamp(room.height)}),
    };
    if (!has_back_door) rows += rails({-x, 0, -z}, {x, 0, -z});
    return rows;
}

// The lining of a wide hall stands a little inside it, clear of the bevelled edges of the hull.
Room room_of(BuildingKind kind, const Hall& hall) {
    const f32 inset = hall.half_width > 2 ? 0.2f : 0;
    return {hall.half_width - inset, hall.half_depth - inset, hall.ceiling - hall.floor, accent(kind)};
}

Detail bounds(std::span<const MeshVertex> vertices) {
    Vec3 low = vertices.front().position;
    Vec3 high = low;
    for (const MeshVertex& vertex : vertices) {
        const Vec3 p = vertex.position;
        low = {min(low.x, p.x), min(low.y, p.y), min(low.z, p.z)};
        high = {max(high.x, p.x), max(high.y, p.y), max(high.z, p.z)};
    }
    return {(low + high) / 2, (high - low) / 2};
}

} // namespace

Interior interior_mesh(BuildingKind kind) {
    const std::optional<Hall> box = hall(kind);
    if (!box) return {};
    const Room room = room_of(kind, *box);
    const std::span<const PortStub> doors = port_stubs_for_kind(kind);

    Interior interior;
    const auto add = [&](const Rows& rows) { append(interior.mesh, phase(BUILD_PHASE, at_y({box->floor}, rows))); };
    add({floor_plates(room), lanes(room, doors)});
    add(has_closed_hall(kind) ? closed_hall(kind, *box, room) : open_gallery(room, facing(doors.back()) < 0));
    for (const Rows& piece : equipment(kind)) {
        const u32 first = vertex_count(interior.mesh);
        add(piece);
        interior.details.push_back(bounds(std::span(interior.mesh.vertices).subspan(first)));
    }
    return interior;
}

} // namespace vantrel::interior
