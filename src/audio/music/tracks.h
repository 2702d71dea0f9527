#pragma once

#include "audio/dsp.h"
#include "audio/ring.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

// Recorded music, for whoever puts Ogg Vorbis tracks into assets/music.
namespace vantrel::audio {

inline constexpr u32 OUTPUT_RATE = 44'100;

// Repeats one track, and fades over to the next that it is given.
class FileMusicSource {
public:
    FileMusicSource();
    ~FileMusicSource();

    // One that cannot be decoded, or has another rate, is dropped, and the one before plays on.
    void play(std::vector<u8> ogg);
    Stereo next();

private:
    class Decoder;

    std::unique_ptr<Decoder> current_, fading_;
    f32 fade_ = 1;
};

// Decodes a little ahead on a thread of its own, since the decoder allocates and the sound device cannot wait.
class TrackStream {
public:
    explicit TrackStream(std::vector<u8> first_track);

    void play(std::vector<u8> ogg);
    // For the mixer. Silence where the decoder has fallen behind.
    Stereo next() { return decoded_.pop().value_or(Stereo{}); }

private:
    void decode(std::stop_token stop);

    std::mutex mutex_;
    std::condition_variable_any wake_;
    std::optional<std::vector<u8>> arrived_;
    Ring<Stereo, 16'384> decoded_;
    std::jthread thread_;
};

} // namespace vantrel::audio
