#pragma once

#include "base/result.h"
#include "base/types.h"

#include <span>
#include <vector>

// The container, little-endian: "VNLASST1", u32 version 1, u32 count; for each entry a u16 name length, the name,
// u64 offset from the start and u64 size; then the data.
namespace vantrel {

// Borrows its name and bytes.
struct AssetEntry {
    std::string_view name;
    std::span<const u8> bytes;
};

struct AssetIndex {
    std::vector<AssetEntry> entries;

    // One entry that breaks a rule fails the whole container.
    static Result<AssetIndex> parse(std::span<const u8> container);

    std::optional<std::span<const u8>> find(std::string_view name) const;
    std::vector<u8> to_container() const;
};

// The container that the build linked into this program.
std::span<const u8> embedded_container();

} // namespace vantrel
