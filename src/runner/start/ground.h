#pragma once

#include "planet/builtin_relief.h"

#include <functional>

namespace vantrel {

class MarsPack;

// What one world stands on.
struct Ground {
    std::shared_ptr<const Terrain> terrain;
    std::shared_ptr<const MarsPack> pack; // only if the terrain came from it
};

using BuiltinRelief = std::function<Result<std::shared_ptr<const Terrain>>(const WorldParams&)>;

// From the pack when the parameters ask for it, there is one and it can be read; else from the built-in maps.
Result<Ground> make_ground(const WorldParams& params, std::shared_ptr<const MarsPack> pack,
                           const BuiltinRelief& builtin = terrain::builtin_relief);
// For programs without settings: the pack is that of the environment.
Result<Ground> make_ground(const WorldParams& params);

// The folder that QORV_PACK_PATH names.
std::optional<std::string> pack_folder_from_env();

// Null without a folder, or with one that does not open; the log says why.
std::shared_ptr<const MarsPack> open_planet_pack(const std::optional<std::string>& folder);

} // namespace vantrel
