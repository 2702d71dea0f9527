#pragma once

#include "scene/ground/rock_scan.h"

namespace vantrel::scatter {

// The boulders around the camera.
class RockRenderer {
public:
    RockRenderer(u64 seed = 42, usize capacity = 6000);

    void reset(u64 seed);
    void update(const Frame& frame);

    // Of the boulders near the camera's focus.
    std::span<const RockShadowCaster> casters() const { return scan_.casters; }

    Stones stones;

private:
    bool is_stale(DVec3 focus, f64 sight_m) const;
    void clear_building_sites(const Frame& frame);
    void collect(const Frame& frame, f64 sight_m);

    u64 seed_;
    std::optional<f64> sight_m_; // of the scan; none until there is one
    RockScan scan_;
    std::vector<Clearing> clearings_; // of this frame
};

} // namespace vantrel::scatter
