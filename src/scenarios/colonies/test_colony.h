#pragma once

#include "models/building_kind.h"
#include "scenarios/harness/readings.h"
#include "scenarios/harness/script.h"

// The test colony is ordered through the bus and built by the world's own rules. A row of the table asks for it with
// the seed `test_colony`; its script finds the plan in `Context::colony` and waits with the checks below.
namespace vantrel::scenario {

struct TestColony {
    struct Site {
        BuildingKind kind;
        DVec3 place;
    };

    DVec3 site_of(BuildingKind kind) const; // the first, of a kind that the plan has

    std::vector<Site> plan; // in the order of the building list
    DVec3 heading;          // of all of them
};

struct PadColony {
    HopperReading hopper;
    u64 tick = 0, alive = 0, pad_idx = 0;
    DVec3 pad, centre;
    f64 power_balance = 0, water = 0;
};

struct PadlessColony {
    u64 tick = 0, alive = 0;
    DVec3 main_base, fuel_plant;
    f64 power_balance = 0, water = 0, metal = 0, regolith = 0;
};

// With neither a colony nor a failure, it is not ready yet.
template <class Colony>
struct ColonyCheck {
    std::optional<Colony> ready;
    std::string failure;
};

// These fit a seeded colony as well.
ColonyCheck<PadColony> pad_infrastructure_ready(const StateReading& state);
ColonyCheck<PadlessColony> padless_colony_ready(const StateReading& state);

// Waits for the full colony. A failed check fails the script, with its reason after `failure_prefix`.
Task<PadColony> pad_colony_ready(Context& s, const char* failure_prefix, Limit limit, Reason too_late);

} // namespace vantrel::scenario
