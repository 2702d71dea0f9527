#include "base/text.h"
#include "savegame/format.h"
#include "savegame/layout.h"

#include <bit>

namespace vantrel::savegame {
namespace {

static_assert(std::endian::native == std::endian::little);

struct Writer {
    std::vector<u8> bytes;

    void operator()(const auto&... fields) { (put(fields), ...); }
    void since(u32, const auto&... fields) { (put(fields), ...); }
    void preset(f32, f32) {}

    template <class T>
    void put(const T& value) {
        if constexpr (std::is_scalar_v<T>)
            for (const u8 byte : std::bit_cast<std::array<u8, sizeof(T)>>(value)) bytes.push_back(byte);
        else if constexpr (IS_INDEX<T>)
            put(value.value);
        else
            layout(*this, value);
    }

    template <class T>
    void put(const std::optional<T>& value) {
        put(value.has_value());
        if (value) put(*value);
    }

    template <class Items>
    void put(const AtMost<Items>& list) {
        put(static_cast<u32>(list.items.size()));
        for (const auto& item : list.items) put(item);
    }

    void put(const std::string& name) {
        std::string_view kept = std::string_view(name).substr(0, MAX_NAME_BYTES);
        while (!text::is_utf8(kept)) kept.remove_suffix(1);
        put(AtMost{MAX_NAME_BYTES, kept});
    }
};

// Generous, so that the buffer is allocated once.
usize estimated_size(const SaveGame& save) {
    return 65'536 + 112 * save.units.size() + 128 * save.buildings.size() + 20 * save.deposit_amounts.size();
}

} // namespace

std::vector<u8> encode_save(const SaveGame& save) {
    Writer writer;
    writer.bytes.reserve(estimated_size(save));
    for (const char letter : std::string_view("VSAVE012")) writer(letter);
    writer(static_cast<const SaveHeader&>(save), save);
    return std::move(writer.bytes);
}

} // namespace vantrel::savegame
