#include "audio/mixer.h"

#include <algorithm>
#include <utility>
#include <xmmintrin.h>

namespace vantrel::audio {
namespace {

// Echoes die away into numbers so small that the processor would slow down a hundredfold over them.
class TinyNumbersAreZero {
public:
    TinyNumbersAreZero() { _MM_SET_FLUSH_ZERO_MODE(_MM_FLUSH_ZERO_ON); }
    ~TinyNumbersAreZero() { _MM_SET_FLUSH_ZERO_MODE(before_); }

private:
    unsigned before_ = _MM_GET_FLUSH_ZERO_MODE();
};

Stereo both_sides(f32 sample) { return {sample, sample}; }

// Adds source(i), with a gain that glides over the block. A source that nobody hears is not asked.
template <class Source>
void add_gliding(std::span<Stereo> block, f32 from, f32 to, Source&& source) {
    if (from == 0 && to == 0) return;
    for (usize i = 0; i < block.size(); ++i) block[i] += source(i) * mix(from, to, f32(i + 1) / f32(block.size()));
}

auto looped(const SoundBuffer& loop, u64 start) {
    return [&loop, start](usize i) { return both_sides(loop[(start + i) % loop.size()]); };
}

} // namespace

Mixer::Mixer(const Sounds& sounds, Music music)
    : sounds_(sounds),
      music_(std::move(music)), machines_{MachineSource(Machine::Motors), MachineSource(Machine::HopperEngine),
                                          MachineSource(Machine::RampDrive)} {
    // A windowed sinc that gives the value halfway between the two middle samples.
    for (usize tap = 0; tap < DOUBLER_TAPS; ++tap) {
        const f64 x = PI * (f64(tap) - (DOUBLER_TAPS - 1) / 2.0), across = 2 * x / DOUBLER_TAPS;
        doubler_[tap] = f32(std::sin(x) / x * (0.42 + 0.5 * std::cos(across) + 0.08 * std::cos(2 * across)));
    }
}

TrackStream* Mixer::tracks() const {
    const auto* stream = std::get_if<std::unique_ptr<TrackStream>>(&music_);
    return stream ? stream->get() : nullptr;
}

Mixer::Playing Mixer::start(const OneShot& shot) {
    Playing playing{shot, -shot.delay_s * RATE * shot.pitch};
    if (shot.cutoff_hz == 0) return playing;
    // Two poles, without a resonance.
    const f32 turn = TAU_F * shot.cutoff_hz / RATE, sine = std::sin(turn), cosine = std::cos(turn);
    playing.b1 = (1 - cosine) / (1 + sine);
    playing.b0 = playing.b2 = playing.b1 / 2;
    playing.a1 = -2 * cosine / (1 + sine);
    playing.a2 = (1 - sine) / (1 + sine);
    return playing;
}

void Mixer::add_shot(Playing& p, std::span<Stereo> block) {
    const std::span<const f32> samples = p.shot.samples;
    for (Stereo& frame : block) {
        const f32 place = std::exchange(p.place, p.place + p.shot.pitch);
        if (place < 0) continue;
        const usize whole = usize(place);
        if (whole + 1 >= samples.size()) return;
        const f32 in = mix(samples[whole], samples[whole + 1], place - f32(whole));
        const f32 out = p.b0 * in + p.z1;
        p.z1 = p.b1 * in - p.a1 * out + p.z2;
        p.z2 = p.b2 * in - p.a2 * out;
        frame += both_sides(out * p.shot.gain);
    }
}

void Mixer::take_news() {
    controls_before_ = controls_;
    while (const auto controls = new_controls_.pop()) controls_ = *controls;
    while (const auto shot = new_shots_.pop())
        if (playing_count_ < playing_.size()) playing_[playing_count_++] = start(*shot);
}

void Mixer::add_beds(std::span<Stereo> block) {
    const auto add = [&](usize bed, auto&& source) {
        add_gliding(block, controls_before_.gains[bed], controls_.gains[bed], source);
    };
    for (usize machine = 0; machine < machines_.size(); ++machine)
        add(machine, [&](usize) { return both_sides(machines_[machine].next(controls_.timbres[machine])); });
    add(WIND, looped(sounds_.wind, samples_done_));
    add(CROWD, looped(sounds_.crowd, samples_done_));
}

void Mixer::add_music(std::span<Stereo> block) {
    const f32 from = controls_before_.music_gain, to = controls_.music_gain;
    if (const auto* loop = std::get_if<SoundBuffer>(&music_))
        add_gliding(block, from, to, looped(*loop, samples_done_));
    if (const auto* synthesizer = std::get_if<std::unique_ptr<MusicSource>>(&music_))
        add_gliding(block, from, to, [&](usize) { return (*synthesizer)->next(controls_.mood); });
}

void Mixer::mix_block() {
    take_news();
    std::copy(slow_.end() - DOUBLER_TAPS, slow_.end(), slow_.begin());
    const std::span<Stereo> block = std::span(slow_).last(BLOCK);
    std::ranges::fill(block, Stereo{});
    add_music(block);
    add_beds(block);
    for (usize i = playing_count_; i-- > 0;) {
        add_shot(playing_[i], block);
        if (playing_[i].place >= f32(playing_[i].shot.samples.size())) playing_[i] = playing_[--playing_count_];
    }
    samples_done_ += BLOCK;

    for (usize i = 0; i < BLOCK; ++i) {
        Stereo between;
        for (usize tap = 0; tap < DOUBLER_TAPS; ++tap) between += slow_[i + tap] * doubler_[tap];
        mixed_[2 * i] = slow_[i + DOUBLER_TAPS / 2 - 1];
        mixed_[2 * i + 1] = between;
    }
    if (TrackStream* const stream = tracks())
        add_gliding(mixed_, controls_before_.music_gain, controls_.music_gain, [&](usize) { return stream->next(); });
    mixed_used_ = 0;
}

void Mixer::fill(std::span<Stereo> out) {
    const TinyNumbersAreZero guard;
    for (Stereo& frame : out) {
        if (mixed_used_ == mixed_.size()) mix_block();
        frame = limiter_(mixed_[mixed_used_++]);
    }
}

} // namespace vantrel::audio
