#pragma once

#include "base/result.h"
#include "planet/pack/pack_format.h"

#include <filesystem>
#include <span>
#include <vector>

namespace vantrel::gen {

// A page as it goes into the files. A test may change any of it first; only the offset is filled in later.
struct StoredPage {
    MarsTileKey key;
    PackIndexEntry entry;
    std::vector<u8> bytes;
};

StoredPage store_page(const MarsTileKey& key, std::vector<u8> texels, PageCodec codec = PageCodec::Zstd);

inline constexpr std::string_view USUAL_MANIFEST =
    R"({"pack_version": 1, "page_size": 512, "height_quantization": {"min_m": -11000, "max_m": 22000}})";

Status write_pack(const std::filesystem::path& folder, const std::string& stem, std::span<const StoredPage> pages,
                  std::string_view manifest = USUAL_MANIFEST);

} // namespace vantrel::gen
