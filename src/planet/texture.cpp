#include "planet/texture.h"

#include "base/files.h"
#include "planet/asset_container.h"
#include "platform/platform.h"

#include <fmt/core.h>

namespace vantrel::texture {
namespace {

namespace fs = std::filesystem;

std::vector<fs::path> candidate_paths(std::string_view name) {
    std::vector<fs::path> bases{{}};
    if (const fs::path program = platform::program_path(); program.has_parent_path())
        bases.push_back(program.parent_path());
    std::vector<fs::path> paths;
    for (const fs::path& base : bases)
        for (const char* folder : {"assets", "../../assets"})
            paths.push_back(base / folder / files::path_from_utf8(name));
    return paths;
}

} // namespace

std::optional<std::span<const u8>> embedded_asset(std::string_view name) {
    static const Result<AssetIndex> index = AssetIndex::parse(embedded_container());
    return index ? index->find(name) : std::nullopt;
}

Result<std::vector<u8>> load_asset(std::string_view name) {
    if (const auto bytes = embedded_asset(name)) return std::vector<u8>(bytes->begin(), bytes->end());

    std::string looked_in;
    for (const fs::path& path : candidate_paths(name)) {
        if (std::error_code ignored; fs::exists(path, ignored)) return files::read(path);
        looked_in += fmt::format("{}\"{}\"", looked_in.empty() ? "" : ", ", files::to_utf8(path));
    }
    return Error{fmt::format("asset '{}' not found (looked in [{}]). Run the asset generator `gen` to generate it.",
                             name, looked_in)};
}

} // namespace vantrel::texture
