#pragma once

#include "scene/ground/stones.h"

namespace vantrel::obstacles {

// The bare obstacles that a world may start with, as outcrops of layered rock. All others belong to something that is
// drawn anyway.
struct ObstacleRenderer {
    void update(const Frame& frame);

    Stones stones;
};

} // namespace vantrel::obstacles
