#include "scene/ground/rock_scan.h"

#include "base/sphere.h"
#include "planet/terrain.h"

namespace vantrel::scatter {
namespace {

constexpr usize MAX_SHADOW_CASTERS = 256;

} // namespace

void collect_rocks(u64 seed, DVec3 centre, f64 radius_rad, const Terrain& terrain, RockScan& scan) {
    scan.rocks.clear();
    all_rocks(seed, centre, radius_rad, scan.rocks);
    const std::vector<Clearing> clearings = clearings_near(scan.clearings, centre, radius_rad);
    std::erase_if(scan.rocks, [&](const Rock& rock) { return is_cleared(clearings, rock.dir); });
    scan.rocks.resize(min(scan.rocks.size(), scan.capacity));
    for (const Rock& rock : scan.rocks) {
        const f64 ground_m = terrain.height_at(rock.dir);
        const f32 scale = static_cast<f32>(rock.half_size_m);
        if (scan.casters.size() < MAX_SHADOW_CASTERS &&
            distance_m(rock.dir, scan.shadow_reference) < scan.shadow_distance_m) {
            scan.casters.push_back({rock.dir, ground_m, scale * 0.45f, scale * 0.7f});
        }
        const DVec3 position = rock.dir * (PLANET_RADIUS_M + ground_m) - scan.origin;
        scan.instances.push_back(
            {to_f32(position), scale, to_f32(rock.dir), rock.spin, {rock.tint, rock.tint, rock.tint}});
    }
}

} // namespace vantrel::scatter
