#include "audio/music/voice.h"

namespace vantrel::audio {
namespace {

using enum Program;

// Of the pads and then of the leads, in the order of Program.
constexpr Envelope ENVELOPES[] = {{1.1f, 2.4f, 0.74f, 2.6f}, {0.5f, 1.6f, 0.78f, 1.6f},  {1.4f, 2, 0.8f, 2.8f},
                                  {1.8f, 2.2f, 0.75f, 3.2f}, {0.08f, 0.55f, 0.7f, 0.6f}, {0.02f, 1.2f, 0.35f, 1},
                                  {0.002f, 2, 0.5f, 0.8f},   {0.35f, 1, 0.8f, 1.2f}};
constexpr Envelope ARP_ENVELOPE{0.004f, 0.18f, 0.11f, 0.1f};
constexpr Envelope BASS_ENVELOPE{0.006f, 0.26f, 0.52f, 0.13f};

struct Drum {
    Program program;
    f32 seconds, pan, high_pass;
};

// From Instrument::Kick on.
constexpr Drum DRUMS[] = {{KickSound, 0.42f, 0, 0},
                          {SnareSound, 0.32f, 0.05f, 0.7737975f},
                          {ClosedHatSound, 0.09f, -0.2f, 0.1287665f},
                          {OpenHatSound, 0.3f, 0.25f, 0.1287665f},
                          {ClickSound, 0.1f, 0.05f, 0.4253452f},
                          {TomSound, 0.7f, 0, 0}};
constexpr f32 SNARE_LOW_PASS = 0.77276f;

f32 held_level(const Envelope& shape, f32 t) {
    if (t < shape.attack) return smoothstep(0.0f, shape.attack, t);
    return t < shape.attack + shape.decay ? mix(1.0f, shape.sustain, (t - shape.attack) / shape.decay) : shape.sustain;
}

f32 level_at(const Voice& voice, f32 t) {
    if (t < voice.gate) return held_level(voice.envelope, t);
    const f32 released = (t - voice.gate) / max(voice.envelope.release, 1e-5f);
    return released >= 1 ? 0 : held_level(voice.envelope, voice.gate) * square(1 - released);
}

// Three resonators, which make a saw say a vowel.
f32 formant_bank(Voice& voice, f32 in, const std::array<f32, 3>& hertz, f32 sharpness) {
    constexpr f32 WEIGHTS[] = {1, 0.55f, 0.3f};
    f32 sum = 0;
    for (usize i = 0; i < 3; ++i) {
        auto& [last, before] = voice.formants[i];
        const f32 turn = hertz[i] * (1 / RATE), radius = 1 - turn * (PI_F / sharpness);
        const f32 out = (1 - radius) * in + 2 * radius * sine_lookup(turn + 0.25f) * last - square(radius) * before;
        before = last;
        last = out;
        sum += WEIGHTS[i] * out;
    }
    return sum;
}

f32 frequency_modulated(Voice& voice, f32 index) {
    return sine_lookup(voice.waves[0].advance(voice.freq) + index * voice.waves[1].sine(voice.freq * voice.ratio));
}

f32 plucked(Voice& voice) {
    f32& here = voice.string[voice.string_place];
    const f32 out = here;
    if (++voice.string_place == voice.string_length) voice.string_place = 0;
    voice.string_smooth = 0.325f * (here + voice.string[voice.string_place]) + 0.35f * voice.string_smooth;
    here = 0.995f * voice.string_smooth;
    return out;
}

f32 sum_of_partials(Voice& voice) {
    f32 sum = 0;
    for (usize i = 0; i < voice.partials.size(); ++i) {
        const f32 n = f32(i + 1);
        if (n * voice.freq > 0.45f * RATE) break;
        sum += voice.partials[i].sine(n * voice.freq) * voice.partial_swells[i].swell(0.03f + 0.021f * f32(i)) / n;
    }
    return sum * (0.9f / 1.4f);
}

f32 sound_of(Voice& v, f32 t) {
    const f32 f = v.freq, d = v.detune, c = v.cutoff, level = level_at(v, t);
    auto& [first, second, third] = v.waves;
    const auto vibrato = [&](Oscillator& lfo, f32 hertz, f32 depth, f32 full_after_s) {
        return f * (1 + depth * min(t / full_after_s, 1.0f) * lfo.sine(hertz));
    };
    switch (v.program) {
    case SawPad: {
        const f32 cutoff = c * (0.78f + 0.44f * level) * (1 + 0.3f * v.lfo[0].sine(0.09f));
        return v.ladder(0.55f * first.saw(f * d) + 0.18f * second.saw(0.5f * f * d), cutoff, 0.3f) * level;
    }
    case PulsePad: {
        const f32 pulses = first.pulse(f, 0.5f + 0.42f * v.lfo[0].sine(0.13f)) +
                           second.pulse(f * d, 0.5f + 0.42f * v.lfo[1].sine(0.17f));
        return v.ladder(0.5f * pulses, c * (0.6f + 0.5f * level), 0.28f) * level * 0.55f;
    }
    case VowelPad: {
        const f32 sung = vibrato(v.lfo[1], 4.4f, 0.006f, 1.5f), open = v.lfo[0].swell(0.06f);
        const std::array vowel{mix(570.0f, 730.0f, open), mix(840.0f, 1090.0f, open), mix(2410.0f, 2440.0f, open)};
        return v.low(formant_bank(v, 0.5f * (first.saw(sung) + second.saw(sung * d)), vowel, 9)) * level * 0.9f;
    }
    case PartialPad: v.low.k = LowPass::at(c * (0.7f + 0.5f * level)); return v.low(sum_of_partials(v)) * level * 0.8f;
    case SawLead: {
        const f32 sung = vibrato(v.lfo[0], 4.9f, 0.03f, 0.85f);
        const f32 saws =
            0.42f * first.saw(sung * d) + 0.34f * second.saw(sung / d) + 0.2f * third.pulse(sung / 2, 0.3f);
        return v.ladder(saws, c * (0.5f + 1.5f * level), 0.55f) * level;
    }
    case FmLead: return v.low(frequency_modulated(v, 2.6f * decay(2.2f * t))) * level * 0.8f;
    case Pluck: return v.low(plucked(v)) * decay(0.55f * t) * 0.7f;
    case VowelLead: {
        const f32 saw = first.saw(vibrato(v.lfo[0], 5.2f, 0.012f, 1.2f));
        return v.low(formant_bank(v, saw, {730, 1090, 2440}, 11)) * level * 0.85f;
    }
    case PulseArp: {
        const f32 waves = 0.6f * first.saw(f) + 0.22f * second.pulse(2 * f * d, 0.42f);
        return v.ladder(waves, c * (0.35f + 2 * level * level), 0.62f) * level;
    }
    case RingArp:
        return v.ladder(first.sine(f) * second.sine(f * v.ratio), c * (0.5f + 1.5f * level), 0.35f) * level * 0.8f;
    case BellArp: return v.low(frequency_modulated(v, 3.2f * decay(4.5f * t))) * decay(1.9f * t) * 0.5f;
    case DriveBass: {
        const f32 waves = 0.62f * first.sine(f) + 0.38f * second.saw(1.001f * f);
        return soft_clip(v.ladder(waves, c * (0.5f + 1.4f * level), 0.25f) * level * (1 + v.drive)) / (1 + v.drive / 2);
    }
    case KickSound: return soft_clip(1.5f * decay(9 * t) * first.sine(52 + 95 * decay(34 * t))) * 0.8f;
    case SnareSound:
        return (2.6f * v.low(v.high(v.rng.noise())) + 0.35f * first.triangle(196) * decay(30 * t)) * decay(15 * t) *
               0.78f;
    case ClosedHatSound: return v.high(v.rng.noise()) * decay(42 * t) * 0.62f;
    case OpenHatSound: return v.high(v.rng.noise()) * decay(11 * t) * 0.62f;
    case ClickSound: return (0.5f * first.triangle(1750) + 0.9f * v.high(v.rng.noise())) * decay(55 * t) * 0.75f;
    case TomSound: return first.sine(96 + 62 * decay(10 * t)) * decay(4.5f * t) * 0.7f;
    }
    return 0;
}

void choose_sound(Voice& voice, Program program, const Envelope& envelope, f32 cutoff) {
    voice.program = program;
    voice.envelope = envelope;
    voice.cutoff = cutoff;
    voice.low.k = LowPass::at(cutoff);
    if (program != Pluck) return;
    voice.string_length = clamp(usize(RATE / max(voice.freq, 30.0f)), usize{4}, voice.string.size());
    for (usize i = 0; i < voice.string_length; ++i) voice.string[i] = voice.rng.noise();
}

} // namespace

void note_on(Voice& voice, const CompiledSong& song, usize event, u64 seed) {
    const SongDef& def = *song.def;
    const NoteEvent& note = song.events[event];
    Xorshift touch{Noise::next(seed ^ 0xC0FFEE) | 1};
    voice = {.active = true, .instrument = note.instrument, .gate = note.length, .freq = hertz_of_note(note.note)};
    voice.rng = {Noise::next(seed ^ 0xC0A5B4) | 1};
    voice.gain = note.gain * (0.86f + 0.14f * touch.fraction());
    voice.detune = 1 + 0.003f * touch.noise();
    switch (note.instrument) {
    case Instrument::Pad:
        choose_sound(voice, def.pad_program, ENVELOPES[usize(def.pad_program)], def.pad_cutoff);
        voice.pan = 0.5f * touch.noise();
        voice.detune = 1 + 0.0012f * touch.noise();
        for (Oscillator& lfo : voice.lfo) lfo.phase = touch.fraction();
        for (Oscillator& partial : voice.partials) partial.phase = touch.fraction();
        for (Oscillator& swell : voice.partial_swells) swell.phase = touch.fraction();
        break;
    case Instrument::Arp:
        choose_sound(voice, def.arp_program, ARP_ENVELOPE, def.arp_program == BellArp ? 6000 : 1.2f * def.pad_cutoff);
        voice.pan = event % 2 == 0 ? -0.32f : 0.32f;
        voice.ratio = def.arp_program != BellArp ? 1.5f : event % 4 == 0 ? 3 : 2;
        break;
    case Instrument::Bass:
        choose_sound(voice, DriveBass, BASS_ENVELOPE, def.bass_cutoff);
        voice.drive = def.bass_drive;
        break;
    case Instrument::Melody:
        choose_sound(voice, def.melody_program, ENVELOPES[usize(def.melody_program)], def.melody_cutoff);
        voice.detune = 1 + 0.004f * touch.noise();
        voice.lfo[0].phase = touch.fraction();
        break;
    default:
        const Drum& drum = DRUMS[usize(note.instrument) - usize(Instrument::Kick)];
        voice.program = drum.program;
        voice.gate = drum.seconds;
        voice.pan = drum.pan;
        voice.high.k = drum.high_pass;
        voice.low.k = SNARE_LOW_PASS;
    }
}

Stereo next_sample(Voice& voice) {
    const f32 t = voice.age;
    voice.age += 1 / RATE;
    voice.active = t <= voice.gate + voice.envelope.release;
    return voice.active ? panned(sound_of(voice, t) * voice.gain, voice.pan) : Stereo{};
}

} // namespace vantrel::audio
