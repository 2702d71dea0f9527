#pragma once

#include "base/result.h"
#include "base/types.h"

#include <span>
#include <vector>

// Both functions may be called from any thread.
namespace vantrel::texture {

// An asset of the container inside the program. It is the same on every machine, whatever lies on the disk.
std::optional<std::span<const u8>> embedded_asset(std::string_view name);

// An asset from the container inside the program, or else from an "assets" folder.
Result<std::vector<u8>> load_asset(std::string_view name);

} // namespace vantrel::texture
