#include "audio/effects.h"

#include "audio/dsp.h"

namespace vantrel::audio {
namespace {

f32 tone(f32 hertz, f32 t) { return sine_lookup(hertz * t); }
f32 ease(f32 x) { return smoothstep(0.0f, 1.0f, x); }
f32 fall(f32 t, f32 seconds) { return std::exp(-t / seconds); }
f32 strike(f32 t, f32 attack_s, f32 decay_s) { return (1 - fall(t, attack_s)) * fall(t, decay_s); }
f32 fade_in_out(f32 t, f32 length_s, f32 in_s, f32 out_s) { return ease(t / in_s) * ease((length_s - t) / out_s); }
usize samples_in(f32 seconds) { return usize(seconds * RATE); }

// Adds wave(t) from a sample on, for as long as it lasts and the buffer has room.
template <class Wave>
void add(SoundBuffer& buffer, usize start, usize count, Wave&& wave) {
    for (usize i = 0; i < count && start + i < buffer.size(); ++i) buffer[start + i] += wave(f32(i) / RATE);
}

template <class Wave>
SoundBuffer record(usize count, Wave&& wave) {
    SoundBuffer buffer(count);
    add(buffer, 0, count, wave);
    return buffer;
}

struct Accent {
    usize start;
    f32 hertz, gain;
};

template <class Wave>
void add_accents(SoundBuffer& buffer, f32 length_s, std::initializer_list<Accent> accents, Wave&& wave) {
    for (const Accent& accent : accents)
        add(buffer, accent.start, samples_in(length_s) + 1, [&](f32 t) { return wave(accent.hertz, t) * accent.gain; });
}

struct Mode {
    f32 hertz, decay_s, gain;
};

f32 ring(std::span<const Mode> modes, f32 t, f32 attack_s, f32 pitch = 1, f32 length = 1) {
    f32 sum = 0;
    for (const Mode& mode : modes) sum += mode.gain * tone(mode.hertz * pitch, t) * fall(t, mode.decay_s * length);
    return sum * (1 - fall(t, attack_s));
}

void smooth(SoundBuffer& buffer, f32 k, int stages) {
    for (int stage = 0; stage < stages; ++stage) {
        LowPass low{k};
        for (f32& sample : buffer) sample = low(sample);
    }
}

void fade_out(SoundBuffer& buffer, int power) {
    for (int pass = 0; pass < power; ++pass)
        for (usize i = 0; i < buffer.size(); ++i) buffer[i] *= 1 - f32(i) / f32(buffer.size());
}

SoundBuffer scaled(SoundBuffer buffer, f32 gain) {
    for (f32& sample : buffer) sample = clamp(sample * gain, -1.0f, 1.0f);
    return buffer;
}

SoundBuffer normalised(SoundBuffer buffer, f32 level) {
    const f32 gain = level / max(peak_of(buffer), 1e-6f);
    return scaled(std::move(buffer), gain);
}

SoundBuffer zap() {
    Noise noise{0xB1A57E1200000001};
    Oscillator beam;
    return record(1984, [&](f32 t) {
        return std::exp(-26 * t) * (0.85f * beam.sine(1800 * std::pow(0.2222222f, t / 0.09f)) + 0.15f * noise());
    });
}

SoundBuffer ping() {
    const auto knock = [](f32 hertz, f32 t) { return t >= 0 && t <= 0.05f ? tone(hertz, t) * std::exp(-60 * t) : 0; };
    return record(3087, [&](f32 t) {
        const f32 hum = tone(90, t) * (0.5f * std::exp(-8 * t) + 0.12f);
        return 0.75f * knock(320, t) + 0.65f * knock(280, t - 0.065f) + 0.18f * hum;
    });
}

SoundBuffer workshop_gate() {
    NoiseBand noise{{0x6A7E5E1200000011}, {0.9790758f}, {0.2996602f}};
    Oscillator low, high;
    SoundBuffer buffer = record(18'081, [&](f32 t) {
        const f32 hertz = 78 + 72 * ease(t / 0.82f / 0.76f);
        const f32 drive = 0.74f * low.sine(hertz) + 0.26f * high.sine(2.07f * hertz);
        const f32 body = noise();
        const f32 into_hiss = (t - 0.57f) / 0.18f;
        const f32 hiss = into_hiss >= 0 && into_hiss <= 1 ? ease(5 * into_hiss) * (1 - into_hiss) * noise() : 0;
        const f32 rattle = 0.56f + 0.44f * std::abs(tone(18.5f, t));
        return (0.28f * body + 0.39f * rattle * drive + 0.46f * hiss) * fade_in_out(t, 0.82f, 0.045f, 0.13f);
    });
    add_accents(buffer, 0.085f, {{6835, 420, 0.38f}, {15'876, 255, 0.72f}},
                [](f32 hertz, f32 t) { return (tone(hertz, t) + 0.42f * tone(1.73f * hertz, t)) * std::exp(-46 * t); });
    return normalised(std::move(buffer), 0.78f);
}

SoundBuffer metal_load() {
    NoiseBand noise{{0x10AD5E1200000012}, {0.95121115f}, {0.4503088f}};
    Oscillator belt;
    SoundBuffer buffer = record(28'664, [&](f32 t) {
        const f32 phase = belt.advance(128 + 42 * ease(t / 1.3f));
        const f32 drive =
            (sine_lookup(phase) + 0.24f * sine_lookup(3 * phase)) * (0.66f + 0.34f * std::abs(tone(11, t)));
        return (0.22f * noise() + 0.24f * drive) * fade_in_out(t, 1.3f, 0.055f, 0.16f);
    });
    add_accents(buffer, 0.075f, {{4410, 690, 0.5f}, {11'686, 610, 0.46f}, {18'963, 545, 0.44f}, {24'696, 330, 0.68f}},
                [](f32 hertz, f32 t) {
                    return ease(t / 0.0025f) * std::exp(-58 * t) * (tone(hertz, t) + 0.3f * tone(2.31f * hertz, t));
                });
    return normalised(std::move(buffer), 0.72f);
}

SoundBuffer regolith_unload() {
    Noise flow{0xD09A5E1200000014};
    LowPass wander{0.009641588f};
    NoiseBand grains{{0xD09A5E1200000013}, {0.97364306f}, {0.3751042f}};
    Oscillator auger;
    SoundBuffer buffer = record(31'311, [&](f32 t) {
        const f32 drive = auger.sine(72 + 9 * tone(0.5f / 1.42f, t)) * (0.62f + 0.38f * tone(7, t));
        const f32 density = clamp(1.8f * wander(flow()) + 0.55f, 0.18f, 1.0f);
        return (0.12f * drive + 0.58f * density * grains()) * fade_in_out(t, 1.42f, 0.075f, 0.22f);
    });
    add_accents(buffer, 0.11f, {{6174, 170, 0.3f}, {14'112, 145, 0.25f}, {22'491, 125, 0.22f}},
                [](f32 hertz, f32 t) { return ease(t / 0.006f) * std::exp(-34 * t) * tone(hertz, t); });
    return normalised(std::move(buffer), 0.68f);
}

SoundBuffer ramp_touchdown() {
    static constexpr Mode THUMPS[] = {{62, 0.22f, 0.55f}, {103, 0.16f, 0.34f}, {171, 0.1f, 0.18f}};
    NoiseBand rumble{{0x77A90DEC00000301}, {0.99292654f}, {0.030858517f}};
    SoundBuffer buffer =
        record(13'230, [&](f32 t) { return strike(t, 0.012f, 0.18f) * rumble() + ring(THUMPS, t, 0.01f); });
    NoiseBand dust{rumble.noise, {0.9460825f}, {0.22621137f}};
    add(buffer, 0, buffer.size(), [&](f32 t) { return 0.42f * strike(t, 0.02f, 0.32f) * dust(); });
    smooth(buffer, 0.28961062f, 2);
    fade_out(buffer, 2);
    return normalised(std::move(buffer), 0.85f);
}

SoundBuffer ramp_clunk() {
    static constexpr Mode LOCKS[] = {{320, 0.055f, 0.9f}, {540, 0.04f, 0.5f}, {900, 0.026f, 0.25f}};
    NoiseBand noise{{0x1A7C440000000302}, {0.7782393f}, {0.6801192f}};
    SoundBuffer buffer =
        record(4410, [&](f32 t) { return ring(LOCKS, t, 0.0015f) + 0.35f * fall(t, 0.008f) * noise(); });
    smooth(buffer, 0.66135967f, 1);
    fade_out(buffer, 1);
    return normalised(std::move(buffer), 0.6f);
}

SoundBuffer airlock_exhale() {
    NoiseBand air{{0x9A1710C600000303}, {0.8976816f}, {0.52330315f}};
    SoundBuffer buffer = record(19'845, [&](f32 t) {
        return strike(t, 0.025f, 0.22f) * air() + 0.12f * strike(t, 0.03f, 0.18f) * tone(1150 - 620 * t / 0.9f, t);
    });
    smooth(buffer, 0.5746552f, 1);
    fade_out(buffer, 2);
    return normalised(std::move(buffer), 0.55f);
}

// Tiny knocks at random moments, thinning out over the step.
struct Grit {
    u64 seed;
    f32 first_rate, thinning_s, last_rate; // grains a second
    f32 lowest_hz, spread_hz;
    f32 shortest_s, spread_s;
    f32 attack_s, gain;
};

void add_grit(SoundBuffer& buffer, f32 length_s, const Grit& grit) {
    Noise noise{grit.seed};
    const auto draw = [&] { return std::abs(noise()); };
    for (f32 at_s = 0;;) {
        at_s -= std::log(max(draw(), 0.0001f)) / (grit.first_rate * fall(at_s, grit.thinning_s) + grit.last_rate);
        if (at_s >= length_s) return;
        const f32 hertz = grit.lowest_hz + grit.spread_hz * draw();
        const f32 decay_s = grit.shortest_s + grit.spread_s * draw();
        const f32 gain = (0.2f + 0.8f * draw()) * grit.gain;
        add(buffer, samples_in(at_s), samples_in(5 * decay_s),
            [&](f32 t) { return gain * tone(hertz, t) * strike(t, grit.attack_s, decay_s); });
    }
}

constexpr f32 STEP_LEVEL = 0.8f;

} // namespace

SoundBuffer synth_effect(Effect effect) {
    constexpr SoundBuffer (*RECIPES[EFFECT_COUNT])() = {
        zap, ping, workshop_gate, metal_load, regolith_unload, ramp_touchdown, ramp_clunk, airlock_exhale};
    return RECIPES[usize(effect)]();
}

SoundBuffer synth_ground_step(u32 variant, bool fast) {
    const u64 salt = variant * 256 + fast;
    const f32 pitch = 1 + 0.02f * (f32(variant % 5) - 2), stretch = 1 + 0.08f * (f32(variant % 3) - 1);
    const f32 length_s = (fast ? 0.17f : 0.36f) * stretch, attack_s = (fast ? 0.07f : 0.16f) * stretch;
    const f32 body_hz = 420 * pitch, half_grain_s = (fast ? 0.0035f : 0.0045f) / 2;

    SoundBuffer grit(samples_in(length_s));
    add_grit(grit, length_s,
             {0x57e9401c00000133 ^ salt, fast ? 700.0f : 500.0f, 0.35f * length_s, 30, 120 * pitch, 342 * pitch,
              half_grain_s, half_grain_s, 0.0015f, 1});
    grit = normalised(std::move(grit), 0.45f);

    NoiseBand noise{{0x57e9401c00000111 ^ salt}, {HighPass::at(60 * pitch)}, {LowPass::at(body_hz)}};
    LowPass duller{LowPass::at(body_hz)};
    auto grain = grit.begin();
    SoundBuffer buffer = record(grit.size(), [&](f32 t) {
        const f32 envelope = square(tone(0.25f, min(t / attack_s, 1.0f))) * square(1 - t / length_s) *
                             fall(max(t - attack_s, 0.0f), 0.22f * length_s);
        return envelope * (duller(noise()) + *grain++);
    });
    smooth(buffer, LowPass::at(1.15f * body_hz), 2);
    return normalised(std::move(buffer), STEP_LEVEL);
}

SoundBuffer synth_deck_step(u32 variant, bool fast) {
    static constexpr Mode PLATE[] = {{78, 0.2f, 0.55f},        {129.792f, 0.17f, 0.5f}, {216.216f, 0.13f, 0.62f},
                                     {260.208f, 0.11f, 0.58f}, {312, 0.09f, 0.5f},      {398.346f, 0.07f, 0.4f},
                                     {530.4f, 0.05f, 0.7f},    {709.8f, 0.04f, 0.46f}};
    const u64 salt = variant * 256 + fast;
    const f32 pitch = 1 + 0.02f * (f32(variant % 4) - 1.5f), stretch = 1 + 0.06f * (f32(variant % 3) - 1);
    const f32 length_s = (fast ? 0.16f : 0.34f) * stretch;

    NoiseBand impact{{0x5e7a11c000000255 ^ salt}, {0.92124677f}, {0.32896394f}};
    SoundBuffer buffer = record(samples_in(length_s), [&](f32 t) {
        return ring(PLATE, t, fast ? 0.006f : 0.01f, pitch, stretch) + 1.7f * strike(t, 0.004f, 0.09f) * impact();
    });
    add_grit(buffer, length_s,
             {0x5e7a11c000000277 ^ salt, 260, 0.3f * length_s, 20, 300, 900, 0.0016f, 0.0024f, 0.0012f, 0.16f});
    smooth(buffer, 0.71457827f, 2);
    fade_out(buffer, 2);
    return normalised(std::move(buffer), STEP_LEVEL);
}

// Pink noise, with one gust in its last six seconds.
SoundBuffer synth_wind() {
    Noise air{0x076F218E896976ED}, gust_noise{0x1D3A2B7F00000004};
    LowPass body{0.055396795f}, gust{0.3478154f};
    std::array<f32, 6> rows{}; // row k is drawn anew every 2^k samples
    usize sample = 0;
    const auto wave = [&](f32 t) {
        f32 sum = 0;
        for (usize row = 0; row < rows.size(); ++row) sum += sample % (1 << row) == 0 ? rows[row] = air() : rows[row];
        ++sample;
        const f32 swell = ease((t - 14.11676f) / 2.9593446f) - ease((t - 17.076105f) / 2.9238951f);
        return 0.3f * swell * gust(gust_noise()) + 1.3f * (0.1f + 0.9f * swell) * body(sum / 6);
    };
    return scaled(record(441'000, wave), 1);
}

// A buzz, and the chirps of fifty servos.
SoundBuffer synth_crowd() {
    Noise hiss{0x6D070E0500000007};
    LowPass soft{0.28961062f};
    Oscillator buzz;
    SoundBuffer buffer = record(88'200, [&](f32 t) {
        const f32 phase = buzz.advance(150 + 20 * tone(8, t));
        const f32 saw = sine_lookup(phase) - 0.5f * sine_lookup(2 * phase) + sine_lookup(3 * phase) / 3;
        return 0.08f * soft(hiss()) + 0.6366197f * 0.28f * saw;
    });
    Noise chance{0x9C4E2A1100000008};
    for (u64 servo = 0; servo < 50; ++servo) {
        const f32 start_s = (chance() + 1) * 0.5f * 3.83125f;
        const f32 speed = 1 + 0.2f * chance();
        const f32 gain = 0.6f * (0.8f + 0.2f * chance());
        NoiseBand chirp{
            {servo * 0x9E3779B97F4A7C15 ^ 0xA000000000000000}, {HighPass::at(80 * speed)}, {LowPass::at(350 * speed)}};
        add(buffer, samples_in(start_s), samples_in(0.095f / speed),
            [&](f32 t) { return gain * std::exp(-42 * t * speed) * ease(t * speed / 0.005f) * chirp(); });
    }
    return scaled(std::move(buffer), 1);
}

// Four open fifths of twelve seconds each.
SoundBuffer synth_old_music() {
    constexpr f64 CHORDS[4][2] = {{110, 164.814}, {87.307, 130.813}, {65.406, 97.999}, {97.999, 146.832}};
    SoundBuffer buffer(1'058'400);
    for (usize i = 0; i < buffer.size(); ++i) {
        const f64 t = f64(i) / RATE; // 32 bits are too coarse for the phase after so long
        const auto [root, fifth] = CHORDS[usize(t / 12)];
        const auto wave = [t](f64 hertz) { return sine_lookup(f32(std::fmod(hertz * t, 1.0))); };
        buffer[i] = fade_in_out(f32(std::fmod(t, 12.0)), 12, 3, 3) *
                    (0.44f * wave(root) + 0.28f * wave(fifth) + 0.16f * wave(2 * root) + 0.1f * wave(2 * fifth));
    }
    return buffer;
}

SoundBuffer synth_engine_ref() {
    const auto wave = [](f32 t) {
        const auto cosine = [t](f32 hertz) { return sine_lookup(hertz * t + 0.25f); };
        const f32 low = 0.34f * tone(47, t) + 0.15f * tone(94, t) + 0.08f * tone(141, t) + 0.12f * tone(113, t) +
                        0.07f * tone(211, t);
        const f32 high = 0.055f * cosine(431) + 0.045f * cosine(677) + 0.035f * cosine(919) + 0.025f * cosine(1237);
        return (0.82f + 0.18f * tone(3, t)) * low + high;
    };
    return scaled(record(44'100, wave), 1);
}

f32 peak_of(std::span<const f32> samples) {
    f32 peak = 0;
    for (const f32 sample : samples) peak = max(peak, std::abs(sample));
    return peak;
}

Sounds::Sounds() {
    for (usize effect = 0; effect < EFFECT_COUNT; ++effect) effects[effect] = synth_effect(Effect(effect));
    for (const bool fast : {false, true}) {
        for (u32 variant = 0; variant < 5; ++variant) step_banks[fast].push_back(synth_ground_step(variant, fast));
        for (u32 variant = 0; variant < 4; ++variant) step_banks[2 + fast].push_back(synth_deck_step(variant, fast));
    }
}

} // namespace vantrel::audio
