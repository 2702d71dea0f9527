#pragma once

#include "base/result.h"
#include "planet/terrain.h"
#include "planet/world_params.h"

#include <future>
#include <memory>

namespace vantrel {

// Decoding and shaping the built-in relief is most of the work of a new world, and gives the same grid for every seed
// and start. So it is done once, if possible while the player still reads the menu, and later worlds share it.
class ReliefStore {
public:
    using Ground = Result<std::shared_ptr<const Terrain>>;

    // Begins on a thread of its own.
    void prepare(const WorldParams& params);

    // What the next world on the built-in relief will share, once it is there.
    const Terrain* ready();

    // The same bits as terrain::builtin_relief gives.
    Ground ground_for(const WorldParams& params);

private:
    void take_up();

    TerrainShaping shaping_;
    std::future<Result<Terrain>> coming_;
    std::optional<Terrain> last_; // shares its levels with the last world, so it costs no memory of its own
};

} // namespace vantrel
