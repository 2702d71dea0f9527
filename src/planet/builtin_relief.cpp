#include "planet/builtin_relief.h"

#include "planet/elevation_code.h"
#include "planet/terrain_build.h"
#include "planet/texture.h"

#include <algorithm>

namespace vantrel::terrain {
namespace {

template <class Decoded>
Result<Decoded> load_image(const char* name, Result<Decoded> (*decode)(std::span<const u8>)) {
    const auto bytes = texture::load_asset(name);
    if (!bytes) return bytes.error();
    auto image = decode(*bytes);
    if (!image) return with_context(name, image.error());
    return image;
}

} // namespace

Result<TerrainGrid> load_elevation() {
    const auto image = load_image("mars_dem.png", image::decode_grey16);
    if (!image) return image.error();
    TerrainGrid grid{std::vector<f32>(image->samples.size()), image->width, image->height};
    std::ranges::transform(image->samples, grid.heights.begin(), [](u16 s) { return elevation_code::metres_of(s); });
    return grid;
}

Result<Terrain> build_builtin_relief(const WorldParams& params) {
    auto elevation = load_elevation();
    if (elevation) return from_grid(params.focus, std::move(*elevation), params.seed, params.shaping);
    if (const auto ramp = load_image("mars_mola.png", image::decode_rgb))
        return from_color_relief(params.focus, *ramp, params.seed, params.shaping);
    return with_context("no relief image can be read", elevation.error());
}

Result<std::shared_ptr<const Terrain>> builtin_relief(const WorldParams& params) {
    auto built = build_builtin_relief(params);
    if (!built) return built.error();
    return std::make_shared<const Terrain>(std::move(*built));
}

} // namespace vantrel::terrain
