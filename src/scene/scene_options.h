#pragma once

#include "base/types.h"

namespace vantrel {

// What the player has chosen to see.
struct SceneOptions {
    u8 shadow_mode = 2;
    u8 bump_detail = 0; // 0 full, 1 light, 2 minimal
    bool english = false;
};

} // namespace vantrel
