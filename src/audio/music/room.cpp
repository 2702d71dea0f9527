#include "audio/music/room.h"

#include <algorithm>

namespace vantrel::audio {
namespace {

constexpr usize CHORUS_SAMPLES = 1323, ECHO_SAMPLES = 44'104;

// The right side's lines are a little longer, which makes the room wide.
constexpr usize COMB_SAMPLES[2][8] = {{558, 594, 638, 678, 711, 745, 778, 808},
                                      {569, 605, 650, 689, 722, 757, 790, 820}};
constexpr usize ALL_PASS_SAMPLES[2][4] = {{278, 220, 170, 112}, {289, 232, 182, 124}};
constexpr f32 DAMPING = 0.28f;

} // namespace

f32 Room::DelayLine::read(f32 samples_ago) const {
    const usize whole = usize(samples_ago);
    const usize newer = place >= whole ? place - whole : place + samples.size() - whole;
    const usize older = newer == 0 ? samples.size() - 1 : newer - 1;
    return mix(samples[newer], samples[older], samples_ago - f32(whole));
}

void Room::DelayLine::write(f32 sample) {
    samples[place] = sample;
    if (++place == samples.size()) place = 0;
}

f32 Room::Phaser::operator()(f32 in) {
    const f32 turn = TAU_F / RATE * 220 * (1 + 7.2f * sweep.swell(0.12f));
    const f32 tangent = turn * (1 + 0.3333f * turn * turn), k = (1 - tangent) / (1 + tangent);
    f32 x = in + 0.5f * out;
    for (f32& stage : stages) {
        const f32 y = stage - k * x;
        stage = x + k * y;
        x = y;
    }
    return out = x;
}

f32 Room::EchoLine::operator()(f32 in, f32 delay_s) {
    const f32 flutter = 1 + 0.0022f * wobble.slow.sine(0.38f) + 0.0006f * wobble.fast.sine(5.7f);
    const f32 echo = line.read(clamp(delay_s * flutter * RATE, 2.0f, f32(ECHO_SAMPLES - 3)));
    line.write(in + 0.72f * 0.34f * soft_clip(1.4f * high(low(echo))));
    return echo;
}

f32 Room::Reverb::operator()(f32 in, f32 feedback) {
    f32 sum = 0;
    for (usize i = 0; i < combs.size(); ++i) {
        const f32 out = combs[i].oldest();
        damped[i] = mix(out, damped[i], DAMPING);
        combs[i].write(in + damped[i] * feedback);
        sum += out;
    }
    for (DelayLine& line : all_passes) {
        const f32 out = line.oldest();
        line.write(sum + 0.5f * out);
        sum = out - sum;
    }
    return sum;
}

Room::Room()
    : chorus_line_{std::vector<f32>(CHORUS_SAMPLES)}, left_echo_{{std::vector<f32>(ECHO_SAMPLES)},
                                                                 {LowPass::at(3000)},
                                                                 {0.9392352f}},
      right_echo_{{std::vector<f32>(ECHO_SAMPLES)}, {LowPass::at(2500)}, {0.9392352f}} {
    for (usize side = 0; side < 2; ++side) {
        for (usize i = 0; i < 8; ++i) reverbs_[side].combs[i].samples.resize(COMB_SAMPLES[side][i]);
        for (usize i = 0; i < 4; ++i) reverbs_[side].all_passes[i].samples.resize(ALL_PASS_SAMPLES[side][i]);
    }
}

void Room::begin(const SongDef& song) {
    song_ = &song;
    drone_hz_ = hertz_of_note(song.centre - 24);
    whistle_hz_ = hertz_of_note(song.whistle_note.value_or(0));
    for (Reverb& reverb : reverbs_) {
        reverb.damped = {};
        for (DelayLine& line : reverb.combs) std::ranges::fill(line.samples, 0.0f);
        for (DelayLine& line : reverb.all_passes) std::ranges::fill(line.samples, 0.0f);
    }
}

Stereo Room::chorus(f32 pad) {
    const auto tap = [&](usize i, f32 slow_hz, f32 fast_hz) {
        Wobble& wobble = chorus_taps_[i];
        const f32 delay_s = 0.012f + 0.0055f * wobble.slow.sine(slow_hz) + 0.0006f * wobble.fast.sine(fast_hz);
        return chorus_line_.read(delay_s * RATE);
    };
    const f32 middle = 0.62f * 0.5f * tap(1, 1.07f, 7) + 0.4f * pad;
    const f32 left = 0.62f * 0.85f * tap(0, 0.62f, 6.1f) + middle, right = 0.62f * 0.85f * tap(2, 0.83f, 5.3f) + middle;
    chorus_line_.write(pad);
    return Stereo{left + left_phaser_(left), right + right_phaser_(right)} * 0.6f;
}

Stereo Room::drone() {
    Stereo sum;
    for (usize i = 0; i < drone_.size(); ++i) {
        DroneString& string = drone_[i];
        const f32 off_centre = f32(i) - 1.5f, hertz = drone_hz_ * (1 + 0.002f * off_centre);
        const f32 wave = i == 1 ? string.wave.sine(hertz) : string.wave.saw(2 * hertz);
        const f32 cutoff = 420 * (1 + 0.35f * string.sweep.sine(0.055f + 0.012f * f32(i)));
        sum += panned(string.filter(wave, cutoff, 0.2f), off_centre / 1.5f * 0.7f);
    }
    return sum * (0.28f * song_->drone_level);
}

Stereo Room::wind() {
    const f32 gust = gusts_.fast.swell(0.043f) * (0.65f + 0.35f * gusts_.slow.sine(0.017f));
    const f32 cutoff = 260 + 900 * gust;
    return Stereo{left_wind_(rng_.noise(), cutoff, 0.35f), right_wind_(rng_.noise(), 1.08f * cutoff, 0.35f)} *
           ((0.25f + 0.75f * gust) * song_->wind_level);
}

Stereo Room::whistle() {
    if (!song_->whistle_note) return {};
    const f32 drift = 0.6f * whistle_pitch_.fast.sine(0.031f) + 0.4f * whistle_pitch_.slow.sine(0.011f);
    const f32 tone = whistle_filter_(0.02f * rng_.noise(), whistle_hz_ * (1 + 0.0035f * drift), 0.985f);
    return Stereo{0.8f, 0.6f} * (0.26f * square(whistle_swell_.swell(0.023f)) * tone);
}

Stereo Room::mix_player(const Buses& buses) {
    const f32 beat_s = song_->seconds_per_beat();
    const f32 left_echo = left_echo_(buses.lead.left, 0.75f * beat_s);
    const f32 right_echo = right_echo_(buses.lead.right + 0.5f * left_echo, 1.125f * beat_s);
    Stereo near = buses.dry + chorus(buses.pad) * 0.9f + Stereo{left_echo, right_echo} * 0.75f + drone();
    near += wind();
    near += whistle();
    const f32 send = 0.00825f * (near.left + near.right);
    return near + Stereo{reverbs_[0](send, song_->reverb_feedback), reverbs_[1](send, song_->reverb_feedback)} * 0.9f;
}

} // namespace vantrel::audio
