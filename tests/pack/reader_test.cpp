#include "base/random.h"
#include "packs.h"

#include <gtest/gtest.h>

namespace vantrel::test {
namespace {

namespace fs = std::filesystem;

Pages few_pages() {
    return {gen::store_page({4, Height}, plain({0x34, 0x12})),
            gen::store_page({4, Height, 1, 1, 0}, plain({9, 9})),
            gen::store_page({4, Masks}, plain({1, 2, 3, 4})),
            gen::store_page({4, Color}, plain({5, 6, 7})),
            gen::store_page({4, Luma}, plain({128}), PageCodec::Stored),
            gen::store_page({0, Micro}, {1, 2, 3})};
}

TEST(PackReader, ReadsBytesThatWereLaidOutByHand) {
    const HandMade folder({});
    const std::string index("VMPKIDX1....\1\0\0\0"
                            "\5\1\3\0"
                            "\6\0\0\0"
                            "\7\0\0\0"
                            "\22\0\0\0\0\0\0\0"
                            "\11\0\0\0"
                            "\11\0\0\0"
                            "\x26\x39\xf4\xcb"
                            "........",
                            56);
    ASSERT_TRUE(files::write_text(folder.path / "p.index", index));
    ASSERT_TRUE(files::write_text(folder.path / "p_luma.pak", "VMPK1PAK....\1...--123456789--"));
    ASSERT_TRUE(files::write_text(folder.path / "z.manifest.json", "comes later by name"));
    const auto pack = *MarsPack::open(folder.path, true);
    const auto page = pack->read_page({5, Luma, 3, 6, 7});
    ASSERT_TRUE(page) << failure_of(page);
    EXPECT_EQ(std::string(page->begin(), page->end()), "123456789");
    EXPECT_EQ(pack->max_lod(Luma), 3);
    EXPECT_EQ(failure_of(pack->read_page({2, Height})),
              "страницы MarsTileKey { face: 2, layer: 2, lod: 0, x: 0, y: 0 } нет в индексе");
}

TEST(PackReader, TellsWhichFileIsMissingOrCut) {
    constexpr int MISSING = -1;
    struct Case {
        std::string file;
        int size;
        const char* message;
    };
    std::vector<Case> cases = {{"p.manifest.json", MISSING, "нет *.manifest.json — это не папка MarsPack"},
                               {"p.manifest.json", 20, "битый JSON манифеста"},
                               {"p.index", MISSING, "нет индекса"},
                               {"p.index", 15, "битый заголовок индекса"},
                               {"p.index", 100, "(6 записей не помещаются)"}};
    for (const char* layer : {"p_color.pak", "p_luma.pak", "p_height.pak", "p_masks.pak", "p_micro.pak"})
        cases.insert(cases.end(), {{layer, MISSING, "нет файла слоя"}, {layer, 15, "пустой pak"}});
    const HandMade whole(few_pages());
    for (const auto& [file, size, message] : cases) {
        const TempDir folder;
        for (const auto& file : fs::directory_iterator(whole.path))
            fs::copy_file(file, folder.path / file.path().filename());
        size == MISSING ? void(fs::remove(folder.path / file)) : fs::resize_file(folder.path / file, size);
        EXPECT_HOLDS(failure_of(MarsPack::open(folder.path)), message) << file;
    }
    EXPECT_HOLDS(failure_of(MarsPack::open(whole.path / "nowhere")), "папка пака не читается");
    fs::remove(whole.path / "p_masks.pak");
    fs::copy(whole.path / "p_luma.pak", whole.path / "p_masks.pak");
    EXPECT_HOLDS(failure_of(MarsPack::open(whole.path)), "битый заголовок пака");
}

TEST(PackReader, RefusesAManifestThatItCannotFollow) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"pack_version": 1.0, "page_size": 512})", "версия пака 0 ≠ поддерживаемой 1"},
        {"[1]", "версия пака 0"},
        {R"({"pack_version": 1, "page_size": 1024})", "page_size пака 1024 ≠ 512"},
        {R"({"pack_version": 1, "page_size": 512, "height_quantization": {"max_m": 1e39}})", "max_m пака"},
        {R"({"pack_version": 1, "page_size": 512, "height_quantization": {"min_m": -100001}})", "min_m пака"},
        {R"({"pack_version": 1, "page_size": 512, "height_quantization": 7})", "no failure"}};
    for (const auto& [manifest, message] : cases)
        EXPECT_HOLDS(failure_of(MarsPack::open(HandMade({}, manifest).path)), message);
}

TEST(PackReader, ADamagedPageIsAnErrorForItAlone) {
    const std::pair<void (*)(StoredPage&), const char*> cases[] = {
        {[](StoredPage& p) { p.entry.stored_len = UINT32_MAX; }, "чтение страницы MarsTileKey { face: 4, layer: 2"},
        {[](StoredPage& p) { p.entry.raw_len = UINT32_MAX; }, "больше 2 МиБ"},
        {[](StoredPage& p) { p.entry.raw_len = 100; }, "zstd страницы"},
        {[](StoredPage& p) { ++p.entry.raw_len; }, "длина 524288 ≠ ожидаемой 524289"},
        {[](StoredPage& p) { p.entry.codec = PageCodec(7); }, "неизвестный кодек 7"},
        {[](StoredPage& p) {
             p = gen::store_page(p.key, {1, 2});
         },
         "длина 2 ≠ ожидаемой 524288"},
        {[](StoredPage& p) { p.key.face = 3; }, "в паке нет даже корневой страницы слоя Height"},
        {[](StoredPage& p) { ++p.entry.crc32; }, "no failure"}};
    const Pages whole = few_pages();
    for (const auto& [damage, message] : cases) {
        Pages pages = whole;
        damage(pages[0]);
        const HandMade folder(pages);
        const auto pack = folder.open();
        PageCache cache(MIB);
        LayerSampler sampler(*pack, cache);
        EXPECT_HOLDS(failure_of(sampler.height_m({0, 0, 1}, 0)), message);
        EXPECT_TRUE(sampler.height_m({0.5, 0.5, 1}, 1));
        EXPECT_FALSE((*MarsPack::open(folder.path, true))->read_page({4, Height}) && pages[0].entry.raw_len != 2);
    }
}

TEST(PackReader, TheLaterRecordHoldsAndImpossibleOnesDoNotCount) {
    const HandMade folder({gen::store_page({0, Color}, {1}), gen::store_page({0, Color}, {2}),
                           gen::store_page({6, Color, 4}, {}), gen::store_page({0, Color, 23}, {}),
                           gen::store_page({0, PackLayer(5), 4}, {})});
    EXPECT_EQ(folder.open()->max_lod(Color), 0);
    EXPECT_EQ(*folder.open()->read_page({0, Color}), std::vector<u8>{2});
}

TEST(PageCache, LetsTheLeastRecentlyUsedGo) {
    PageCache cache(30);
    const SharedPage held = cache.insert({1}, std::vector<u8>(10, 7));
    for (const u8 face : {0, 0, 2}) cache.insert({face}, std::vector<u8>(10));
    EXPECT_TRUE(cache.get({1})) << "a page that is replaced counts once";
    cache.insert({3}, std::vector<u8>(10));
    EXPECT_FALSE(cache.get({0}));
    EXPECT_TRUE(cache.get({1}));
    cache.insert({4}, std::vector<u8>(99));
    EXPECT_TRUE(cache.get({4}));
    EXPECT_FALSE(cache.get({1}));
    EXPECT_EQ(held->back(), 7);
}

void overwrite(const fs::path& path, std::span<const u8> bytes) {
    std::ofstream(path, std::ios::binary | std::ios::in)
        .write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
}

// Meant for the sanitizers. --gtest_repeat and --gtest_random_seed give other changes.
TEST(PackReader, SurvivesRandomChanges) {
    static Pcg rng = world_rng(GTEST_FLAG_GET(random_seed));
    static const Pages pages = few_pages();
    const auto below = [](usize count) { return next_u32(rng) % count; };
    const HandMade folder(pages);
    usize sampled = 0;
    for (int round = 0; round < 500; ++round) {
        // Each round is aimed at one page: its record, its file, or what all pages need.
        const usize aim = below(pages.size());
        const MarsTileKey key = pages[aim].key;
        const std::string pak = "p_" + std::string(pack_format::LAYERS[usize(key.layer)].file_part) + ".pak";
        const std::tuple<std::string, usize, usize> stretches[] = {
            {"p.index", 16 + 40 * aim, 32}, {"p.index", 0, 256}, {pak, 0, 120}, {"p.manifest.json", 0, 100}};
        const auto& [name, first, length] = stretches[below(5) % 4];
        const std::vector<u8> before = *files::read(folder.path / name, first + length);
        std::vector<u8> changed = before;
        for (usize left = 1 + below(3); left > 0; --left) {
            const u8 values[] = {0, 1, 22, 255, 'e', '9', u8(below(256)), u8(below(256))};
            changed[first + below(changed.size() - first)] = values[below(std::size(values))];
        }
        overwrite(folder.path / name, changed);
        if (const auto pack = MarsPack::open(folder.path)) {
            PageCache cache(MIB);
            LayerSampler sampler(**pack, cache);
            const DVec3 dir{next_fraction(rng) * 2.2 - 1.1, next_fraction(rng) * 2.2 - 1.1, round % 50 ? 1.0 : NAN};
            const u8 lod = u8(below(256));
            if (key.layer == Height) {
                const auto metres = sampler.height_m(dir, lod);
                ASSERT_TRUE(!metres || std::abs(*metres) <= 100'001) << round;
            } else if (key.layer == Micro) {
                const auto page = (*pack)->read_page(key);
                ASSERT_TRUE(!page || page->size() <= 2 * MIB) << round;
            } else if (const u8* texel = sampler.nearest_texel(key.layer, dir, lod)) {
                sampled += texel[pack_format::LAYERS[usize(key.layer)].texel_bytes - 1] != 0;
            }
        }
        overwrite(folder.path / name, before);
    }
    EXPECT_GT(sampled, 10u);
}

} // namespace
} // namespace vantrel::test
