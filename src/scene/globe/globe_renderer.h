#pragma once

#include "gpu/pass.h"
#include "scene/globe/cap.h"
#include "scene/globe/ground_block.h"
#include "scene/globe/pack_maps.h"
#include "scene/switches.h"

#include <future>

namespace vantrel {

struct Frame;

// The ground of the whole planet.
class GlobeRenderer {
public:
    explicit GlobeRenderer(const SceneSwitches& switches);

    // In the frames before a world, which spares its first one a wait for the colours, for this level's shaders and for
    // the slopes of the ground that it will probably have.
    void prepare(u8 bump_detail, const Terrain* ground);
    // Gives each world patches and patterns of its own. They are made while the world is.
    void reseed_noise(u64 seed);
    void update(const Frame& frame);
    void draw(gpu::Pass& pass) const;
    // For shaders that include ground.glsl: uniform blocks 3 and 4, and textures 1 to 6.
    void bind_ground(gpu::Pass& pass) const;

    // The ground as it is drawn, in metres above the sphere; none outside the cap.
    std::optional<f64> visible_surface_height(DVec3 direction) const;
    const globe::Cap& cap() const { return cap_; }

    globe::PackMaps pack_maps;

private:
    void choose_level(u8 bump_detail);
    void take_colours();
    void map_slopes(const Terrain& terrain);
    const gpu::Texture& colours() const { return pack_maps.colours() ? *pack_maps.colours() : colour_map_; }

    globe::Cap cap_;
    globe::GroundLook look_;
    std::optional<u8> forced_level_;
    std::optional<f64> forced_altitude_m_;
    std::future<RgbaImage> coming_colours_; // both on their way to the textures below
    std::future<std::vector<u8>> coming_noise_;
    std::weak_ptr<const std::vector<TerrainGrid>> mapped_levels_; // whose slopes are in the map
    gpu::Texture colour_map_, slope_map_, relief_tiles_, relief_heights_, noise_lut_;
    gpu::Sampler map_sampler_ = gpu::make_sampler({.repeat_u = true});
    gpu::Sampler tile_sampler_ = gpu::make_sampler({.repeat_u = true, .repeat_v = true});
    gpu::Buffer block_ = gpu::make_buffer("globe-globals"), pack_block_ = gpu::make_buffer("globe-pack");
    gpu::Sampler slant_sampler_ = gpu::make_sampler({.repeat_u = true, .repeat_v = true, .anisotropy = 8});
    bool baked_relief_;
    std::optional<std::pair<u8, bool>> made_for_; // the level, and whether there is a pack
    std::array<gpu::Pipeline, 3> pipelines_;      // by the place that the ground is seen from
    u8 seen_from_ = 0;
};

} // namespace vantrel
