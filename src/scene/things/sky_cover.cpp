#include "scene/things/sky_cover.h"

#include <algorithm>
#include <array>

namespace vantrel::structures {
namespace {

using Grid = std::array<f32, COVER_SIDE * COVER_SIDE>;

constexpr i32 LAST = COVER_SIDE - 1;
constexpr f32 FULL_COVER_HEIGHT = 1.2f; // model units that something must rise above a place

f32 signed_area(Vec3 a, Vec3 b, Vec3 c) { return (b.x - a.x) * (c.z - a.z) - (b.z - a.z) * (c.x - a.x); }

// x and z are in cells.
void raise_to_triangle(Grid& roofs, Vec3 a, Vec3 b, Vec3 c) {
    const f32 area = signed_area(a, b, c);
    if (std::abs(area) < 1e-4f) return;
    const auto cell = [](f32 at) { return clamp(saturate_cast<i32>(at), 0, LAST); };
    for (i32 z = cell(std::min({a.z, b.z, c.z})); z <= cell(std::max({a.z, b.z, c.z})); ++z)
        for (i32 x = cell(std::min({a.x, b.x, c.x})); x <= cell(std::max({a.x, b.x, c.x})); ++x) {
            const Vec3 p{f32(x) + 0.5f, 0, f32(z) + 0.5f};
            const Vec3 weights = Vec3{signed_area(p, b, c), signed_area(a, p, c), signed_area(a, b, p)} / area;
            f32& roof = roofs[z * COVER_SIDE + x];
            if (std::min({weights.x, weights.y, weights.z}) >= 0) roof = max(roof, dot(weights, Vec3{a.y, b.y, c.y}));
        }
}

Grid roof_heights(const Mesh& model, f32 radius) {
    const auto corner = [&](usize i) {
        const Vec3 p = model.vertices[model.indices[i]].position;
        const auto in_cells = [&](f32 at) { return (at / (COVER_REACH * radius) + 1) * COVER_SIDE / 2; };
        return Vec3{in_cells(p.x), p.y, in_cells(p.z)};
    };
    Grid roofs{};
    for (usize i = 0; i + 2 < model.indices.size(); i += 3)
        raise_to_triangle(roofs, corner(i), corner(i + 1), corner(i + 2));
    return roofs;
}

// Along the rows, which become the columns: twice blurs both ways.
Grid blur_and_flip(const Grid& grid) {
    constexpr f32 WEIGHTS[] = {0.03f, 0.06f, 0.11f, 0.18f, 0.24f, 0.18f, 0.11f, 0.06f, 0.03f};
    constexpr i32 REACH = std::size(WEIGHTS) / 2;
    Grid blurred{};
    for (i32 row = 0; row <= LAST; ++row)
        for (i32 i = REACH; i <= LAST - REACH; ++i)
            for (i32 k = -REACH; k <= REACH; ++k)
                blurred[i * COVER_SIDE + row] += WEIGHTS[k + REACH] * grid[row * COVER_SIDE + i + k];
    return blurred;
}

} // namespace

void append_sky_cover(std::vector<u8>& texels, const Mesh& model, mesh::Extent extent) {
    const Grid roofs = roof_heights(model, extent.radius);
    for (u32 level = 0; level < COVER_LEVELS; ++level) {
        const f32 height = extent.height * f32(level) / (COVER_LEVELS - 1);
        const f32 full = level == 0 ? FULL_COVER_HEIGHT / 3 : FULL_COVER_HEIGHT;
        Grid above;
        std::ranges::transform(roofs, above.begin(),
                               [&](f32 roof) { return clamp((roof - height) / full, 0.0f, 1.0f); });
        for (const f32 share : blur_and_flip(blur_and_flip(above))) texels.push_back(saturate_cast<u8>(255 * share));
    }
}

} // namespace vantrel::structures
