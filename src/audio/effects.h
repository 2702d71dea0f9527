#pragma once

#include "base/types.h"

#include <array>
#include <span>
#include <vector>

// Every effect is computed once from fixed seeds; the game has no sound files.
namespace vantrel::audio {

using SoundBuffer = std::vector<f32>; // mono, at RATE

enum class Effect : u8 { Zap, Ping, WorkshopGate, MetalLoad, RegolithUnload, RampTouchdown, RampClunk, AirlockExhale };
inline constexpr usize EFFECT_COUNT = 8;

SoundBuffer synth_effect(Effect effect);
SoundBuffer synth_ground_step(u32 variant, bool fast);
SoundBuffer synth_deck_step(u32 variant, bool fast);

// Loops.
SoundBuffer synth_wind();
SoundBuffer synth_crowd();
SoundBuffer synth_old_music();
SoundBuffer synth_engine_ref();

f32 peak_of(std::span<const f32> samples);

struct Sounds {
    Sounds();

    const std::vector<SoundBuffer>& steps(bool deck, bool fast) const { return step_banks[2 * deck + fast]; }

    std::array<SoundBuffer, EFFECT_COUNT> effects;
    std::array<std::vector<SoundBuffer>, 4> step_banks;
    SoundBuffer wind = synth_wind();
    SoundBuffer crowd = synth_crowd();
};

} // namespace vantrel::audio
