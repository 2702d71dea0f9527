#pragma once

#include "base/result.h"

#include <filesystem>

namespace vantrel::gen {

// A small planet map pack, made from the maps of an asset container. `sharp` adds fine colours around the start.
Status write_own_pack(const std::filesystem::path& container, const std::filesystem::path& folder, bool sharp);

} // namespace vantrel::gen
