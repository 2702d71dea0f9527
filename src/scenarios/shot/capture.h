#pragma once

#include "base/result.h"

#include <filesystem>

namespace vantrel {

struct App;

// Arranges the held world as the QORV_ switches of this folder say, and writes one picture of it. Without a world
// the picture is of the screen that QORV_MENU names.
Status capture_shot(App& app, const std::filesystem::path& path);

} // namespace vantrel
