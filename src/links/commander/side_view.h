#pragma once

#include "planet/deposit.h"
#include "simulation/snapshot/views.h"
#include "vocabulary/match.h"
#include "vocabulary/resources.h"

#include <vector>

// A side can be commanded from outside, by a program on a local port (connector.h) or by a language model
// (links/llm). Both go the same way. The frame cuts a SideView out of its snapshot and leaves it in a Mailbox. The
// link's own thread writes it as text (observation.h), reads the answer (orders.h) and leaves commands in the
// Mailbox, which a later frame completes by the commander's Seat.
namespace vantrel {
struct SimSnapshot;
}

namespace vantrel::links {

inline constexpr f64 SIGHT_M = 700;

struct Sight {
    enum Rule : u8 {
        NearRobots, // what is within SIGHT_M of a robot of the side
        MatchFog,   // the same from its buildings too, and measured between the centres of cells
        Camera,     // the robots and the foreign hoppers under the player's camera, and every building
    };

    Rule rule = NearRobots;
    DVec3 focus; // of the camera
    f64 least_cosine = 0;
};

struct SideView {
    struct Unit {
        DVec3 pos;
        u32 id = 0;
        Side side = 0;
        Activity activity{};
    };
    struct Building {
        DVec3 pos;
        BuildingKind kind{};
        bool done = false;
        Side side = 0;
    };
    struct NearDeposit {
        DVec3 pos;
        usize index = 0;
        DepositKind kind{};
        f32 amount = 0;
    };
    struct Hopper : HopperView {
        BuildingIndex pad; // the finished one of its side that it stands on
    };

    Side side = 0;
    u64 tick = 0;
    Resources resources{};
    f32 factory_metal = 0;
    u32 queue = 0;
    std::vector<Unit> units;
    std::vector<Building> buildings;
    std::vector<NearDeposit> deposits; // the nearest first
    std::vector<Hopper> hoppers;
    Refusal deny;
};

// `refused` is the side's last order that the application turned down before it reached the world.
SideView view_of_side(const SimSnapshot& snapshot, Side side, const Sight& sight, const Refusal& refused = {});

} // namespace vantrel::links
