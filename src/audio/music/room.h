#pragma once

#include "audio/dsp.h"
#include "audio/music/songs.h"

namespace vantrel::audio {

struct Buses {
    f32 pad = 0;
    Stereo lead; // arpeggio and melody, which are heard only as echoes
    Stereo dry;  // bass and drums
};

// What a song's voices sound in: chorus and phasers for the pads, echoes for the leads, a bed of drone, wind and
// whistle, and a reverb over all.
class Room {
public:
    Room();

    // Empties the reverb; the rest goes on from the song before.
    void begin(const SongDef& song);
    Stereo mix_player(const Buses& buses);

private:
    struct DelayLine {
        std::vector<f32> samples;
        usize place = 0; // the oldest sample, and so the next to be written

        f32 oldest() const { return samples[place]; }
        f32 read(f32 samples_ago) const;
        void write(f32 sample);
    };
    struct Wobble {
        Oscillator slow, fast;
    };
    struct Phaser {
        Oscillator sweep;
        std::array<f32, 4> stages{};
        f32 out = 0;

        f32 operator()(f32 in);
    };
    struct EchoLine {
        DelayLine line;
        LowPass low;
        HighPass high;
        Wobble wobble;

        f32 operator()(f32 in, f32 delay_s);
    };
    struct Reverb {
        std::array<DelayLine, 8> combs;
        std::array<f32, 8> damped{};
        std::array<DelayLine, 4> all_passes;

        f32 operator()(f32 in, f32 feedback);
    };
    struct DroneString {
        Oscillator wave, sweep;
        Ladder filter;
    };

    Stereo chorus(f32 pad);
    Stereo drone();
    Stereo wind();
    Stereo whistle();

    const SongDef* song_ = nullptr;
    f32 drone_hz_ = 0, whistle_hz_ = 0;
    Xorshift rng_{0x20F3F7DF7CE7D485};

    DelayLine chorus_line_;
    std::array<Wobble, 3> chorus_taps_{{{{0}, {0}}, {{0.66f}, {0.25f}}, {{0.33f}, {0.5f}}}};
    Phaser left_phaser_{{0}}, right_phaser_{{0.5f}};
    EchoLine left_echo_, right_echo_;
    std::array<DroneString, 4> drone_;
    Wobble gusts_{{0.37f}, {0}};
    Ladder left_wind_, right_wind_, whistle_filter_;
    Wobble whistle_pitch_{{0.61f}, {0}};
    Oscillator whistle_swell_{0.2f};
    std::array<Reverb, 2> reverbs_;
};

} // namespace vantrel::audio
