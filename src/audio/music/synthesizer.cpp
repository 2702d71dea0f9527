#include "audio/music/synthesizer.h"

#include <algorithm>

namespace vantrel::audio {
namespace {

constexpr f32 LAYER_FROM_INTENSITY[] = {-1, 0.22f, 0.18f, 0.62f, 0.48f};
constexpr f32 LAYER_GLIDE_S = 0.5f, INTENSITY_GLIDE_S = 1.5f;
constexpr f32 FAINTEST_LAYER = 0.02f; // below it no new note starts
constexpr f32 FADE_S = 2.5f, URGENT_FADE_S = 1.2f, SHORTEST_SONG_S = 8;

usize layer_of(Instrument instrument) { return min(usize(instrument), usize(Instrument::Kick)); }

} // namespace

void SynthPlayer::begin(const CompiledSong& song) {
    song_ = &song;
    cursor_ = position_ = 0;
    layer_gain_ = {1};
    for (Voice& voice : voices_) voice.active = false;
    room_.begin(*song.def);
}

void SynthPlayer::start_notes() {
    for (; cursor_ < song_->events.size() && song_->events[cursor_].start <= position_; ++cursor_) {
        if (layer_gain_[layer_of(song_->events[cursor_].instrument)] <= FAINTEST_LAYER) continue;
        auto voice = std::ranges::find(voices_, false, &Voice::active);
        if (voice == voices_.end()) voice = std::ranges::max_element(voices_, {}, &Voice::age);
        note_on(*voice, *song_, cursor_, u64(voice - voices_.begin()) << 32 | position_);
    }
    if (++position_ >= song_->length) cursor_ = position_ = 0;
}

Stereo SynthPlayer::synth_render(f32 intensity) {
    for (usize layer = 0; layer < layer_gain_.size(); ++layer)
        layer_gain_[layer] =
            mix(layer_gain_[layer], f32(intensity > LAYER_FROM_INTENSITY[layer]), 1 / (LAYER_GLIDE_S * RATE));
    start_notes();

    Buses buses;
    for (Voice& voice : voices_) {
        if (!voice.active) continue;
        const Stereo sample = next_sample(voice) * layer_gain_[layer_of(voice.instrument)];
        switch (voice.instrument) {
        case Instrument::Pad: buses.pad += sample.left + sample.right; break;
        case Instrument::Arp:
        case Instrument::Melody: buses.lead += sample; break;
        default: buses.dry += sample;
        }
    }
    return room_.mix_player(buses);
}

MusicSource::MusicSource(Mood first) : mood_(first) {
    for (usize theme = 0; theme < THEME_COUNT; ++theme) songs_[theme] = compile_song(song_of(MusicTheme(theme)));
    players_[current_].begin(songs_[usize(first.theme)]);
}

void MusicSource::follow(MusicTheme wanted) {
    samples_since_switch_ = saturating_add(samples_since_switch_, 1);
    if (wanted == mood_.theme || fade_ < 1) return;
    const bool urgent = wanted == MusicTheme::War || wanted == MusicTheme::Loss;
    if (!urgent && f32(samples_since_switch_) <= SHORTEST_SONG_S * RATE) return;
    current_ ^= 1;
    players_[current_].begin(songs_[usize(wanted)]);
    mood_.theme = wanted;
    fade_ = 0;
    fade_rate_ = 1 / ((urgent ? URGENT_FADE_S : FADE_S) * RATE);
    samples_since_switch_ = 0;
}

Stereo MusicSource::next(Mood wanted) {
    mood_.intensity = mix(mood_.intensity, wanted.intensity, 1 / (INTENSITY_GLIDE_S * RATE));
    follow(wanted.theme);
    Stereo sum = players_[current_].synth_render(mood_.intensity);
    if (fade_ < 1) {
        fade_ = min(fade_ + fade_rate_, 1.0f);
        sum = sum * std::sqrt(fade_) + players_[current_ ^ 1].synth_render(mood_.intensity) * std::sqrt(1 - fade_);
    }
    // The pulse pad's slow swing of width leaves an offset, which would drive the clipper.
    const auto finish = [&](usize side, f32 value) { return 0.85f * soft_clip(0.45f * offset_filters_[side](value)); };
    return {finish(0, sum.left), finish(1, sum.right)};
}

} // namespace vantrel::audio
