#pragma once

#include "audio/mixer.h"
#include "audio/music/director.h"
#include "simulation/snapshot/snapshot.h"

#include <span>

// What there is to hear in a snapshot. Loudness here is by distance alone; the engine adds the player's volumes.
namespace vantrel::audio {

inline constexpr f32 MOST_STEPS_A_SECOND = 14;
inline constexpr u32 SMALLEST_CROWD = 8;

struct Listener {
    DVec3 eye; // metres from the planet's centre
    DVec3 focus;
    f64 altitude_m = 0;
    // As they are drawn: some ticks late, like an eye that follows one down from orbit by kilometres a second.
    std::span<const HopperView> hoppers;
    Side side = 0;
    bool in_cabin = false; // of the side's hopper
    bool first_person = false;
    bool night = false;
};

struct Cue {
    Effect effect;
    f32 gain = 0;
};

struct Footstep {
    f32 gain = 0;
    f32 tempo = 0;
    u64 seed = 0; // chooses the clip, its pitch and the delay of the second foot
    bool deck = false;
};

// One frame's worth.
struct Cues {
    std::array<f32, BED_COUNT> levels{};
    std::array<Timbre, 3> timbres;
    std::vector<Cue> effects;
    std::vector<Footstep> steps;
    MusicSituation situation;

    // For the debug lines.
    u32 crowd_units = 0;
    std::optional<f64> engine_distance_m;
    f32 engine_nearness = 0;
};

// What the frames before have shown. It belongs to one world.
struct CueMemory {
    struct Ports {
        DVec3 pos;
        Side side = 0;
        BuildingPortFlags flags;
    };
    struct RampWatch {
        std::optional<usize> hopper;
        f32 last_open = 0, since_change = 0, held_speed = 0, hold_left = 0;
    };

    std::array<f32, EFFECT_COUNT> cooldowns{};
    RampWatch ramp;
    usize beams_seen = 0;
    PerSide<u32> built_seen{};
    std::vector<Ports> port_memory;
    std::vector<f32> step_phases; // in cycles; negative for none yet
    f32 step_budget = 0;
};

// Writes over the cues of the frame before, and allocates nothing where their lists have room.
void listen(const SimSnapshot& world, const Listener& listener, f32 dt, CueMemory& memory, Cues& cues);

} // namespace vantrel::audio
