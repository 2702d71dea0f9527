#pragma once

#include "base/files.h"
#include "pack_writer.h"
#include "planet/pack/layer_sampler.h"
#include "support/paths.h"

namespace vantrel::test {

using gen::StoredPage;
using Pages = std::vector<StoredPage>;
using enum PackLayer;

// A page of one texel, over and over.
inline std::vector<u8> plain(const std::vector<u8>& texel) {
    std::vector<u8> page(texel.size() * 512 * 512);
    for (usize i = 0; i < page.size(); ++i) page[i] = texel[i % texel.size()];
    return page;
}

inline void add_cube(Pages& pages, PackLayer layer, const std::vector<u8>& texel) {
    StoredPage page = gen::store_page({0, layer}, plain(texel));
    for (; page.key.face < 6; ++page.key.face) pages.push_back(page);
}

// A pack named "p" in a folder of its own.
struct HandMade : TempDir {
    explicit HandMade(const Pages& pages, std::string_view manifest = gen::USUAL_MANIFEST) {
        if (!gen::write_pack(path, "p", pages, manifest)) fatal("the pack cannot be written");
    }

    std::shared_ptr<const MarsPack> open() const { return *MarsPack::open(path); }
};

// What `gen --pack` has made of the built-in maps.
inline std::shared_ptr<const MarsPack> own_pack() {
    return *MarsPack::open(files::path_from_utf8(TEST_PACK), /*verify_crc=*/true);
}

template <class T>
std::string failure_of(const Result<T>& result) {
    return result ? "no failure" : to_string(result.error());
}

} // namespace vantrel::test

#define EXPECT_HOLDS(text, piece) EXPECT_PRED_FORMAT2(testing::IsSubstring, piece, text)
