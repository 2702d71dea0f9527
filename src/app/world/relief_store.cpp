#include "app/world/relief_store.h"

#include "planet/builtin_relief.h"
#include "planet/terrain_build.h"

namespace vantrel {

void ReliefStore::prepare(const WorldParams& params) {
    shaping_ = params.shaping;
    coming_ = std::async(std::launch::async, terrain::builtin_relief, params);
}

ReliefStore::Ground ReliefStore::ground_for(const WorldParams& params) {
    if (coming_.valid())
        if (const Ground prepared = coming_.get()) last_ = *prepared;
    if (last_ && shaping_ == params.shaping) {
        auto copy = std::make_shared<Terrain>(*last_);
        terrain::set_start(*copy, params.focus, params.seed);
        return last_ = std::move(copy);
    }
    const Ground built = terrain::builtin_relief(params);
    last_ = built ? *built : nullptr;
    shaping_ = params.shaping;
    return built;
}

} // namespace vantrel
