#include "app/build_mode/site_grid.h"

#include "app/build_mode/placement_verdict.h"
#include "app/world/world.h"

namespace vantrel {
namespace {

using Patch = SiteGrid::Patch;

constexpr f64 SMALLEST_CELL_M = 2, LARGEST_CELL_M = 16;
constexpr i32 MOST_HALF_SIDE = 40;
constexpr i32 ROWS_PER_FRAME = 6;
constexpr f64 VIEW_MARGIN = 1.1;
constexpr f64 ANCHOR_REACH_M = 20'000;
constexpr u64 FRESH_TICKS = 30;

// A square, since the picture may be turned any way on the lattice.
Patch patch_in_view(DVec3 anchor, const OrbitCamera& camera, f32 aspect) {
    if (!is_within(anchor, camera.focus, ANCHOR_REACH_M)) anchor = camera.focus;
    const View view = camera.view(aspect);
    const f64 reach_m = VIEW_MARGIN * camera.altitude_m * max(view.tan_half_x, view.tan_half_y);
    f64 cell_m = SMALLEST_CELL_M;
    while (cell_m < LARGEST_CELL_M && reach_m > cell_m * MOST_HALF_SIDE) cell_m *= 2;
    const auto cells_along = [&](DVec3 way) {
        return saturate_cast<i32>(std::round(dot(camera.focus, way) / angle_of_metres(cell_m)));
    };
    const auto [east, north] = tangent_basis(anchor);
    return {anchor, cell_m, cells_along(east), cells_along(north),
            min(saturate_cast<i32>(reach_m / cell_m) + 1, MOST_HALF_SIDE)};
}

DVec3 place_of(const Patch& patch, i32 column, i32 row) {
    const auto [east, north] = tangent_basis(patch.anchor);
    const f64 step = angle_of_metres(patch.cell_m);
    return offset_on_sphere(patch.anchor, east, north, (patch.east + column) * step, (patch.north + row) * step);
}

void begin_sweep(SiteGrid& grid, const World& world, const Patch& patch) {
    grid.patch = patch;
    grid.tick = world.snapshot->tick;
    const f64 corner_m = std::sqrt(2.0) * patch.half_side * patch.cell_m;
    grid.survey = survey_sites(world, *world.snapshot, world.local_side, place_of(patch, 0, 0), corner_m);
    grid.next_row = -patch.half_side;
    grid.judged.clear();
}

void judge_row(SiteGrid& grid, const World& world, BuildingKind kind) {
    const Patch& patch = grid.patch;
    for (i32 column = -patch.half_side; column <= patch.half_side; ++column) {
        const DVec3 place = place_of(patch, column, grid.next_row);
        const bool buildable = is_buildable(*grid.survey, kind, place, world.local_side);
        grid.judged.push_back({place, world.terrain().height_at(place), f32(patch.cell_m), buildable ? 1.0f : 0.0f});
    }
    if (++grid.next_row <= patch.half_side) return;
    grid.cells.swap(grid.judged);
    grid.survey.reset();
}

} // namespace

bool update_site_grid(World& world, const OrbitCamera& camera, f32 aspect) {
    if (!world.build_mode) return false;
    SiteGrid& grid = world.build_mode->grid;
    if (!grid.survey) {
        const Patch wanted = patch_in_view(grid.patch.anchor, camera, aspect);
        if (wanted == grid.patch && world.snapshot->tick < grid.tick + FRESH_TICKS) return false;
        begin_sweep(grid, world, wanted);
    }
    for (i32 i = 0; i < ROWS_PER_FRAME && grid.survey; ++i) judge_row(grid, world, world.build_mode->kind);
    return true;
}

} // namespace vantrel
