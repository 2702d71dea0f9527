#include "pack_writer.h"

#include "base/files.h"

#include <fmt/core.h>
#include <zlib.h>
#include <zstd.h>

namespace vantrel::gen {
namespace {

using namespace pack_format;

template <class... Values>
void append(std::vector<u8>& bytes, Values... values) {
    const auto one = [&](auto value) {
        for (usize i = 0; i < sizeof value; ++i) bytes.push_back(u8(u64(value) >> 8 * i));
    };
    (one(values), ...);
}

std::vector<u8> header(std::string_view magic, usize last_word) {
    std::vector<u8> bytes(magic.begin(), magic.end());
    append(bytes, u32{0}, u32(last_word));
    return bytes;
}

} // namespace

StoredPage store_page(const MarsTileKey& key, std::vector<u8> texels, PageCodec codec) {
    const u32 raw_len = u32(texels.size()), crc = u32(crc32(0, texels.data(), raw_len));
    if (codec == PageCodec::Zstd) {
        std::vector<u8> packed(ZSTD_compressBound(raw_len));
        const usize size = ZSTD_compress(packed.data(), packed.size(), texels.data(), raw_len, 1);
        if (ZSTD_isError(size)) fatal(ZSTD_getErrorName(size));
        texels.assign(packed.data(), packed.data() + size);
    }
    return {key, {0, u32(texels.size()), raw_len, crc, codec}, std::move(texels)};
}

Status write_pack(const std::filesystem::path& folder, const std::string& stem, std::span<const StoredPage> pages,
                  std::string_view manifest) {
    std::vector<u8> index = header(INDEX_MAGIC, pages.size());
    std::vector<std::vector<u8>> paks;
    for (usize layer = 0; layer < LAYERS.size(); ++layer) paks.push_back(header(PAK_MAGIC, layer));
    for (const auto& [key, entry, bytes] : pages) {
        std::vector<u8>& pak = paks[usize(key.layer) % paks.size()];
        append(index, key.face, key.layer, key.lod, entry.codec, key.x, key.y, u64{pak.size()}, entry.stored_len,
               entry.raw_len, entry.crc32, u64{0});
        pak.insert(pak.end(), bytes.begin(), bytes.end());
    }

    const auto file = [&](std::string_view ending) {
        return folder / files::path_from_utf8(stem + std::string(ending));
    };
    Status status = files::make_folder(folder);
    for (usize layer = 0; status && layer < LAYERS.size(); ++layer)
        status = files::write(file(fmt::format("_{}.pak", LAYERS[layer].file_part)), paks[layer]);
    if (status) status = files::write(file(".index"), index);
    return status ? files::write_text(file(MANIFEST_SUFFIX), manifest) : status;
}

} // namespace vantrel::gen
