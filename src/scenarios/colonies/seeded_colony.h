#pragma once

#include "base/vec.h"
#include "models/building_kind.h"
#include "vocabulary/codes.h"
#include "vocabulary/indices.h"

#include <optional>

namespace vantrel {
struct Simulation;
}

// Buildings written straight into a world that has not ticked yet. No placement rule is asked.
namespace vantrel::scenario {

// A building at an offset from some centre, which it takes its heading from: east.
struct Plot {
    BuildingKind kind;
    f64 east_m = 0, north_m = 0;
    BuildingState state = BuildingState::Operational;
    f32 progress = 0;
};

void put_up(Simulation& sim, DVec3 centre, const Plot& plot, Side side = 0);

// Nine working buildings, a hopper, 39 more robots and full stores. `pad` moves the pad and its fuel plant away.
void seed_full_colony(Simulation& sim, DVec3 centre, Side side, bool crew_at_pad, std::optional<DVec3> pad = {});

} // namespace vantrel::scenario
