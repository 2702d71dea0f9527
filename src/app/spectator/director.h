#pragma once

#include "base/vec.h"

#include <optional>
#include <string_view>
#include <vector>

namespace vantrel {

struct SimSnapshot;

enum class DirectorScene : u8 { PushIn, Battle, Orbit, Follow, Establish };

std::string_view name_of(DirectorScene scene);
std::string_view caption_of(DirectorScene scene);

// The places that are worth a look.
struct DirectorInput {
    std::optional<DVec3> home; // where a computer commander has its own camera
    std::vector<DVec3> sites, battles, colonies, workers;
};

void find_sights(const SimSnapshot& snapshot, DirectorInput& sights);

struct DirectorCamera {
    DVec3 focus;
    f64 altitude_m = 0;
};

// Chooses what a spectator sees, one shot after another, and circles slowly over it.
struct Director {
    // Nothing until there has been something to look at.
    std::optional<DirectorCamera> step(f32 dt, const DirectorInput& sights);

    bool started = false;
    DirectorScene scene = DirectorScene::Establish;
    u32 shot_count = 0;
    f32 shot_time_s = 0;
    f32 shot_length_s = 10;
    DVec3 target{0, 0, 1};
    std::optional<DVec3> previous_home;

    f64 orbit_angle = 0;
    DVec3 focus{0, 0, 1};
    f64 altitude_m = 600;
};

} // namespace vantrel
