#include "audio/music/songs.h"

#include "audio/dsp.h"

#include <algorithm>

namespace vantrel::audio {
namespace {

using enum Instrument;

// Semitones above the root, in the order of Chord.
const std::vector<int> INTERVALS[] = {{0, 3, 7},     {0, 4, 7},         {0, 3, 7, 10},     {0, 4, 7, 11},
                                      {0, 4, 7, 10}, {0, 2, 7},         {0, 5, 7},         {0, 4, 7, 14},
                                      {0, 3, 7, 14}, {0, 3, 7, 10, 14}, {0, 4, 7, 11, 14}, {0, 3, 7, 9},
                                      {0, 4, 7, 9},  {0, 3, 6, 10},     {0, 5, 7, 10},     {0, 5, 10}};

constexpr f32 SCALES[][7] = {{0, 2, 4, 5, 7, 9, 11}, {0, 2, 3, 5, 7, 9, 10}, {0, 1, 3, 5, 7, 8, 10},
                             {0, 2, 4, 6, 7, 9, 11}, {0, 2, 4, 5, 7, 9, 10}, {0, 2, 3, 5, 7, 8, 10},
                             {0, 2, 3, 5, 7, 8, 11}};

struct BassStep {
    f32 beat, length;
};

const std::vector<BassStep> BASS_LINES[] = {
    {{0, 3.8f}},
    {{0, 1.4f}, {2, 0.5f}, {3.5f, 0.45f}},
    {{0, 0.45f}, {1, 0.45f}, {2, 0.45f}, {3, 0.45f}},
    {{0, 0.4f}, {0.25f, 0.3f}, {2, 0.4f}, {2.25f, 0.3f}},
    {{0, 0.42f}, {0.5f, 0.42f}, {1, 0.42f}, {1.5f, 0.42f}, {2, 0.42f}, {2.5f, 0.42f}, {3, 0.42f}, {3.5f, 0.42f}}};

struct Voicing {
    std::array<f32, 4> notes; // from below
    f32 root = 0;

    bool operator==(const Voicing&) const = default;
};

// The third, the highest and one more; a triad doubles its fifth.
std::array<int, 3> upper_tones(Chord quality) {
    const std::vector<int>& all = INTERVALS[usize(quality)];
    return {all[1], all.back(), all[2]};
}

// The octave of the note that is nearest to the target, among those around the song's centre.
f32 nearest_octave(f32 note, f32 target, f32 centre) {
    std::optional<f32> best;
    for (int octave = -3; octave <= 3; ++octave) {
        const f32 candidate = note + f32(12 * octave);
        if (candidate < centre - 8 || candidate > centre + 20) continue;
        if (!best || std::abs(candidate - target) < std::abs(*best - target)) best = candidate;
    }
    return best.value_or(target);
}

// Each voice moves as little as it can from the chord before.
Voicing lead_voices(const Voicing& before, const ChordStep& chord, f32 centre) {
    const f32 bass = nearest_octave(chord.root, min(before.notes[0], centre + 2), centre);
    const std::array<int, 3> tones = upper_tones(chord.quality);
    Voicing best{};
    f32 least_way = INF_F;
    std::array<usize, 3> order{0, 1, 2};
    do {
        Voicing tried{{bass}, chord.root};
        f32 way = 0;
        for (usize voice = 1; voice < 4; ++voice) {
            tried.notes[voice] = nearest_octave(chord.root + f32(tones[order[voice - 1]]), before.notes[voice], centre);
            way += std::abs(tried.notes[voice] - before.notes[voice]);
        }
        if (way < least_way) best = tried;
        least_way = min(least_way, way);
    } while (std::ranges::next_permutation(order).found);
    std::ranges::sort(best.notes);
    return best;
}

std::vector<Voicing> voice_bars(const SongDef& song) {
    std::vector<Voicing> bars;
    Voicing voicing{{song.centre - 4, song.centre + 1, song.centre + 6, song.centre + 11}};
    for (usize step = 0; bars.size() < song.bars; ++step) {
        const ChordStep& chord = song.progression[step % song.progression.size()];
        voicing = lead_voices(voicing, chord, song.centre);
        bars.insert(bars.end(), min(usize{chord.bars}, song.bars - bars.size()), voicing);
    }
    return bars;
}

struct Composer {
    const SongDef& song;
    std::vector<Voicing> bars = voice_bars(song);
    std::vector<NoteEvent> events;

    u32 sample_of(f32 beat) const { return saturate_cast<u32>(beat * song.seconds_per_beat() * RATE); }

    void play(Instrument instrument, f32 beat, f32 note, f32 beats, f32 gain) {
        events.push_back({sample_of(beat), note, beats * song.seconds_per_beat(), gain, instrument});
    }

    // A chord that stays is held, not struck again.
    void pads() {
        for (usize bar = 0, end = 0; bar < bars.size(); bar = end) {
            while (end < bars.size() && bars[end] == bars[bar]) ++end;
            for (const f32 note : bars[bar].notes) play(Pad, f32(4 * bar), note, f32(4 * (end - bar)) - 0.12f, 0.5f);
        }
    }

    void bass() {
        for (usize bar = 0; bar < bars.size(); ++bar)
            for (const BassStep& step : BASS_LINES[usize(song.bass_pattern)])
                play(Bass, step.beat + f32(4 * bar), bars[bar].root - 12, step.length, 0.62f);
    }

    void arpeggio() {
        if (song.arp_pattern.empty()) return;
        Xorshift touch{0xEF8D2B8DC280C3F9};
        const usize steps_in_bar = 16 / song.arp_step;
        for (usize step = 0; step < bars.size() * steps_in_bar; ++step) {
            const usize bar = step / steps_in_bar;
            const char tone = song.arp_pattern[step % steps_in_bar % song.arp_pattern.size()];
            if (tone == '-') continue;
            const f32 lift = bar % 64 / 16 == 2 ? 12 : 0;
            play(Arp, f32(step * song.arp_step) / 4, bars[bar].notes[tone - '0'] + song.arp_octave + lift,
                 0.24f * f32(song.arp_step), (step % song.arp_accent == 0 ? 0.66f : 0.44f) + 0.14f * touch.fraction());
        }
    }

    void melody() {
        const f32 total = f32(4 * song.bars);
        for (u32 phrase = 0; f32(phrase) * song.phrase_beats < total; ++phrase) {
            const bool lifted = phrase % 3 == 2;
            for (const MelodyNote& note : song.melody) {
                const f32 beat = note.beat + f32(phrase) * song.phrase_beats;
                const i32 step = wrap(note.degree, 7), octave = (note.degree - step) / 7 + lifted;
                const f32 pitch =
                    f32(12 * octave) + song.centre + SCALES[usize(song.mode)][step] + song.melody_transpose;
                if (beat < total) play(Melody, beat, pitch, note.length, lifted ? 0.78f : 0.72f);
            }
        }
    }

    void drums(usize bar) {
        const auto hit = [&](Instrument drum, f32 gain, std::initializer_list<f32> beats) {
            for (const f32 beat : beats) play(drum, beat + f32(4 * bar), 0, 0, gain);
        };
        const auto hats = [&](int to_a_beat, f32 gain_between) {
            for (int i = 0; i < 4 * to_a_beat; ++i)
                hit(ClosedHat, i % to_a_beat == 0 ? 0.42f : gain_between, {f32(i) / f32(to_a_beat)});
        };
        const bool odd = bar % 2 == 1;
        if (song.drum_pattern != Drums::None && song.drum_pattern <= Drums::Running) {
            const f32 late = odd ? 0.5f : 0;
            hit(Click, 0.5f, {late});
            hit(Click, 0.34f, {late + 1.5f, late + 3});
        }
        switch (song.drum_pattern) {
        case Drums::None: break;
        case Drums::Ticking: hit(ClosedHat, 0.26f, {0.5f, 1.5f, 2.5f, 3.5f}); break;
        case Drums::Steady:
            hats(2, 0.28f);
            hit(Kick, 0.62f, {0});
            hit(Kick, 0.5f, {2});
            hit(Snare, 0.42f, {2});
            if (bar % 8 == 7) hit(Tom, 0.5f, {3.5f});
            break;
        case Drums::Driving:
            hit(Kick, 0.95f, {0, 1, 2, 3});
            hit(Snare, 0.85f, {1, 3});
            hats(4, 0.24f);
            if (bar % 4 != 3) break;
            hit(Tom, 0.7f, {2.5f});
            hit(Tom, 0.75f, {3});
            hit(Tom, 0.8f, {3.5f});
            break;
        case Drums::Running:
            hit(Kick, 0.8f, {0, 1, 2, 3});
            hit(OpenHat, 0.38f, {0.5f, 1.5f, 2.5f, 3.5f});
            hit(Snare, 0.55f, {2});
            break;
        case Drums::Heartbeat:
            hit(Kick, 0.6f, {0});
            hit(Kick, 0.4f, {0.25f});
            hit(Click, 0.3f, {2});
            if (odd) hit(Click, 0.22f, {3.5f});
            break;
        case Drums::Toms:
            hit(Tom, 0.85f, {0});
            if (odd) hit(Tom, 0.6f, {2});
            if (bar % 4 == 3) hit(Tom, 0.5f, {3});
            if (bar % 4 == 3) hit(Tom, 0.65f, {3.5f});
            hit(Click, 0.3f, {1});
            hit(Click, 0.28f, {3});
            break;
        }
    }
};

} // namespace

CompiledSong compile_song(const SongDef& song) {
    Composer composer{song};
    composer.pads();
    composer.bass();
    composer.arpeggio();
    composer.melody();
    for (usize bar = 0; bar < song.bars; ++bar) composer.drums(bar);
    std::ranges::stable_sort(composer.events, {}, &NoteEvent::start);
    return {&song, std::move(composer.events), composer.sample_of(f32(4 * song.bars))};
}

} // namespace vantrel::audio
