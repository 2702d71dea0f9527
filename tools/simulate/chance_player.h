#pragma once

#include "runner/replay/replay.h"

namespace vantrel {

struct ChancePlayer;

inline constexpr Side OWN = 0;

enum class Progress : u8 { Done, Waits, Pointless };

// One thing that a player does. He tries it once a second until it is done.
struct Deed {
    std::string_view name;
    Progress (*attempt)(ChancePlayer& player, Replay& replay, u32 number);
    u32 number = 0;
    u64 patience_minutes = 60;
};

// Side 0, played like somebody who tries out whatever comes to his mind. The world's seed decides all that he does. He
// gives the commands that the game's buttons give, keeps to the rules of the building mode, and waits until he can pay.
// Now and then, and be it in the middle of a flight, he saves the game and goes on from there.
struct ChancePlayer {
    explicit ChancePlayer(const WorldSetup& setup);

    WorldSetup setup; // for the world that he saves and loads
    Pcg luck;
    u32 ideas = 0;
    std::vector<Deed> plan; // what is left of his latest idea, the next deed last
    u64 next_look = 0;
    u64 next_load = 0;
    std::optional<u64> began; // the tick at which he first tried the next deed
    bool has_ordered = false; // what the next deed takes, since the last load
    u32 given_up = 0;         // deeds, after he had waited for them in vain

    DVec3 home;                    // the HQ beside which he builds
    DVec3 spot;                    // where he sends robots, or wants an HQ
    std::vector<RobotIndex> squad; // boxed
    Building demolished;
};

inline f64 between(Pcg& luck, f64 least, f64 most) { return least + (most - least) * next_fraction(luck); }

inline usize draw(Pcg& luck, usize count) { return next_u32(luck) % count; }

// Before every tick. Prints a line for whatever he gives up.
void play(ChancePlayer& player, Replay& replay);

} // namespace vantrel
