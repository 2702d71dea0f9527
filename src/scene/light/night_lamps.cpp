#include "scene/light/night_lamps.h"

#include "scene/frame.h"

#include <algorithm>

namespace vantrel::lights {
namespace {

constexpr f32 LAMP_CORE_M = 1.6f;
constexpr f32 BRIGHTNESS = 0.36f;

struct Fitting {
    f32 reach_m, strength;
    Vec3 colour;
};

constexpr Vec3 WARM{1.0f, 0.94f, 0.78f}, SODIUM{1.0f, 0.84f, 0.52f}, COLD{0.70f, 0.95f, 1.2f};

constexpr auto FITTINGS = row_per_kind<Fitting>({
    {75, 1.0f, WARM},   // MainBase
    {42, 0.8f, COLD},   // Reactor
    {42, 0.9f, SODIUM}, // Extractor
    {46, 0.9f, SODIUM}, // Fabricator
    {54, 0.9f, WARM},   // RoboFactory
    {50, 0.8f, WARM},   // Warehouse
    {56, 1.0f, COLD},   // LandingPad
    {42, 0.8f, SODIUM}, // FuelPlant
    {34, 0.7f, WARM},   // Compressor
    {34, 0.7f, COLD},   // Electrolyzer
    {34, 0.7f, SODIUM}, // Sabatier
});

// As in lamps.glsl.
constexpr int CELLS_ACROSS = 32, CELLS_UP = 16;
struct LampBlock {
    struct Entry {
        Vec4 position_reach, colour_power;
    };

    Vec4 count;
    std::array<Entry, LAMP_MAX> list;
    std::array<std::array<u64, CELLS_ACROSS>, CELLS_UP> cells{};
};

// The first and the last cell along one axis of the screen that a ball can cover.
std::pair<int, int> cells_covered(f64 aside_m, f64 depth_m, f64 radius_m, f64 tan_half, int cells) {
    if (depth_m <= radius_m) return {0, cells - 1};
    const auto cell = [&](f64 edge_m, f64 away) {
        const f64 ndc = edge_m / (depth_m + (edge_m * away > 0 ? -radius_m : radius_m)) / tan_half;
        return clamp(saturate_cast<int>((0.5 + 0.5 * ndc) * cells), 0, cells - 1);
    };
    return {cell(aside_m - radius_m, -1), cell(aside_m + radius_m, 1)};
}

// A pixel asks only the lamps of its cell, so that those out of reach cost it nothing.
void mark_cells(LampBlock& block, usize lamp, const View& view, DVec3 position, f64 reach_m) {
    const f64 depth_m = dot(position, view.forward);
    const auto [left, right] =
        cells_covered(dot(position, view.right), depth_m, reach_m, view.tan_half_x, CELLS_ACROSS);
    const auto [bottom, top] = cells_covered(dot(position, view.up), depth_m, reach_m, view.tan_half_y, CELLS_UP);
    for (int y = bottom; y <= top; ++y)
        for (int x = left; x <= right; ++x) block.cells[y][x] |= u64{1} << lamp;
}

std::optional<Lamp> lamp_of(const ShownBuilding& building, const Frame& frame) {
    if (building.state != BuildingState::Operational) return std::nullopt;
    const Fitting& fitting = FITTINGS[index_of(building.kind)];
    const f32 night = 1 - smoothstep(-0.05f, 0.15f, dot(frame.sky.sun.direction, to_f32(building.pos)));
    const f64 range_m = fitting.reach_m + 1.5 * frame.camera.altitude_m + 400;
    if (night <= 0.02f || !is_within(building.pos, frame.camera.focus, range_m)) return std::nullopt;
    const f64 mast_m = 9 + 0.35 * objects::spec(frame.specs, building.kind).height;
    const f64 height_m = building.ground_m + mast_m;
    return Lamp{building.pos, height_m, fitting.reach_m, fitting.strength * night, fitting.colour};
}

} // namespace

void NightLamps::update(const Frame& frame) {
    lamps.clear();
    for (const ShownBuilding& building : frame.buildings)
        if (const auto lamp = lamp_of(building, frame)) lamps.push_back(*lamp);
    std::ranges::sort(lamps, {}, [&](const Lamp& lamp) { return chord_squared(lamp.dir, frame.camera.focus); });
    lamps.resize(min(lamps.size(), LAMP_MAX));

    LampBlock contents;
    usize count = 0;
    for (const Lamp& lamp : lamps) {
        const Vec3 position = from_eye(frame.view, lamp.dir, lamp.height_m);
        if (!may_see(frame.view, position, 2 * lamp.reach_m)) continue;
        const f32 power = BRIGHTNESS * lamp.strength * square(lamp.reach_m / LAMP_CORE_M);
        mark_cells(contents, count, frame.view, to_f64(position), lamp.reach_m);
        contents.list[count++] = {with_w(position, lamp.reach_m), with_w(lamp.colour, power)};
    }
    contents.count.x = f32(count);
    gpu::write_block(block, contents);
}

void NightLamps::bind(gpu::Pass& pass) const { gpu::bind(pass, 1, block); }

} // namespace vantrel::lights
