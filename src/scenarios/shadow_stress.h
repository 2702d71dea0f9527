#pragma once

#include "base/types.h"

#include <optional>
#include <string>

namespace vantrel {

struct App;

// QORV_SHADOWSTRESS=count puts a crowd under the camera and checks that no shadow is lost for lack of room. It takes
// two screenshots into QORV_SHADOWSTRESSDIR, from QORV_STRESSALT metres, and ends the program with its verdict
// unless QORV_SHADOWSOAK is set.
struct ShadowStressGate {
    static std::optional<ShadowStressGate> from_env();

    // After each frame.
    void step(App& app);

    enum class Stage { Spawn, Climb, Watch, Judge, Soak };
    struct Coverage {
        u32 in_range = 0, shadowed = 0;
    };

    u32 robots = 0;
    std::string folder;
    Stage stage = Stage::Spawn;
    f32 timer_s = 0;
    u32 shots = 0;

    // Each of its worst frame.
    Coverage units, buildings;
    u32 blobs = 0, blobs_dropped = 0;
    u32 map_units = 0, map_boxes = 0, map_dropped = 0;
};

} // namespace vantrel
