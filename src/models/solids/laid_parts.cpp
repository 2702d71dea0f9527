#include "models/solids/building_layout.h"

#include <span>

namespace vantrel::mesh {
namespace {

using enum PartShape;
using enum PartCategory;

struct LaidPart {
    PartShape shape;
    PartCategory category;
    Vec3 dims;
    Vec3 centre;
};

constexpr LaidPart FABRICATOR[] = {
    {Box, Hull, {3.72f, 0.28f, 3.58f}, {0, 0.28f, 0}},
    {Box, Hull, {0.48f, 0.18f, 0.48f}, {-3.45f, 0.18f, -3.28f}},
    {Box, Hull, {0.48f, 0.18f, 0.48f}, {-3.45f, 0.18f, 3.28f}},
    {Box, Hull, {0.48f, 0.18f, 0.48f}, {3.45f, 0.18f, -3.28f}},
    {Box, Hull, {0.48f, 0.18f, 0.48f}, {3.45f, 0.18f, 3.28f}},
    {Box, Hull, {0.18f, 0.16f, 3.15f}, {2.65f, 0.62f, 0}},
    {Box, Hull, {0.18f, 0.16f, 3.15f}, {-2.65f, 0.62f, 0}},
    {Box, Hull, {1.12f, 1.98f, 3.26f}, {2.35f, 2.45f, 0}},
    {Box, Hull, {1.12f, 1.98f, 3.26f}, {-2.35f, 2.45f, 0}},
    {Box, Hull, {0.23f, 1.58f, 2.58f}, {3.57f, 2.35f, 0}},
    {Box, Hull, {0.23f, 1.58f, 2.58f}, {-3.57f, 2.35f, 0}},
    {Box, Hull, {1.38f, 0.58f, 3.25f}, {0, 4.2f, 0}},
    {Box, Hull, {3.55f, 0.18f, 3.38f}, {0, 4.82f, 0}},
    {Box, Hull, {1.18f, 0.08f, 3.18f}, {0, 0.64f, 0}},
    {Box, Hull, {0.92f, 0.475f, 0.84f}, {0, 1.185f, 1.82f}},
    {Box, Hull, {0.89f, 0.79f, 0.15f}, {1.67f, 2.8f, 0}},
    {Box, Hull, {0.89f, 0.79f, 0.15f}, {-1.67f, 2.8f, 0}},
    {Box, Hull, {1.1f, 0.14f, 0.7f}, {1.81f, 1.335f, 1.135f}},
    {Box, Hull, {1.1f, 0.14f, 0.7f}, {-1.81f, 1.335f, 1.135f}},
    {Cylinder, Hull, {0.96f, 1.405f, 0}, {0, 2.125f, -1.72f}},
    {Cylinder, Hull, {1.12f, 1.275f, 0}, {0, 2.295f, 0}},
    {Box, Mast, {0.25f, 0.53f, 2.9f}, {2.72f, 5.38f, 0}},
    {Box, Mast, {0.25f, 0.53f, 2.9f}, {-2.72f, 5.38f, 0}},
    {Box, Mast, {2.92f, 0.25f, 0.28f}, {0, 5.7f, 0.42f}},
    {Box, Mast, {0.62f, 0.42f, 0.56f}, {0, 5.34f, 0.42f}},
    {Box, Mast, {2.4f, 0.12f, 0.78f}, {0, 5.02f, -2.36f}},
    {Box, Mast, {0.62f, 0.44f, 0.44f}, {-1.68f, 5.7f, -0.865f}},
    {Box, Mast, {0.59f, 0.42f, 0.4f}, {1.65f, 5.62f, 0.9f}},
    {Box, Mast, {0.42f, 0.28f, 0.42f}, {3.28f, 5.22f, -1.92f}},
    {Box, Mast, {0.44f, 2.01f, 0.14f}, {3.58f, 7.31f, -1.92f}},
    {Box, Mast, {0.44f, 0.44f, 0.09f}, {3.53f, 8.53f, -1.92f}},
    {Box, Mast, {0.29f, 0.24f, 1.23f}, {3.88f, 8.79f, -0.8f}},
    {Box, Mast, {0.47f, 0.31f, 0.44f}, {2.88f, 5.16f, -1.55f}},
    {Cylinder, Mast, {0.3f, 0.615f, 0}, {0, 4.695f, 0.42f}},
    {Cylinder, Mast, {0.76f, 0.88f, 0}, {-2.18f, 5.8f, -1.18f}},
    {Cylinder, Mast, {0.7f, 0.77f, 0}, {2.12f, 5.69f, 1.18f}},
    {Cylinder, Mast, {0.22f, 0.19f, 0}, {3.88f, 9.39f, -1.92f}},
    {Cylinder, Mast, {0.46f, 0.34f, 0}, {-1.18f, 5.29f, 2.38f}},
    {Cylinder, Mast, {0.46f, 0.34f, 0}, {1.18f, 5.29f, -2.38f}},
    {Cylinder, Mast, {0.46f, 0.34f, 0}, {0, 5.29f, -2.42f}},
};

constexpr LaidPart ROBOFACTORY[] = {
    {Box, Hull, {5.75f, 0.3f, 4.7f}, {0, 0.3f, 0}},
    {Box, Hull, {0.1f, 0.09f, 1}, {2.3f, 0.44f, 5.05f}},
    {Box, Hull, {0.1f, 0.09f, 1}, {-2.3f, 0.44f, 5.05f}},
    {Box, Hull, {5.28f, 2.98f, 3.95f}, {0, 3.36f, 0}},
    {Box, Hull, {4.51f, 2.48f, 0.07f}, {0, 3.42f, 4}},
    {Box, Hull, {4.51f, 2.48f, 0.07f}, {0, 3.42f, -4}},
    {Box, Hull, {4.92f, 0.42f, 3.52f}, {0, 6.62f, 0}},
    {Box, Hull, {3.58f, 0.38f, 2.24f}, {0, 7.32f, 0}},
    {Box, Hull, {4.06f, 0.12f, 0.22f}, {0, 7.76f, 0}},
    {Box, Hull, {2.92f, 0.12f, 0.12f}, {0, 5.44f, 4.22f}},
    {Box, Hull, {0.12f, 2.42f, 0.12f}, {2.84f, 2.94f, 4.22f}},
    {Box, Hull, {0.12f, 2.42f, 0.12f}, {-2.84f, 2.94f, 4.22f}},
    {Box, Hull, {2.49f, 0.07f, 0.06f}, {0, 0.62f, 4.34f}},
    {Box, Hull, {1.52f, 0.1f, 0.1f}, {0, 3.28f, -4.22f}},
    {Box, Hull, {0.1f, 1.3f, 0.1f}, {1.46f, 1.88f, -4.22f}},
    {Box, Hull, {0.1f, 1.3f, 0.1f}, {-1.46f, 1.88f, -4.22f}},
    {Box, Hull, {4.85f, 0.27f, 0.12f}, {0, 1.15f, 3.67f}},
    {Box, Hull, {0.62f, 0.92f, 0.15f}, {4.1f, 2.12f, 4.03f}},
    {Box, Hull, {0.62f, 0.92f, 0.15f}, {-4.1f, 2.12f, 4.03f}},
    {Cylinder, Hull, {0.38f, 0.33f, 0}, {-5.1f, 0.33f, -4.1f}},
    {Cylinder, Hull, {0.38f, 0.33f, 0}, {5.1f, 0.33f, -4.1f}},
    {Cylinder, Hull, {0.38f, 0.33f, 0}, {-5.1f, 0.33f, 4.1f}},
    {Cylinder, Hull, {0.38f, 0.33f, 0}, {5.1f, 0.33f, 4.1f}},
    {Box, Hull, {0.48f, 0.53f, 0.13f}, {-4.35f, 4.85f, 4.02f}},
    {Box, Hull, {0.48f, 0.53f, 0.13f}, {-2.9f, 4.85f, 4.02f}},
    {Box, Hull, {0.48f, 0.53f, 0.13f}, {2.9f, 4.85f, 4.02f}},
    {Box, Hull, {0.48f, 0.53f, 0.13f}, {4.35f, 4.85f, 4.02f}},
    {Box, Mast, {4.64f, 0.12f, 0.16f}, {0, 5.78f, -3.98f}},
    {Box, Mast, {0.79f, 0.68f, 0.53f}, {3.2f, 6.17f, -2.32f}},
    {Box, Mast, {0.79f, 0.68f, 0.53f}, {-3.2f, 6.17f, -2.32f}},
    {Box, Mast, {0.66f, 0.18f, 0.22f}, {4.36f, 10.86f, -2.2f}},
    {Cylinder, Mast, {0.62f, 1.63f, 0}, {3.72f, 8.15f, -2.72f}},
    {Cylinder, Mast, {0.62f, 1.63f, 0}, {-3.72f, 8.15f, -2.72f}},
    {Cylinder, Mast, {0.18f, 2.46f, 0}, {-4.35f, 9.54f, 2.72f}},
    {Cylinder, Mast, {0.11f, 2.2f, 0}, {4.36f, 9.28f, -2.42f}},
    {Box, Mast, {0.895f, 0.895f, 0.895f}, {-4.4281f, 9.8797f, 2.7797f}},
};

constexpr LaidPart WAREHOUSE_HULL[] = {
    {Box, Hull, {7.45f, 0.28f, 4.2f}, {0, 0.28f, 0}},       {Box, Hull, {7.05f, 2.16f, 3.62f}, {0, 2.48f, 0}},
    {Box, Hull, {0.52f, 1.72f, 2.72f}, {6.98f, 2.42f, 0}},  {Box, Hull, {0.52f, 1.72f, 2.72f}, {-6.98f, 2.42f, 0}},
    {Cylinder, Hull, {0.42f, 1.79f, 0}, {6.98f, 2.39f, 0}}, {Cylinder, Hull, {0.42f, 1.79f, 0}, {-6.98f, 2.39f, 0}},
    {Box, Hull, {6.72f, 0.46f, 2.92f}, {0, 4.9f, 0}},       {Box, Hull, {6.095f, 0.13f, 3.02f}, {0, 5.38f, 0}},
};

constexpr LaidPart WAREHOUSE_ROOF[] = {
    {Box, Mast, {0.42f, 0.64f, 0.52f}, {-5.35f, 5.99f, 0}},
    {Box, Mast, {0.42f, 0.64f, 0.52f}, {-2.68f, 5.99f, 0}},
    {Box, Mast, {0.42f, 0.64f, 0.52f}, {0, 5.99f, 0}},
    {Box, Mast, {0.42f, 0.64f, 0.52f}, {2.68f, 5.99f, 0}},
    {Box, Mast, {0.42f, 0.64f, 0.52f}, {5.35f, 5.99f, 0}},
    {Box, Hull, {0.66f, 0.42f, 0.48f}, {-6.1f, 4.1f, 0}},
    {Box, Hull, {0.66f, 0.42f, 0.48f}, {-3.05f, 4.1f, 0}},
    {Box, Hull, {0.66f, 0.42f, 0.48f}, {0, 4.1f, 0}},
    {Box, Hull, {0.66f, 0.42f, 0.48f}, {3.05f, 4.1f, 0}},
    {Box, Hull, {0.66f, 0.42f, 0.48f}, {6.1f, 4.1f, 0}},
    {Cylinder, Mast, {0.18f, 1.745f, 0}, {-6.28f, 7.045f, -2.35f}},
    {Box, Mast, {0.83f, 0.83f, 0.83f}, {-6.3591f, 7.4683f, -2.4093f}},
    {Cylinder, Mast, {0.11f, 1.71f, 0}, {6.18f, 7.01f, 2.22f}},
    {Box, Mast, {0.67f, 0.18f, 0.22f}, {6.18f, 8.4f, 2.08f}},
    {Box, Mast, {0.4f, 0.41f, 0.44f}, {5.85f, 7.78f, 1.85f}},
};

void lay(BuildingLayout& layout, std::span<const LaidPart> table) {
    for (const LaidPart& part : table) {
        if (part.shape == Cylinder) {
            layout.cylinder(part.dims.x, part.dims.y, part.centre, part.category);
        } else {
            layout.box(part.dims, part.centre, part.category);
        }
    }
}

void lay_fabricator_door(BuildingLayout& layout, u8 door, const PortStub& row) {
    const f32 s = facing(row);
    layout.box({1.62f, 0.22f, 0.24f}, {0, 3.42f, 3.48f * s});
    for (const f32 jamb : {-1.48f, 1.48f}) layout.box({0.22f, 1.42f, 0.24f}, {jamb, 1.92f, 3.48f * s});
    layout.box({0.58f, 0.16f, 0.205f}, {0, 3.78f, 3.705f * s});
    layout.door_panel(door, {1.2f, 1.28f, 0.145f}, {0, 1.88f, 3.53f * s});
    layout.passage(row);
    layout.niche(door, {1.22f, 1.32f, 0.1f}, {0, 1.92f, 2.94f * s});
    layout.ramp(row);
}

void lay_warehouse_door_frame(BuildingLayout& layout, u8 door, const PortStub& row) {
    const f32 z = 3.87f * facing(row);
    for (const f32 jamb : {-1.38f, 1.38f}) layout.box({0.13f, 1.6f, 0.24f}, {row.x + jamb, 1.86f, z});
    layout.box({1.5f, 0.33f, 0.35f}, {row.x, 3.68f, z});
    layout.box({1.32f, 0.13f, 0.16f}, {row.x, 0.55f, z});
    layout.niche(door, {1.34f, 1.55f, 0.1f}, {row.x, 1.92f, 3.64f * facing(row)});
}

} // namespace

void lay_fabricator(BuildingLayout& layout) {
    lay(layout, FABRICATOR);
    layout.interior_floor();
    const auto rows = port_stubs_for_kind(layout.kind);
    for (u8 door = 0; door < rows.size(); ++door) lay_fabricator_door(layout, door, rows[door]);
}

void lay_robofactory(BuildingLayout& layout) {
    lay(layout, ROBOFACTORY);
    layout.interior_floor();
    layout.door_panel(0, {2.62f, 2.34f, 0.12f}, {0, 2.88f, 4.12f}, FACTORY_GATE_LIFT);
    layout.niche(0, {2.78f, 2.46f, 0.12f}, {0, 2.88f, 3.98f});
    layout.door_panel(1, {1.26f, 1.26f, 0.11f}, {0, 1.84f, -4.11f});
    layout.niche(1, {1.38f, 1.36f, 0.11f}, {0, 1.84f, -3.98f});
    for (const PortStub& row : port_stubs_for_kind(layout.kind)) {
        layout.passage(row);
        layout.ramp(row);
    }
}

void lay_warehouse(BuildingLayout& layout) {
    const auto rows = port_stubs_for_kind(layout.kind);
    lay(layout, WAREHOUSE_HULL);
    for (u8 door = 0; door < rows.size(); ++door) lay_warehouse_door_frame(layout, door, rows[door]);
    lay(layout, WAREHOUSE_ROOF);
    layout.interior_floor();
    for (u8 door = 0; door < rows.size(); ++door) {
        const PortStub& row = rows[door];
        layout.door_panel(door, {1.23f, 1.47f, 0.1f}, {row.x, 1.92f, 3.76f * facing(row)});
        layout.passage(row);
        layout.ramp(row);
    }
}

} // namespace vantrel::mesh
