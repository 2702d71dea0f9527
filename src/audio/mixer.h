#pragma once

#include "audio/effects.h"
#include "audio/machines.h"
#include "audio/music/synthesizer.h"
#include "audio/music/tracks.h"

#include <variant>

namespace vantrel::audio {

// The sounds that never end. The first three are the machines, in their order.
enum Bed : u8 { MOTORS, HOPPER_ENGINE, RAMP_DRIVE, WIND, CROWD, BED_COUNT };

struct Controls {
    f32 music_gain = 0;
    Mood mood;
    std::array<f32, BED_COUNT> gains{};
    std::array<Timbre, 3> timbres;
};

struct OneShot {
    std::span<const f32> samples; // must outlive the mixer
    f32 gain = 1;
    f32 delay_s = 0;
    f32 pitch = 1;
    f32 cutoff_hz = 0; // of a low-pass; 0 for none
};

// Synthesized, one loop, or recorded tracks.
using Music = std::variant<std::unique_ptr<MusicSource>, SoundBuffer, std::unique_ptr<TrackStream>>;

// Adds all sounds up. One thread steers and another fills; between them lie two queues of plain values, so that
// filling never locks, allocates or frees.
class Mixer {
public:
    Mixer(const Sounds& sounds, Music music);

    void steer(const Controls& controls) { new_controls_.push(controls); }
    void play(const OneShot& shot) { new_shots_.push(shot); }
    // Null unless the music is recorded.
    TrackStream* tracks() const;

    // At OUTPUT_RATE, from -1 to 1.
    void fill(std::span<Stereo> out);

private:
    static constexpr usize BLOCK = 128;       // samples at RATE
    static constexpr usize DOUBLER_TAPS = 32; // of the filter that doubles the rate

    struct Playing {
        OneShot shot;
        f32 place = 0; // in its samples; negative during the delay
        f32 b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0, z1 = 0, z2 = 0;
    };

    static Playing start(const OneShot& shot);
    static void add_shot(Playing& playing, std::span<Stereo> block);
    void take_news();
    void add_beds(std::span<Stereo> block);
    void add_music(std::span<Stereo> block);
    void mix_block();

    const Sounds& sounds_;
    Music music_;
    Ring<Controls, 256> new_controls_;
    Ring<OneShot, 64> new_shots_;

    Controls controls_, controls_before_; // gains glide from one to the other within a block
    std::array<MachineSource, 3> machines_;
    std::array<Playing, 64> playing_;
    usize playing_count_ = 0;
    u64 samples_done_ = 0;
    std::array<f32, DOUBLER_TAPS> doubler_;
    std::array<Stereo, DOUBLER_TAPS + BLOCK> slow_{}; // the end of the last block, then this one
    std::array<Stereo, 2 * BLOCK> mixed_;
    usize mixed_used_ = 2 * BLOCK;
    Limiter limiter_;
};

} // namespace vantrel::audio
