#include "audio/music/tracks.h"

#include <chrono>
#include <cstring>
#include <utility>

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

namespace vantrel::audio {
namespace {

constexpr f32 FADE_S = 2.5f;
constexpr int MOST_HOLES_IN_A_ROW = 16;
constexpr u64 SHORTEST_LOOP = OUTPUT_RATE / 10; // opening a shorter one again and again would eat the processor

} // namespace

// Reads its bytes from front to back and never seeks, so no damage can make it go round in circles.
class FileMusicSource::Decoder {
public:
    explicit Decoder(std::vector<u8> ogg) : bytes_(std::move(ogg)) { open(); }
    Decoder(const Decoder&) = delete;
    ~Decoder() { close(); }

    bool is_playing() const { return place_ < count_; }

    Stereo next() {
        if (!is_playing()) return {};
        const auto sound = [&](f32 sample) { return std::isfinite(sample) ? sample : 0; };
        const Stereo frame{sound(left_[place_]), sound(right_[place_])};
        ++played_;
        if (++place_ == count_ && !decode_more() && played_ >= SHORTEST_LOOP) open();
        return frame;
    }

private:
    static usize read(void* to, usize size, usize count, void* source) {
        Decoder& self = *static_cast<Decoder*>(source);
        const usize taken = min(size * count, self.bytes_.size() - self.read_);
        if (taken > 0) std::memcpy(to, &self.bytes_[self.read_], taken);
        self.read_ += taken;
        return taken / size;
    }

    void open() {
        close();
        read_ = played_ = 0;
        is_open_ = ov_open_callbacks(this, &file_, nullptr, 0, {read, nullptr, nullptr, nullptr}) == 0;
        if (is_open_) decode_more();
    }

    void close() {
        if (std::exchange(is_open_, false)) ov_clear(&file_);
    }

    bool decode_more() {
        place_ = count_ = 0;
        float** channels = nullptr;
        long decoded = OV_HOLE;
        for (int holes = 0; decoded == OV_HOLE && holes < MOST_HOLES_IN_A_ROW; ++holes)
            decoded = ov_read_float(&file_, &channels, 4096, nullptr);
        const vorbis_info* const format = ov_info(&file_, -1);
        if (decoded <= 0 || !format || format->rate != OUTPUT_RATE || format->channels > 2) return false;
        left_ = channels[0];
        right_ = channels[format->channels - 1];
        count_ = usize(decoded);
        return true;
    }

    std::vector<u8> bytes_;
    usize read_ = 0;
    OggVorbis_File file_{};
    bool is_open_ = false;
    const f32 *left_ = nullptr, *right_ = nullptr; // the decoder's own, until it decodes more
    usize place_ = 0, count_ = 0;
    u64 played_ = 0;
};

FileMusicSource::FileMusicSource() = default;
FileMusicSource::~FileMusicSource() = default;

void FileMusicSource::play(std::vector<u8> ogg) {
    auto decoder = std::make_unique<Decoder>(std::move(ogg));
    if (!decoder->is_playing()) return;
    fading_ = std::exchange(current_, std::move(decoder));
    fade_ = fading_ ? 0 : 1;
}

Stereo FileMusicSource::next() {
    const Stereo frame = current_ ? current_->next() : Stereo{};
    if (!fading_) return frame;
    fade_ = min(fade_ + 1 / (FADE_S * OUTPUT_RATE), 1.0f);
    const Stereo both = frame * std::sqrt(fade_) + fading_->next() * std::sqrt(1 - fade_);
    if (fade_ == 1) fading_.reset();
    return both;
}

TrackStream::TrackStream(std::vector<u8> first_track)
    : arrived_(std::move(first_track)), thread_([this](std::stop_token stop) { decode(stop); }) {}

void TrackStream::play(std::vector<u8> ogg) {
    const std::lock_guard lock(mutex_);
    arrived_ = std::move(ogg);
}

void TrackStream::decode(std::stop_token stop) {
    FileMusicSource source;
    std::unique_lock lock(mutex_);
    while (!stop.stop_requested()) {
        auto track = std::exchange(arrived_, std::nullopt);
        lock.unlock();
        if (track) source.play(std::move(*track));
        for (usize room = decoded_.room(); room > 0; --room) decoded_.push(source.next());
        lock.lock();
        wake_.wait_for(lock, stop, std::chrono::milliseconds(50), [] { return false; });
    }
}

} // namespace vantrel::audio
