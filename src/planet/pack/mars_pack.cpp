#include "planet/pack/mars_pack.h"

#include "base/files.h"
#include "base/scalar.h"
#include "base/text.h"

#include <cstring>
#include <fmt/core.h>
#include <nlohmann/json.hpp>
#include <zlib.h>
#include <zstd.h>

namespace vantrel {
namespace {

namespace fs = std::filesystem;
using namespace pack_format;
using Json = nlohmann::json;

constexpr usize LONGEST_MANIFEST = 16 << 20;
constexpr u32 LONGEST_PAGE = 2 << 20;
constexpr f64 HEIGHT_LIMIT_M = 100'000;

template <class T>
T number_at(std::span<const u8> bytes, usize offset) {
    T value = 0;
    std::memcpy(&value, &bytes[offset], sizeof value);
    return value;
}

bool has_header(std::span<const u8> bytes, std::string_view magic) {
    return bytes.size() >= HEADER_BYTES && std::memcmp(bytes.data(), magic.data(), magic.size()) == 0;
}

// Empty for a name that is not valid text.
std::string name_of(const fs::directory_entry& entry) try {
    const std::string name = files::to_utf8(entry.path().filename());
    return text::is_utf8(name) ? name : "";
} catch (const std::system_error&) {
    return "";
}

Result<Json> parse_json(std::span<const u8> bytes) try {
    return Json::parse(bytes.begin(), bytes.end());
} catch (const Json::exception& failure) {
    return Error{failure.what()};
}

u32 whole_number(const Json& object, const char* key) {
    const auto found = object.find(key);
    return found != object.end() && found->is_number_unsigned() ? u32(found->get<u64>()) : 0;
}

Result<std::vector<u8>> decode(std::vector<u8> stored, const MarsTileKey& key, const PackIndexEntry& entry) {
    if (entry.codec == PageCodec::Stored) return stored;
    if (entry.codec != PageCodec::Zstd)
        return Error{fmt::format("неизвестный кодек {} страницы {}", u8(entry.codec), to_string(key))};
    std::vector<u8> page(entry.raw_len);
    const usize size = ZSTD_decompress(page.data(), page.size(), stored.data(), stored.size());
    if (ZSTD_isError(size)) return Error{fmt::format("zstd страницы {}", to_string(key)), ZSTD_getErrorName(size)};
    page.resize(size);
    return page;
}

} // namespace

std::string to_string(const MarsTileKey& key) {
    return fmt::format("MarsTileKey {{ face: {}, layer: {}, lod: {}, x: {}, y: {} }}", key.face, u8(key.layer), key.lod,
                       key.x, key.y);
}

Result<std::string> MarsPack::manifest_in(const fs::path& folder) {
    std::error_code failure;
    fs::directory_iterator entry(folder, failure);
    if (failure)
        return Error{fmt::format("папка пака не читается: {}", files::to_utf8(folder)), files::reason_of(failure)};
    std::string first;
    for (; !failure && entry != fs::directory_iterator(); entry.increment(failure))
        if (const std::string name = name_of(*entry);
            name.ends_with(MANIFEST_SUFFIX) && (first.empty() || name < first))
            first = name;
    if (!first.empty()) return first;
    return Error{fmt::format("в {} нет *.manifest.json — это не папка MarsPack", files::to_utf8(folder))};
}

Result<std::shared_ptr<const MarsPack>> MarsPack::open(const fs::path& folder, bool verify_crc) {
    const auto manifest = manifest_in(folder);
    if (!manifest) return manifest.error();
    const auto pack = std::make_shared<MarsPack>();
    pack->verify_crc_ = verify_crc;
    std::string& stem = pack->stem = *manifest;
    while (stem.ends_with(MANIFEST_SUFFIX)) stem.resize(stem.size() - MANIFEST_SUFFIX.size());

    const auto file = [&](const std::string& name) { return folder / files::path_from_utf8(name); };
    Status status = pack->read_manifest(file(*manifest));
    if (status) status = pack->read_index(file(stem + ".index"));
    for (usize layer = 0; status && layer < LAYERS.size(); ++layer)
        status = pack->open_layer(file(fmt::format("{}_{}.pak", stem, LAYERS[layer].file_part)), layer);
    if (!status) return status.error();
    return std::shared_ptr<const MarsPack>(pack);
}

Status MarsPack::read_manifest(const fs::path& path) {
    const auto bytes = files::read(path, LONGEST_MANIFEST);
    if (!bytes) return bytes.error();
    const std::string name = files::to_utf8(path);
    const auto manifest = parse_json(*bytes);
    if (!manifest) return with_context(fmt::format("битый JSON манифеста {}", name), manifest.error());
    if (const u32 version = whole_number(*manifest, "pack_version"); version != VERSION)
        return Error{fmt::format("версия пака {} ≠ поддерживаемой {} ({})", version, VERSION, name)};
    if (const u32 side = whole_number(*manifest, "page_size"); side != PAGE_SIDE)
        return Error{fmt::format("page_size пака {} ≠ {} (несовместимая сборка)", side, PAGE_SIDE)};

    const auto range = manifest->find("height_quantization");
    if (range == manifest->end()) return Ok{};
    for (const auto& [key, metres] : {std::pair{"min_m", &min_m}, {"max_m", &max_m}}) {
        const auto found = range->find(key);
        if (found == range->end() || !found->is_number()) continue;
        const f64 value = found->get<f64>();
        if (std::abs(value) > HEIGHT_LIMIT_M)
            return Error{fmt::format("{} пака {} вне ±{} м ({})", key, value, HEIGHT_LIMIT_M, name)};
        *metres = f32(value);
    }
    return Ok{};
}

Status MarsPack::read_index(const fs::path& path) {
    const std::string name = files::to_utf8(path);
    auto bytes = files::read(path, HEADER_BYTES);
    if (bytes && !has_header(*bytes, INDEX_MAGIC)) return Error{fmt::format("битый заголовок индекса {}", name)};
    const u32 count = bytes ? number_at<u32>(*bytes, 12) : 0;
    const usize size = HEADER_BYTES + RECORD_BYTES * count;
    if (bytes) bytes = files::read(path, size);
    if (!bytes) return Error{fmt::format("нет индекса {}", name), bytes.error().causes};
    if (bytes->size() < size) return Error{fmt::format("индекс обрезан: {} ({} записей не помещаются)", name, count)};

    for (usize at = HEADER_BYTES; at < size; at += RECORD_BYTES) {
        const auto record = std::span<const u8>(*bytes).subspan(at, RECORD_BYTES);
        const auto word = [&](usize offset) { return number_at<u32>(record, offset); };
        const MarsTileKey key{record[0], PackLayer(record[1]), record[2], word(4), word(8)};
        if (key.face >= FACES || usize(key.layer) >= LAYERS.size() || key.lod > FINEST_LOD) continue;
        index_[key] = {number_at<u64>(record, 12), word(20), word(24), word(28), PageCodec(record[3])};
        max_lod_[usize(key.layer)] = max(max_lod(key.layer), key.lod);
    }
    return Ok{};
}

Status MarsPack::open_layer(const fs::path& path, usize layer) {
    const std::string name = files::to_utf8(path);
    LayerFile& file = layer_files_[layer];
    std::error_code failure;
    file.size = fs::file_size(path, failure);
    if (!failure) file.stream.open(path, std::ios::binary);
    if (!file.stream.is_open())
        return Error{fmt::format("нет файла слоя {}", name), failure ? files::reason_of(failure) : ""};
    u8 header[HEADER_BYTES] = {};
    if (!file.stream.read(reinterpret_cast<char*>(header), HEADER_BYTES))
        return Error{fmt::format("пустой pak {}", name), "файл короче заголовка"};
    if (!has_header(header, PAK_MAGIC) || header[12] != layer)
        return Error{fmt::format("битый заголовок пака {}", name)};
    return Ok{};
}

const PackIndexEntry* MarsPack::index_entry(const MarsTileKey& key) const {
    const auto found = index_.find(key);
    return found == index_.end() ? nullptr : &found->second;
}

Result<std::vector<u8>> MarsPack::read_stored(const MarsTileKey& key, const PackIndexEntry& entry) const {
    const auto failure = [&](const char* cause) {
        return Error{fmt::format("чтение страницы {} @ {}", to_string(key), entry.offset), cause};
    };
    LayerFile& file = layer_files_[usize(key.layer)];
    if (entry.stored_len > saturating_sub(file.size, entry.offset) || entry.offset > file.size)
        return failure("страница выходит за конец файла");
    if (max(entry.stored_len, entry.raw_len) > LONGEST_PAGE) return failure("страница больше 2 МиБ");

    std::vector<u8> stored(entry.stored_len);
    const std::lock_guard lock(file.mutex);
    file.stream.clear();
    file.stream.seekg(std::streamoff(entry.offset));
    if (!file.stream.read(reinterpret_cast<char*>(stored.data()), entry.stored_len)) return failure("файл не читается");
    return stored;
}

Result<std::vector<u8>> MarsPack::read_page(const MarsTileKey& key) const {
    if (main_thread_.load() == std::this_thread::get_id()) ++main_thread_reads_;
    const PackIndexEntry* entry = index_entry(key);
    if (!entry) return Error{fmt::format("страницы {} нет в индексе", to_string(key))};
    auto page = read_stored(key, *entry);
    if (page) page = decode(std::move(*page), key, *entry);
    if (!page) return page;
    if (page->size() != entry->raw_len)
        return Error{fmt::format("страница {}: длина {} ≠ ожидаемой {}", to_string(key), page->size(), entry->raw_len)};
    if (verify_crc_ && crc32(0, page->data(), entry->raw_len) != entry->crc32)
        return Error{fmt::format("страница {}: crc32 не сошёлся (битые данные пака)", to_string(key))};
    return page;
}

void MarsPack::count_main_thread_reads() const {
    main_thread_ = std::this_thread::get_id();
    main_thread_reads_ = 0;
}

} // namespace vantrel
