#include "app/world/relief_store.h"

#include "planet/builtin_relief.h"
#include "planet/terrain_build.h"

#include <utility>

namespace vantrel {

void ReliefStore::prepare(const WorldParams& params) {
    last_.reset();
    shaping_ = params.shaping;
    coming_ = std::async(std::launch::async, terrain::build_builtin_relief, params);
}

Result<Terrain> ReliefStore::take_shaped(const WorldParams& params) {
    auto coming = std::move(coming_);
    const auto last = std::move(last_);
    if (std::exchange(shaping_, params.shaping) == params.shaping) {
        if (coming.valid()) return coming.get();
        if (last) return *last;
    }
    return terrain::build_builtin_relief(params);
}

ReliefStore::Ground ReliefStore::ground_for(const WorldParams& params) {
    Result<Terrain> ground = take_shaped(params);
    if (!ground) return ground.error();
    terrain::set_start(*ground, params.focus, params.seed);
    return last_ = std::make_shared<const Terrain>(std::move(*ground));
}

} // namespace vantrel
