#pragma once

#include "base/vec.h"
#include "planet/pack/mars_pack.h"
#include "planet/pack/page_cache.h"

namespace vantrel {

class SurfaceClassifier;

// A page of the cube and a place in it, with the texels' centres at whole numbers.
struct TilePos {
    u8 face = 0, lod = 0;
    u32 x = 0, y = 0;
    f64 tx = 0, ty = 0;
};

struct MaskValues {
    f32 slope = 0, mask_g = 0, ice_probability = 0;
    u8 material_id = 0;

    f32 buildability() const { return clamp(1 - 1.5f * slope - 0.4f * mask_g, 0.0f, 1.0f); }
};

struct MapSampleValues {
    f32 height_m = 0, luma = 0;
    MaskValues masks;
};

// Reads a pack by direction, from the finest page at or below the level asked for. A sampler serves one thread: it
// remembers the pages it used last, so that the threads of a bake seldom meet at their common cache.
class LayerSampler {
public:
    LayerSampler(const MarsPack& pack, PageCache& cache) : pack_(pack), cache_(cache) {}

    Result<f32> height_m(DVec3 dir, u8 lod);
    Result<MaskValues> masks(DVec3 dir, u8 lod);
    Result<MapSampleValues> sample(DVec3 dir, u8 lod);

    // For those who take millions and need no reason for a failure. The bytes last until the layer is sampled again.
    std::optional<f32> try_height_m(DVec3 dir, u8 lod);
    const u8* nearest_texel(PackLayer layer, DVec3 dir, u8 lod);

private:
    struct PageRef {
        const u8* bytes = nullptr; // a whole page; null when there is none or it is damaged
        TilePos pos;
    };
    struct Remembered {
        std::optional<MarsTileKey> key;
        bool listed = false;
        SharedPage page;
    };

    PageRef page_for(PackLayer layer, DVec3 dir, u8 lod);
    Result<SharedPage> load(const MarsTileKey& key);
    Error failure_at(PackLayer layer, DVec3 dir, u8 lod);

    const MarsPack& pack_;
    PageCache& cache_;
    Remembered last_[pack_format::LAYERS.size()][pack_format::FINEST_LOD + 1];
};

namespace mars_layers {

// The edge of a face: a quarter of the way round the planet.
inline constexpr f64 FACE_EDGE_M = 5'324'214.149671302;

constexpr f64 texel_m(u8 lod) { return FACE_EDGE_M / f64(u64{pack_format::PAGE_SIDE} << lod); }

// The direction may have any length but 0.
TilePos tile_for_dir(DVec3 dir, u8 lod);

// The greatest step in height across the twelve edges of the cube.
Result<f32> height_seam_max(const MarsPack& pack);

// "type, age"
std::string geology_unit_name(u8 material_id);

// By the finest masks of the pack; neutral where they cannot be read.
std::shared_ptr<const SurfaceClassifier> pack_surface_classifier(std::shared_ptr<const MarsPack> pack);

} // namespace mars_layers
} // namespace vantrel
