#include "scene/shadows/shadow_maps.h"

#include "base/log.h"
#include "scene/frame.h"
#include "scene/globe/cap.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace vantrel {
namespace {

constexpr u8 FIRST_MAPPED_MODE = 2;
constexpr f64 OBJECTS_BELOW_M = 4000, RELIEF_BELOW_M = 60'000;
constexpr f64 LOWEST_SUN = -0.03, HIGHEST_RELIEF_SUN = 0.62;
constexpr f64 OBJECT_MARGIN_M = 8;
constexpr f32 RELIEF_DEPTH_M = 240'000;
constexpr u32 RELIEF_LIFE_FRAMES = 30;

// As in cascades.glsl.
struct CascadeBlock {
    struct Entry {
        Mat4 from_world;
        Vec4 strength_texel_depth;
    };

    Entry objects, relief;
    Vec4 cap_offset;
};

// In steps, so that zooming leaves the texels where they are most of the time.
f32 stepped(f64 extent_m) { return f32(std::exp2(std::ceil(4 * std::log2(extent_m)) / 4)); }

// From above it just holds the picture, which makes a texel about as large as a pixel.
Cascade object_cascade(const Frame& frame, DVec3 anchor) {
    const View& view = frame.view;
    f64 extent_m = 2.25 * length(view.eye - anchor) * std::hypot(view.tan_half_x, view.tan_half_y) + OBJECT_MARGIN_M;
    if (frame.camera.pose) {
        extent_m = clamp(2 * length(view.eye - anchor), 64.0, 1500.0);
        anchor += reject(view.forward, frame.camera.focus) * (0.15 * extent_m);
    }
    return {anchor, to_f64(frame.sky.sun.direction), stepped(extent_m), 1800 + stepped(extent_m)};
}

f32 relief_extent_m(const Frame& frame, const CapMesh& cap) {
    const f64 wanted_m = frame.camera.pose ? 3000 : 2 * frame.camera.altitude_m;
    return stepped(max(min(wanted_m, 2 * cap.cap_angle * PLANET_RADIUS_M), 600.0));
}

void dump_layer(const gpu::Texture& map, u32 layer, std::string_view name) {
    const std::vector<u8> bytes = gpu::read_back(map, layer);
    std::vector<f32> depths(bytes.size() / sizeof(f32));
    std::memcpy(depths.data(), bytes.data(), bytes.size());
    const auto filled = std::ranges::count_if(depths, [](f32 depth) { return depth < 0.999f; });
    const auto [least, most] = std::ranges::minmax(depths);
    log::print("ТЕНИ-ДАМП {}: текселей {} · заполнено {} ({:.1f} %) · глубина от {:.4f} до {:.4f}", name, depths.size(),
               filled, 100.0 * f64(filled) / f64(depths.size()), least, most);
}

} // namespace

ShadowMaps::ShadowMaps(const SceneSwitches& switches)
    : forced_extent_m_(switches.relief_shadow_extent_m), show_map_(switches.show_shadow_map),
      map_(gpu::make_texture({.label = "shadow-map",
                              .format = gpu::Format::Depth32,
                              .width = SHADOW_MAP_SIDE,
                              .height = SHADOW_MAP_SIDE,
                              .depth = 2,
                              .shape = gpu::Shape::Array})),
      object_layer_(gpu::make_target(nullptr, &map_, 0)), relief_layer_(gpu::make_target(nullptr, &map_, 1)),
      relief_pipeline_(
          gpu::make_pipeline({.shader = "scene/shadows/relief_caster.glsl",
                              .defines = switches.swap_shadow_layers ? "#define MAP objects" : "#define MAP relief",
                              .vertex = {3, 3, 1},
                              .bias_constant = 2,
                              .bias_slope = 3})) {
    for (const gpu::Target* layer : {&object_layer_, &relief_layer_}) gpu::begin_pass(*layer);
}

void ShadowMaps::update(const Frame& frame, const globe::Cap& cap, f64 focus_height_m) {
    const OrbitCamera& camera = frame.camera;
    const DVec3 anchor = camera.focus * (PLANET_RADIUS_M + focus_height_m);
    sin_sun = dot(to_f64(frame.sky.sun.direction), camera.focus);
    const bool sunny = frame.options.shadow_mode >= FIRST_MAPPED_MODE && sin_sun > LOWEST_SUN;
    objects_on = sunny && camera.altitude_m < OBJECTS_BELOW_M;
    relief_on = sunny && cap.mesh && sin_sun < HIGHEST_RELIEF_SUN && camera.altitude_m < RELIEF_BELOW_M;
    if (objects_on) objects = snapped(object_cascade(frame, anchor), objects);
    if (relief_on) fit_relief(frame, cap, anchor);
    object_matrix_ = light_matrix(objects, frame.view.eye);
    upload(frame, cap);
}

void ShadowMaps::fit_relief(const Frame& frame, const globe::Cap& cap, DVec3 anchor) {
    const Cascade wanted{anchor, to_f64(frame.sky.sun.direction),
                         forced_extent_m_.value_or(relief_extent_m(frame, *cap.mesh)), RELIEF_DEPTH_M};
    relief_stale_ |= ++relief_age_ >= RELIEF_LIFE_FRAMES || wanted.extent_m != relief.extent_m ||
                     length(anchor - relief.centre) > 0.06 * wanted.extent_m || chord(wanted.sun, relief.sun) > 0.004 ||
                     cap.mesh->origin != relief_cap_origin_;
    if (!relief_stale_) return;
    relief = snapped(wanted, relief);
    relief_cap_origin_ = cap.mesh->origin;
    relief_age_ = 0;
}

void ShadowMaps::upload(const Frame& frame, const globe::Cap& cap) {
    const f32 sign = show_map_ ? -1.0f : 1.0f;
    const auto entry = [&](const Cascade& cascade, f64 strength) {
        return CascadeBlock::Entry{light_matrix(cascade, frame.view.eye),
                                   {f32(strength), cascade.texel_m(), 1 / cascade.depth_m, 0}};
    };
    const auto below = [&](f64 limit_m) { return 1 - smoothstep(0.7 * limit_m, limit_m, frame.camera.altitude_m); };
    const f64 full = frame.options.shadow_mode > FIRST_MAPPED_MODE ? 1 : 0.92;
    const f64 low_sun = min((HIGHEST_RELIEF_SUN - sin_sun) / 0.18, 1.0);
    gpu::write_block(block_, CascadeBlock{entry(objects, objects_on ? sign * full * below(OBJECTS_BELOW_M) : 0),
                                          entry(relief, relief_on ? full * low_sun * below(RELIEF_BELOW_M) : 0),
                                          with_w(cap.mesh ? to_f32(cap.mesh->origin - frame.view.eye) : Vec3{}, 0)});
}

std::optional<gpu::Pass> ShadowMaps::begin_object_pass() const {
    if (!objects_on) return std::nullopt;
    gpu::Pass pass = gpu::begin_pass(object_layer_);
    gpu::bind(pass, 2, block_);
    return pass;
}

void ShadowMaps::draw_relief(const globe::Cap& cap) {
    if (!relief_on || !std::exchange(relief_stale_, false)) return;
    gpu::Pass pass = gpu::begin_pass(relief_layer_);
    gpu::bind(pass, 2, block_);
    gpu::draw(pass, relief_pipeline_, {.vertices = &cap.vertices, .indices = &cap.indices});
}

void ShadowMaps::bind(gpu::Pass& pass) const {
    gpu::bind(pass, 2, block_);
    gpu::bind(pass, 0, map_, sampler_);
}

bool ShadowMaps::covers(Vec3 position) const {
    const Vec3 p = mapped(position);
    return objects_on && max(std::abs(p.x), std::abs(p.y)) < 0.92f && p.z > 0 && p.z < 1;
}

void ShadowMaps::dump() const {
    dump_layer(map_, 0, "ближний");
    dump_layer(map_, 1, "рельеф");
}

gpu::Pipeline make_caster_pipeline(gpu::PipelineDesc desc) {
    desc.defines = "#define CASTER";
    desc.bias_constant = desc.bias_slope = 1;
    return gpu::make_pipeline(std::move(desc));
}

// The axes depend on the sun alone: they do not turn when the camera moves, and noon is no special case.
Cascade snapped(Cascade wanted, const Cascade& before) {
    const auto [right, up] = tangent_basis(wanted.sun);
    const DVec3 moved = wanted.centre - before.centre;
    for (const DVec3 axis : {right, up}) wanted.centre -= axis * std::remainder(dot(moved, axis), wanted.texel_m());
    return wanted;
}

Mat4 light_matrix(const Cascade& cascade, DVec3 eye) {
    const auto [right, up] = tangent_basis(cascade.sun);
    const auto row = [&](DVec3 axis, f64 at_centre) {
        return with_w(to_f32(axis), f32(at_centre - dot(axis, cascade.centre - eye)));
    };
    const f64 half = cascade.extent_m / 2;
    return from_rows(row(right / half, 0), row(up / half, 0), row(-cascade.sun / f64{cascade.depth_m}, 0.5),
                     {0, 0, 0, 1});
}

} // namespace vantrel
