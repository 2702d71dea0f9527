#pragma once

#include "audio/dsp.h"
#include "audio/music/songs.h"

namespace vantrel::audio {

struct Envelope {
    f32 attack = 0, decay = 0, sustain = 0, release = 0;
};

// One note while it sounds.
struct Voice {
    bool active = false;
    Instrument instrument = Instrument::Pad;
    Program program = Program::SawPad;
    Envelope envelope;
    f32 age = 0, gate = 0; // seconds
    f32 freq = 0, gain = 0, pan = 0, cutoff = 0;
    f32 detune = 1, drive = 0, ratio = 2;

    std::array<Oscillator, 3> waves;
    std::array<Oscillator, 2> lfo;
    std::array<Oscillator, 8> partials, partial_swells;
    Ladder ladder;
    LowPass low;
    HighPass high;
    std::array<std::array<f32, 2>, 3> formants{}; // the last two outputs of each resonator
    std::array<f32, 640> string{};
    usize string_length = 0, string_place = 0;
    f32 string_smooth = 0;
    Xorshift rng;
};

// The seed gives each note its own touch and tuning.
void note_on(Voice& voice, const CompiledSong& song, usize event, u64 seed);

// The voice turns inactive when its note has died away.
Stereo next_sample(Voice& voice);

} // namespace vantrel::audio
