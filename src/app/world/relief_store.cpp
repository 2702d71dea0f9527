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

void ReliefStore::take_up() {
    if (Result<Terrain> built = coming_.get()) last_ = std::move(*built);
}

const Terrain* ReliefStore::ready() {
    if (coming_.valid() && coming_.wait_for(std::chrono::seconds(0)) == std::future_status::ready) take_up();
    return last_ ? &*last_ : nullptr;
}

ReliefStore::Ground ReliefStore::ground_for(const WorldParams& params) {
    if (coming_.valid()) take_up();
    if (std::exchange(shaping_, params.shaping) != params.shaping) last_.reset();
    if (!last_) {
        Result<Terrain> built = terrain::build_builtin_relief(params);
        if (!built) return built.error();
        last_ = std::move(*built);
    }
    terrain::set_start(*last_, params.focus, params.seed);
    return std::make_shared<const Terrain>(*last_);
}

} // namespace vantrel
