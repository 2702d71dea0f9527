#include "scene/globe/globe_renderer.h"

#include "base/log.h"
#include "scene/frame.h"
#include "scene/globe/planet_maps.h"
#include "scene/globe/relief_tiles.h"
#include "scene/timed.h"

#include <cstdio>
#include <utility>

namespace vantrel {
namespace {

constexpr f64 CLOSE_BELOW_M = 20'000;

// Where the ground is seen from. Each place has a shader of its own; the minimal level has none for the last.
constexpr u8 FAR_ABOVE = 0, CLOSE_ABOVE = 1, ON_GROUND = 2;

std::string ground_variant(u8 level, u8 seen_from, bool baked_relief, bool with_pack) {
    std::string defines = fmt::format("#define LEVEL {}\n#define CLOSE {}\n", level, int(seen_from != FAR_ABOVE));
    if (seen_from == ON_GROUND && level < 2) defines += "#define ON_GROUND\n";
    if (seen_from == ON_GROUND && level == 0 && gpu::has_anisotropy()) defines += "#define ANISOTROPIC\n";
    if (seen_from == ON_GROUND && level == 0 && baked_relief) defines += "#define STANDING_RELIEF\n";
    if (!baked_relief) defines += "#define UNBAKED\n";
    if (!with_pack) defines += "#define NO_PACK\n";
    return defines;
}

} // namespace

GlobeRenderer::GlobeRenderer(const SceneSwitches& switches)
    : forced_level_(switches.bump_detail), forced_altitude_m_(switches.cap_altitude_m),
      coming_colours_(std::async(std::launch::async, globe::read_colours)), baked_relief_(switches.baked_relief) {
    look_.relief = switches.ground_relief;
    look_.tones = switches.ground_tones;
    const f32 ms = milliseconds_of([this] {
        relief_tiles_ = globe::load_relief_tiles();
        relief_heights_ = globe::load_relief_heights();
    });
    log::info("qorv::globe", "нормал-тайлы бампа загружены: {} × {}² за {} мс", relief_tiles_.desc.depth,
              globe::TILE_TEXELS, u32(ms));
}

void GlobeRenderer::take_colours() { colour_map_ = globe::make_colour_map("mars", coming_colours_.get()); }

// All shaders of a level are asked for when it is chosen, so that no zoom waits for one.
void GlobeRenderer::choose_level(u8 bump_detail) {
    look_.level = min<u8>(forced_level_.value_or(bump_detail), 2);
    const std::pair chosen{look_.level, pack_maps.needs_shader};
    if (std::exchange(made_for_, chosen) != chosen)
        for (const u8 place : {FAR_ABOVE, CLOSE_ABOVE, ON_GROUND})
            pipelines_[place] =
                gpu::make_pipeline({.shader = "scene/globe/globe.glsl",
                                    .defines = ground_variant(look_.level, place, baked_relief_, chosen.second),
                                    .vertex = {3, 3, 1}});
}

void GlobeRenderer::map_slopes(const Terrain& terrain) {
    if (mapped_levels_.lock() == terrain.levels) return;
    slope_map_ = globe::make_slope_map(terrain.grid());
    mapped_levels_ = terrain.levels;
}

void GlobeRenderer::prepare(u8 bump_detail, const Terrain* ground) {
    choose_level(bump_detail);
    if (ground) map_slopes(*ground);
    if (coming_colours_.valid() && coming_colours_.wait_for(std::chrono::seconds(0)) == std::future_status::ready)
        take_colours();
}

void GlobeRenderer::reseed_noise(u64 seed) {
    look_.seed = seed;
    coming_noise_ = std::async(std::launch::async, [seed] {
        std::vector<u8> texels;
        const f32 ms = milliseconds_of([&] { texels = globe::bake_noise(seed); });
        // fmt::print would throw when nobody reads it any more.
        std::puts(fmt::format("[globe] шумовой LUT {0}×{0} перепечён по сиду {1}: {2} мс, мировой тайл {3} м",
                              globe::TILE_TEXELS, seed, u32(ms), globe::PATCH_TILE_M)
                      .c_str());
        return texels;
    });
}

void GlobeRenderer::update(const Frame& frame) {
    if (coming_colours_.valid()) take_colours();
    if (coming_noise_.valid()) noise_lut_ = globe::make_noise_lut(coming_noise_.get());
    CapView wanted = globe::cap_view(frame.camera, frame.viewport.x / frame.viewport.y);
    if (forced_altitude_m_) wanted.altitude_m = max(*forced_altitude_m_, 0.0);
    if (cap_.update(frame.snapshot.terrain, wanted)) {
        map_slopes(frame.terrain);
        look_.grid_turn = frame.terrain.lon_offset;
        look_.grid_texel_m = frame.terrain.metres_per_texel;
    }
    choose_level(frame.options.bump_detail);
    const u32 colour_rows = colours().desc.height;
    look_.slope_level = std::log2(f32(slope_map_.desc.height) / f32(colour_rows));
    gpu::write_block(pack_block_,
                     pack_maps.block(frame.view.eye, look_.tones ? frame.camera.altitude_m : INF, colour_rows));
    look_.detail = look_.level == 0 ? 1 : f32(1 - smoothstep(600'000.0, 1'200'000.0, frame.camera.altitude_m));
    gpu::write_block(block_, globe::ground_block(frame.view.eye, cap_.mesh->origin, look_));
    seen_from_ = frame.camera.altitude_m >= CLOSE_BELOW_M ? FAR_ABOVE : frame.camera.pose ? ON_GROUND : CLOSE_ABOVE;
}

void GlobeRenderer::bind_ground(gpu::Pass& pass) const {
    gpu::bind(pass, 3, block_);
    gpu::bind(pass, 4, pack_block_);
    gpu::bind(pass, 1, colours(), map_sampler_);
    gpu::bind(pass, 2, slope_map_, map_sampler_);
    gpu::bind(pass, 3, relief_tiles_, tile_sampler_);
    gpu::bind(pass, 4, noise_lut_, tile_sampler_);
    pack_maps.bind(pass);
}

void GlobeRenderer::draw(gpu::Pass& pass) const {
    bind_ground(pass);
    if (seen_from_ == ON_GROUND && look_.level == 0) {
        gpu::bind(pass, 3, relief_tiles_, slant_sampler_);
        gpu::bind(pass, 8, relief_heights_, tile_sampler_);
    }
    gpu::draw(pass, pipelines_[seen_from_], {.vertices = &cap_.vertices, .indices = &cap_.indices});
}

std::optional<f64> GlobeRenderer::visible_surface_height(DVec3 direction) const {
    return cap_.mesh ? globe::surface_height(*cap_.mesh, direction) : std::nullopt;
}

} // namespace vantrel
