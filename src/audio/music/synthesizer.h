#pragma once

#include "audio/music/room.h"
#include "audio/music/voice.h"

namespace vantrel::audio {

// One song, in a loop.
class SynthPlayer {
public:
    void begin(const CompiledSong& song);
    Stereo synth_render(f32 intensity);

private:
    void start_notes();

    const CompiledSong* song_ = nullptr;
    usize cursor_ = 0; // the next event
    u32 position_ = 0; // in samples
    std::array<Voice, 40> voices_;
    std::array<f32, 5> layer_gain_{}; // pads, arpeggio, bass, melody, drums
    Room room_;
};

// The game's own music: two players, so that one song can fade into the next. Once built it allocates nothing.
class MusicSource {
public:
    explicit MusicSource(Mood first = {});
    MusicSource(const MusicSource&) = delete;

    Stereo next(Mood wanted);

private:
    void follow(MusicTheme wanted);

    std::array<CompiledSong, THEME_COUNT> songs_;
    std::array<SynthPlayer, 2> players_;
    usize current_ = 0;
    Mood mood_;
    f32 fade_ = 1, fade_rate_ = 0; // at 1 only the current player is heard
    u32 samples_since_switch_ = 0;
    std::array<HighPass, 2> offset_filters_{{{HighPass::at(20)}, {HighPass::at(20)}}};
};

} // namespace vantrel::audio
