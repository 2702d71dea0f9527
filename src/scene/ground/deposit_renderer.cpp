#include "scene/ground/deposit_renderer.h"

#include "base/hash.h"
#include "base/random.h"
#include "scene/frame.h"
#include "scene/globe/globe_renderer.h"

#include <algorithm>

namespace vantrel::deposits_render {
namespace {

// As in deposits.glsl.
constexpr f32 FRINGE = 1.45f; // of the radius
constexpr u32 CELLS = 6;

constexpr f32 LEAST_PIXELS = 0.8f;     // of the radius
constexpr f32 STREWN_FROM_PIXELS = 12; // likewise
constexpr f32 UNKNOWN_HEIGHT_M = 3000; // how far the ground in view may differ from that below the camera

struct Yield {
    StoneKind stone;
    f32 per_square_metre, least_m, most_m;
};

// By DepositKind.
constexpr Yield YIELDS[] = {{StoneKind::Sand, 0.16f, 0.12f, 0.75f},
                            {StoneKind::Ore, 0.26f, 0.18f, 1.15f},
                            {StoneKind::Ice, 0.13f, 0.2f, 1.05f}};

u64 seed_of(const Deposit& deposit) { return hash_word(u64(deposit.cell.lon), u64(deposit.cell.lat)); }

bool shows(const Frame& frame, Vec3 middle, f32 radius_m, f32 slack_m) {
    const f32 nearest = max(1 - slack_m / length(middle), 0.01f);
    return radius_m * pixels_per_metre(frame, middle * nearest) > LEAST_PIXELS &&
           may_see(frame.view, middle, 2 * radius_m + slack_m);
}

std::optional<Patch> patch_of(const Deposit& deposit, const Frame& frame) {
    const f32 radius_m = f32(deposit.radius_m);
    if (!shows(frame, from_eye(frame.view, deposit.normal, frame.camera.ground_m), radius_m, UNKNOWN_HEIGHT_M))
        return std::nullopt;
    const f64 ground_m = frame.terrain.height_at(deposit.normal);
    const Vec3 middle = from_eye(frame.view, deposit.normal, ground_m);
    if (!shows(frame, middle, radius_m, 0)) return std::nullopt;

    const auto [first, second] = tangent_basis(deposit.normal);
    const f32 share = deposit.max > 0 ? clamp(deposit.amount / deposit.max, 0.0f, 1.0f) : 0;
    Patch patch{middle, FRINGE * radius_m, to_f32(first), f32(deposit.kind), to_f32(second), share};
    patch.seed = f32(seed_of(deposit) % 512);
    const f64 step = angle_of_metres(patch.half_side_m);
    for (i32 i = 0; i < 9; ++i) {
        const DVec3 place = offset_on_sphere(deposit.normal, first, second, step * (i % 3 - 1), step * (i / 3 - 1));
        patch.heights_m[usize(i)] = f32(frame.terrain.height_at(place) - ground_m);
    }
    return patch;
}

// The parabola through three values at -1, 0 and 1.
f32 through(f32 low, f32 middle, f32 high, f32 x) {
    return middle + x * (high - low + x * (high + low - 2 * middle)) / 2;
}

Vec3 point_on(const Patch& patch, Vec2 at) {
    const auto& h = patch.heights_m;
    const f32 height_m = through(through(h[0], h[1], h[2], at.x), through(h[3], h[4], h[5], at.x),
                                 through(h[6], h[7], h[8], at.x), at.y);
    return patch.middle + (patch.first * at.x + patch.second * at.y) * patch.half_side_m +
           cross(patch.first, patch.second) * height_m;
}

void find_plots(std::vector<Plot>& plots, const Deposit& deposit, const Frame& frame) {
    plots.clear();
    for (const ShownBuilding& building : frame.buildings) {
        const f64 radius_m = objects::spec(frame.specs, building.kind).radius + 1;
        if (is_within(building.pos, deposit.normal, deposit.radius_m + radius_m))
            plots.push_back({building.pos, radius_m});
    }
}

bool is_built_over(std::span<const Plot> plots, DVec3 point) {
    return std::ranges::any_of(
        plots, [point](const Plot& plot) { return is_within(plot.centre, normalize(point), plot.radius_m); });
}

// On a spiral from the middle, where the largest lie. The outermost are used up first.
void strew(Stones& stones, const Deposit& deposit, const Patch& patch, std::span<const Plot> plots,
           const Frame& frame) {
    const Yield& yield = YIELDS[usize(deposit.kind)];
    const f32 full_count = yield.per_square_metre * PI_F * square(f32(deposit.radius_m));
    Pcg rng = world_rng(seed_of(deposit));
    for (f32 i = 0; i < full_count * patch.share; ++i) {
        const f32 outward = std::pow((i + next_fraction(rng)) / full_count, 0.62f);
        const f32 turn = f32(GOLDEN_ANGLE) * i + 2 * next_fraction(rng);
        const f32 size = square(next_fraction(rng)) * (1 - 0.75f * outward);
        const f32 tint = 0.85f + 0.3f * next_fraction(rng);
        const Vec3 position = point_on(patch, Vec2{std::cos(turn), std::sin(turn)} * (0.9f * outward / FRINGE));
        if (is_built_over(plots, frame.view.eye + to_f64(position))) continue;
        const f32 radius_m = mix(yield.least_m, yield.most_m, size) * min(full_count * patch.share - i, 1.0f);
        stones.add({position, radius_m, to_f32(deposit.normal), turn, {tint, tint, tint}, f32(yield.stone)}, frame);
    }
}

} // namespace

void DepositRenderer::update(const Frame& frame) {
    patches.items.clear();
    stones.clear();
    for (const Deposit& deposit : frame.snapshot.deposits) {
        const auto patch = patch_of(deposit, frame);
        if (!patch) continue;
        patches.items.push_back(*patch);
        if (deposit.radius_m * pixels_per_metre(frame, patch->middle) <= STREWN_FROM_PIXELS) continue;
        find_plots(plots, deposit, frame);
        strew(stones, deposit, *patch, plots, frame);
    }
    patches.upload();
    stones.upload();
}

void DepositRenderer::draw(gpu::Pass& pass, const GlobeRenderer& globe) const {
    globe.bind_ground(pass);
    gpu::draw(pass, pipeline, {.instances = &patches.buffer, .elements = gpu::Range{0, 6 * CELLS * CELLS}});
    stones.draw(pass, globe);
}

} // namespace vantrel::deposits_render
