#pragma once

#include "base/types.h"

namespace vantrel {

// The environment switches that reach the world. A network match and the tests take the defaults.
struct SimConfig {
    // These change how the world behaves.
    u64 match_limit = 36'000;  // ticks
    bool noflow = false;       // group moves use no flow fields
    bool nosync = false;       // side stocks and store contents are not reconciled
    bool roundnav = false;     // every building's footprint is a circle
    bool ship_solid = true;    // a landed hopper has a footprint
    bool scale_freeze = false; // the worker never steps the world
    bool noprospect = false;   // commanders send no probes for deposits
    u64 olympus_at = 10;       // colonies, and
    u32 olympus_units = 1'000; // live robots, with which a commander sets out for Olympus Mons

    // From this many robots on, threads share the loops over them. The world's course does not depend on it.
    u32 parallel_from = 8'000;

    // These only print.
    bool aidbg = false;
    bool colonyrange = false;
    bool flipdbg = false;
    bool footwatch = false;
    bool hauldbg = false;
    bool isrudbg = false;
    bool jamdbg = false;
    bool logdbg = false;
    bool molascan = false;
    bool movedbg = false;
    bool queuedbg = false;
    bool roledbg = false;
    bool startdbg = false;
    bool stuckdbg = false;
    bool towdbg = false;
};

} // namespace vantrel
