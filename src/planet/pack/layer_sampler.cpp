#include "planet/pack/layer_sampler.h"

#include "planet/deposit.h"

#include <fmt/core.h>

namespace vantrel {
namespace {

using namespace pack_format;

constexpr usize LAST_TEXEL = PAGE_SIDE - 1;

// Column and row from -1 to 1.
struct FacePoint {
    u8 face = 0;
    f64 s = 0, t = 0;
};

FacePoint on_cube(DVec3 d) {
    const f64 x = std::abs(d.x), y = std::abs(d.y), z = std::abs(d.z);
    if (x >= y && x >= z) return d.x > 0 ? FacePoint{0, -d.z / x, -d.y / x} : FacePoint{1, d.z / x, -d.y / x};
    if (y >= z) return d.y > 0 ? FacePoint{2, d.x / y, d.z / y} : FacePoint{3, d.x / y, -d.z / y};
    return d.z > 0 ? FacePoint{4, d.x / z, -d.y / z} : FacePoint{5, -d.x / z, -d.y / z};
}

TilePos tile_at(const FacePoint& point, u8 lod) {
    const f64 texels = PAGE_SIDE << lod;
    // Not clamp: these two also make a number of a NaN.
    const auto texel = [&](f64 along) { return min(max(texels * (along + 1) / 2 - 0.5, 0.0), texels - 1); };
    const f64 column = texel(point.s), row = texel(point.t);
    const u32 x = u32(column) / PAGE_SIDE, y = u32(row) / PAGE_SIDE;
    return {point.face, lod, x, y, column - x * PAGE_SIDE, row - y * PAGE_SIDE};
}

MarsTileKey key_of(PackLayer layer, const TilePos& pos) { return {pos.face, layer, pos.lod, pos.x, pos.y}; }

MaskValues masks_of(const u8* texel) {
    return {f32(texel[0]) / 255, f32(texel[1]) / 255, f32(texel[3]) / 255, texel[2]};
}

class PackClassifier final : public SurfaceClassifier {
public:
    explicit PackClassifier(std::shared_ptr<const MarsPack> pack) : pack_(std::move(pack)) {}

    SurfaceClass classify(DVec3 dir) const override {
        const std::lock_guard lock(mutex_);
        const u8* texel = sampler_.nearest_texel(PackLayer::Masks, dir, FINEST_LOD);
        if (!texel) return {};
        const MaskValues masks = masks_of(texel);
        return {masks.buildability(), masks.ice_probability, masks.material_id};
    }

private:
    std::shared_ptr<const MarsPack> pack_;
    PageCache cache_{16 * MIB};
    mutable std::mutex mutex_;
    mutable LayerSampler sampler_{*pack_, cache_};
};

} // namespace

Result<SharedPage> LayerSampler::load(const MarsTileKey& key) {
    if (SharedPage page = cache_.get(key)) return page;
    auto bytes = pack_.read_page(key);
    if (!bytes) return bytes.error();
    if (bytes->size() == page_bytes(key.layer)) return cache_.insert(key, std::move(*bytes));
    return Error{
        fmt::format("страница {}: длина {} ≠ ожидаемой {}", to_string(key), bytes->size(), page_bytes(key.layer))};
}

LayerSampler::PageRef LayerSampler::page_for(PackLayer layer, DVec3 dir, u8 lod) {
    const FacePoint point = on_cube(dir);
    for (u8 level = min(lod, pack_.max_lod(layer));; --level) {
        const TilePos pos = tile_at(point, level);
        const MarsTileKey key = key_of(layer, pos);
        Remembered& last = last_[usize(layer)][level];
        if (last.key != key) {
            last = {key, pack_.index_entry(key) != nullptr};
            if (last.listed)
                if (const auto page = load(key)) last.page = *page;
        }
        if (last.listed || level == 0) return {last.page ? last.page->data() : nullptr, pos};
    }
}

Error LayerSampler::failure_at(PackLayer layer, DVec3 dir, u8 lod) {
    const MarsTileKey key = key_of(layer, page_for(layer, dir, lod).pos);
    if (pack_.index_entry(key)) return load(key).error();
    return {fmt::format("в паке нет даже корневой страницы слоя {} ({})", LAYERS[usize(layer)].name, to_string(key))};
}

const u8* LayerSampler::nearest_texel(PackLayer layer, DVec3 dir, u8 lod) {
    const auto [bytes, pos] = page_for(layer, dir, lod);
    if (!bytes) return nullptr;
    const usize column = min<usize>(u32(pos.tx + 0.5), LAST_TEXEL), row = min<usize>(u32(pos.ty + 0.5), LAST_TEXEL);
    return bytes + (row * PAGE_SIDE + column) * LAYERS[usize(layer)].texel_bytes;
}

std::optional<f32> LayerSampler::try_height_m(DVec3 dir, u8 lod) {
    const PageRef page = page_for(PackLayer::Height, dir, lod);
    if (!page.bytes) return std::nullopt;
    const auto at = [&](usize row, usize column) {
        const u8* texel = page.bytes + 2 * (row * PAGE_SIDE + column);
        return f32(texel[0] | texel[1] << 8) / 65535;
    };
    const usize c0 = u32(page.pos.tx), r0 = u32(page.pos.ty);
    const usize c1 = min(c0 + 1, LAST_TEXEL), r1 = min(r0 + 1, LAST_TEXEL);
    const f32 fx = f32(page.pos.tx - f64(c0)), fy = f32(page.pos.ty - f64(r0));
    const f32 share = at(r1, c1) * fx * fy + at(r1, c0) * (1 - fx) * fy + at(r0, c1) * fx * (1 - fy) +
                      at(r0, c0) * (1 - fx) * (1 - fy);
    return pack_.min_m + (pack_.max_m - pack_.min_m) * share;
}

Result<f32> LayerSampler::height_m(DVec3 dir, u8 lod) {
    if (const auto metres = try_height_m(dir, lod)) return *metres;
    return failure_at(PackLayer::Height, dir, lod);
}

Result<MaskValues> LayerSampler::masks(DVec3 dir, u8 lod) {
    if (const u8* texel = nearest_texel(PackLayer::Masks, dir, lod)) return masks_of(texel);
    return failure_at(PackLayer::Masks, dir, lod);
}

Result<MapSampleValues> LayerSampler::sample(DVec3 dir, u8 lod) {
    const auto metres = height_m(dir, lod);
    if (!metres) return metres.error();
    const u8* luma = nearest_texel(PackLayer::Luma, dir, lod);
    if (!luma) return failure_at(PackLayer::Luma, dir, lod);
    const auto surface = masks(dir, lod);
    if (!surface) return surface.error();
    return MapSampleValues{*metres, f32(*luma) / 255, *surface};
}

namespace mars_layers {

TilePos tile_for_dir(DVec3 dir, u8 lod) { return tile_at(on_cube(dir), lod); }

Result<f32> height_seam_max(const MarsPack& pack) {
    constexpr DVec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};
    constexpr DVec3 AXES[][3] = {{X, Y, Z}, {X, Z, Y}, {Y, Z, X}};
    constexpr DVec2 SIGNS[] = {{-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
    constexpr int PROBES = 32;

    PageCache cache(32 * MIB);
    LayerSampler sampler(pack, cache);
    const u8 lod = pack.max_lod(PackLayer::Height);
    const f64 half_texel = PI / 2 / (PAGE_SIDE << lod) * 0.5;
    f32 greatest = 0;
    for (const auto& [first, second, along] : AXES)
        for (const DVec2 sign : SIGNS)
            for (int k = 0; k < PROBES; ++k) {
                const DVec3 edge =
                    normalize(sign.x * first + sign.y * second + (-0.94 + 1.88 * k / (PROBES - 1)) * along);
                const auto here = sampler.height_m(normalize(edge + half_texel * sign.x * first), lod);
                if (!here) return here;
                const auto there = sampler.height_m(normalize(edge + half_texel * sign.y * second), lod);
                if (!there) return there;
                greatest = max(greatest, std::abs(*here - *there));
            }
    return greatest;
}

std::string geology_unit_name(u8 material_id) {
    constexpr const char* TYPES[] = {"ударный",    "вулканический", "нагорье",  "низменность",
                                     "переходный", "полярный",      "покровный"};
    constexpr const char* AGES[] = {"нойский", "гесперийский", "амазонийский"};
    if (material_id < 1 || material_id > std::size(TYPES) * std::size(AGES)) return "нет данных";
    return fmt::format("{}, {}", TYPES[(material_id - 1) / 3], AGES[(material_id - 1) % 3]);
}

std::shared_ptr<const SurfaceClassifier> pack_surface_classifier(std::shared_ptr<const MarsPack> pack) {
    return std::make_shared<PackClassifier>(std::move(pack));
}

} // namespace mars_layers
} // namespace vantrel
