#include "models/building_kind.h"

#include "base/text.h"

namespace vantrel {
namespace {

struct KindNames {
    std::string_view name;
    std::array<std::string_view, 3> words;
};

constexpr auto NAMES = row_per_kind<KindNames>({
    {"MainBase", {"hq", "base", "mainbase"}},
    {"Reactor", {"reactor"}},
    {"Extractor", {"extractor"}},
    {"Fabricator", {"cex", "workshop"}},
    {"RoboFactory", {"factory", "robofactory"}},
    {"Warehouse", {"warehouse"}},
    {"LandingPad", {"pad", "landingpad"}},
    {"FuelPlant", {"fuel", "fuelplant"}},
    {"Compressor", {"co2", "compressor"}},
    {"Electrolyzer", {"h2o", "electrolyzer"}},
    {"Sabatier", {"ch4", "sabatier"}},
});

} // namespace

std::string_view name_of(BuildingKind kind) { return NAMES[index_of(kind)].name; }

std::optional<BuildingKind> building_kind_from_name(std::string_view word) {
    const std::string wanted = text::ascii_lower(text::trim(word));
    if (wanted.empty()) return std::nullopt;
    for (const BuildingKind kind : BUILDING_KINDS) {
        for (const std::string_view known : NAMES[index_of(kind)].words) {
            if (known == wanted) return kind;
        }
    }
    return std::nullopt;
}

} // namespace vantrel
