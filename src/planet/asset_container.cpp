#include "planet/asset_container.h"

#include "base/text.h"

#include <fmt/core.h>

namespace vantrel {
namespace {

constexpr std::string_view MAGIC = "VNLASST1";
constexpr u64 VERSION = 1;
constexpr usize HEADER_BYTES = 16;
constexpr usize ENTRY_BYTES = 18; // without the name

// Takes from the front of `rest`, which the caller has made sure is long enough.
std::string_view take_text(std::span<const u8>& rest, usize size) {
    const std::string_view text(reinterpret_cast<const char*>(rest.data()), size);
    rest = rest.subspan(size);
    return text;
}

u64 take_number(std::span<const u8>& rest, usize size) {
    u64 value = 0;
    for (usize i = 0; i < size; ++i) value |= u64{rest[i]} << 8 * i;
    rest = rest.subspan(size);
    return value;
}

void put_number(std::vector<u8>& out, u64 value, usize size) {
    for (usize i = 0; i < size; ++i) out.push_back(static_cast<u8>(value >> 8 * i));
}

Error damaged(std::string why) { return {"the asset container is damaged", std::move(why)}; }

} // namespace

Result<AssetIndex> AssetIndex::parse(std::span<const u8> container) {
    std::span<const u8> rest = container;
    if (rest.size() < HEADER_BYTES || take_text(rest, MAGIC.size()) != MAGIC) return damaged("its header is missing");
    if (const u64 version = take_number(rest, 4); version != VERSION)
        return damaged(fmt::format("version {} is unknown", version));

    AssetIndex index;
    for (u64 left = take_number(rest, 4); left > 0; --left) {
        if (rest.size() < ENTRY_BYTES) return damaged("its table is cut off");
        const usize name_size = take_number(rest, 2);
        if (rest.size() < name_size + 16) return damaged("its table is cut off");
        const std::string_view name = take_text(rest, name_size);
        if (!text::is_utf8(name)) return damaged("a name is not UTF-8");
        const u64 offset = take_number(rest, 8);
        const u64 size = take_number(rest, 8);
        if (offset > container.size() || size > container.size() - offset)
            return damaged(fmt::format("'{}' runs past its end", name));
        index.entries.push_back({name, container.subspan(offset, size)});
    }
    return index;
}

std::optional<std::span<const u8>> AssetIndex::find(std::string_view name) const {
    for (const AssetEntry& entry : entries)
        if (entry.name == name) return entry.bytes;
    return std::nullopt;
}

std::vector<u8> AssetIndex::to_container() const {
    u64 offset = HEADER_BYTES;
    for (const AssetEntry& entry : entries) offset += ENTRY_BYTES + entry.name.size();

    std::vector<u8> out(MAGIC.begin(), MAGIC.end());
    put_number(out, VERSION, 4);
    put_number(out, entries.size(), 4);
    for (const AssetEntry& entry : entries) {
        put_number(out, entry.name.size(), 2);
        out.insert(out.end(), entry.name.begin(), entry.name.end());
        put_number(out, offset, 8);
        put_number(out, entry.bytes.size(), 8);
        offset += entry.bytes.size();
    }
    for (const AssetEntry& entry : entries) out.insert(out.end(), entry.bytes.begin(), entry.bytes.end());
    return out;
}

} // namespace vantrel
