#include "scene/globe/globe_renderer.h"

#include "base/log.h"
#include "scene/frame.h"
#include "scene/globe/planet_maps.h"
#include "scene/globe/relief_tiles.h"
#include "scene/timed.h"

namespace vantrel {

GlobeRenderer::GlobeRenderer(const SceneSwitches& switches)
    : forced_level_(switches.bump_detail), forced_altitude_m_(switches.cap_altitude_m),
      colour_map_(globe::load_colour_map()),
      pipeline_(gpu::make_pipeline({.shader = "scene/globe/globe.glsl",
                                    .defines = switches.baked_relief ? "" : "#define UNBAKED",
                                    .vertex = {3, 3, 1}})) {
    look_.relief = switches.ground_relief;
    look_.tones = switches.ground_tones;
    const f32 ms = milliseconds_of([this] { relief_tiles_ = globe::bake_relief_tiles(); });
    log::info("qorv::globe", "нормал-тайлы бампа запечены: {} × {}² за {} мс", relief_tiles_.desc.depth,
              globe::TILE_TEXELS, u32(ms));
    noise_lut_ = globe::bake_noise_lut(0);
}

void GlobeRenderer::reseed_noise(u64 seed) {
    look_.seed = seed;
    const f32 ms = milliseconds_of([&] { noise_lut_ = globe::bake_noise_lut(seed); });
    fmt::print("[globe] шумовой LUT {0}×{0} перепечён по сиду {1}: {2} мс, мировой тайл {3} м\n", globe::TILE_TEXELS,
               seed, u32(ms), globe::PATCH_TILE_M);
}

void GlobeRenderer::update(const Frame& frame) {
    CapView wanted = globe::cap_view(frame.camera, frame.viewport.x / frame.viewport.y);
    if (forced_altitude_m_) wanted.altitude_m = max(*forced_altitude_m_, 0.0);
    if (cap_.update(frame.snapshot.terrain, wanted)) {
        slope_map_ = globe::make_slope_map(frame.terrain);
        look_.grid_turn = frame.terrain.lon_offset;
        look_.grid_texel_m = frame.terrain.metres_per_texel;
    }
    look_.level = min<u8>(forced_level_.value_or(frame.options.bump_detail), 2);
    const u32 colour_rows = colours().desc.height;
    look_.slope_level = std::log2(f32(slope_map_.desc.height) / f32(colour_rows));
    gpu::write_block(block_, globe::ground_block(frame.view.eye, cap_.mesh->origin, look_));
    gpu::write_block(pack_block_,
                     pack_maps.block(frame.view.eye, look_.tones ? frame.camera.altitude_m : INF, colour_rows));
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
    gpu::draw(pass, pipeline_, {.vertices = &cap_.vertices, .indices = &cap_.indices});
}

std::optional<f64> GlobeRenderer::visible_surface_height(DVec3 direction) const {
    return cap_.mesh ? globe::surface_height(*cap_.mesh, direction) : std::nullopt;
}

} // namespace vantrel
